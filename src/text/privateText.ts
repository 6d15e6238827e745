// Struck-through text is private: only who wrote it may read it. Its author is noted on the run.

export interface PrivateRun {
  start: number
  end: number
  author: string
}

/** Whether the name of a tag that stands here is "s". */
const isMark = (html: string, at: number) =>
  (html[at] === 's' || html[at] === 'S') && /^[\s>]/.test(html[at + 1] ?? '')

/** By hand, since a text may hold very many marks, and a pattern for the whole tag would take forever. */
export function privateRuns(html: string): PrivateRun[] {
  const runs: PrivateRun[] = []
  let depth = 0
  for (let at = html.indexOf('<'); at >= 0; at = html.indexOf('<', at)) {
    const isEnd = html[at + 1] === '/'
    if (!isMark(html, at + (isEnd ? 2 : 1))) {
      at += 1
      continue
    }
    const end = html.indexOf('>', at) + 1
    if (!end) break
    if (isEnd) {
      if (depth > 0 && --depth === 0) runs.at(-1)!.end = end
    } else if (depth++ === 0) {
      const tag = html.slice(at, end)
      const author = /\sdata-author=["']?([^"'\s>]+)/.exec(tag)?.[1] ?? ''
      runs.push({ start: at, end: html.length, author })
    }
    at = end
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
  const parts = runs.map((run, index) => {
    const before = html.slice(from, run.start)
    from = run.end
    return before + words(run, index)
  })
  return parts.join('') + html.slice(from)
}

/** The text for everybody: what somebody keeps for themselves leaves no trace. */
export const withoutPrivate = (html: string) => replaceRuns(html, privateRuns(html), () => '')
