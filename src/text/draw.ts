/** One item of a list, drawn by chance; undefined when there is none. */
export const drawOne = <T>(items: readonly T[], random = Math.random): T | undefined =>
  items[Math.floor(random() * items.length)]

/** So many different items of a list, drawn by chance; all of them when it has no more. */
export function draw<T>(items: readonly T[], count: number, random: () => number = Math.random) {
  const left = [...items]
  return Array.from(
    { length: Math.min(count, left.length) },
    () => left.splice(Math.floor(random() * left.length), 1)[0]!,
  )
}
