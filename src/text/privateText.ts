// Struck-through text is private: only who wrote it may read it. Its author is noted on the run.

export interface PrivateRun {
  start: number
  end: number
  author: string
}

export function privateRuns(html: string): PrivateRun[] {
  const runs: PrivateRun[] = []
  let depth = 0
  for (const tag of html.matchAll(/<(\/?)s(\s[^>]*)?>/gi)) {
    if (tag[1]) {
      if (depth > 0 && --depth === 0) runs.at(-1)!.end = tag.index + tag[0].length
    } else if (depth++ === 0) {
      const author = /\sdata-author=["']?([^"'\s>]+)/.exec(tag[2] ?? '')?.[1] ?? ''
      runs.push({ start: tag.index, end: html.length, author })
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
