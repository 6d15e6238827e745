const OPEN = '<think>'
const CLOSE = '</think>'

/** Parts an answer from the chain of thought that reasoning models put before it. */
export function splitThink(source: string) {
  const start = source.indexOf(OPEN)
  if (start < 0) return { hasThinkContent: false, thinkContent: '', mainContent: source }
  const end = source.indexOf(CLOSE, start)
  const before = source.slice(0, start)
  const thought = start + OPEN.length
  return end < 0
    ? { hasThinkContent: true, thinkContent: source.slice(thought), mainContent: before }
    : {
        hasThinkContent: true,
        thinkContent: source.slice(thought, end),
        mainContent: before + source.slice(end + CLOSE.length),
      }
}
