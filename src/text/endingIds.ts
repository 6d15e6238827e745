/** The ids at the ends of a text's lines, as "审核老师 1000003"; lines that end otherwise name nobody. */
export const endingIds = (text: string): string[] =>
  text.split(/\r?\n/).flatMap((line) => /(?:^|\D)(\d+)$/.exec(line.trim())?.[1] ?? [])
