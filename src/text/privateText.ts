// Struck-through text is private: only who wrote it may read it. Its author is noted on the run.

export interface PrivateRun {
  start: number
  end: number
  author: string
}

export function privateRuns(html: string): PrivateRun[] {
  const runs: PrivateRun[] = []
  let depth = 0
  let end = 0
  // The end of a tag is looked for apart: a pattern for the whole tag takes forever over "<s <s <s …".
  for (const { 1: slash, index } of html.matchAll(/<(\/?)s(?=[\s>])/gi)) {
    if (index < end) continue
    end = html.indexOf('>', index) + 1
    if (!end) break
    if (slash) {
      if (depth > 0 && --depth === 0) runs.at(-1)!.end = end
    } else if (depth++ === 0) {
      const tag = html.slice(index, end)
      const author = /\sdata-author=["']?([^"'\s>]+)/.exec(tag)?.[1] ?? ''
      runs.push({ start: index, end: html.length, author })
    }
  }
  return runs
}

/** The runs that `uid` may not read. One without a noted author belongs to the document's owner. */
export const othersRuns = (html: string, uid: string, owner: string) =>
  html.includes('<s') ? privateRuns(html).filter(({ author }) => (author || owner) !== uid) : []

/** The text with other words in place of some of its runs. */
export function replaceRuns(
  html: string,
  runs: PrivateRun[],
  words: (run: PrivateRun, index: number) => string,
): string {
  let from = 0
  let text = ''
  for (const [index, run] of runs.entries()) {
    text += html.slice(from, run.start) + words(run, index)
    from = run.end
  }
  return text + html.slice(from)
}

/** The text for everybody: what somebody keeps for themselves leaves no trace. */
export const withoutPrivate = (html: string) => replaceRuns(html, privateRuns(html), () => '')
