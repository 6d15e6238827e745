/** A word that somebody typed; no other is like it. */
export interface Word {
  readonly text: string
  /** Who typed it: the same person may write on two phones. */
  readonly author: string
  readonly step: string
  /** Its cell went while it was being typed: perhaps only a part of it was taken. */
  isBroken?: boolean
  /** Somebody who saw it took it away, or undid it. */
  isRemoved?: boolean
  /** Its author was offered it for copying. */
  isTold?: boolean
}

export interface Fault {
  readonly word: Word
  readonly count: number
}

export const wordsIn = (text: string) => text.match(/[甲乙丙丁]\d{3}/g) ?? []

/** How many digits stand behind no word's beginning. An empty column of a chain shows its number alone. */
export const looseSigns = (text: string) =>
  text.match(/(?<![甲乙丙丁]\d{0,2})(?!(?<=\|)\d\|)\d/g)?.length ?? 0

/** What was typed in one story, and what may have become of it. */
export function createLedger() {
  const words = new Map<string, Word>()
  return {
    next(mark: string, author: string, step: string): Word {
      const text = `${mark}${String(words.size).padStart(3, '0')}`
      const word = { text, author, step }
      words.set(text, word)
      return word
    },
    removed(text: string) {
      for (const found of wordsIn(text)) {
        const word = words.get(found)
        if (word) word.isRemoved = true
      }
    },
    told(text: string, author: string) {
      for (const found of wordsIn(text)) {
        const word = words.get(found)
        if (word?.author === author) word.isTold = true
      }
    },
    /** Words that don't stand once in the document though nobody took them away knowingly. */
    faults(texts: readonly string[]): Fault[] {
      const counts = new Map<string, number>()
      for (const text of wordsIn(texts.join('|'))) counts.set(text, (counts.get(text) ?? 0) + 1)
      return [...words.values()].flatMap((word) => {
        const count = counts.get(word.text) ?? 0
        const mayLack = word.isBroken || word.isRemoved || word.isTold
        return count === 1 || (count === 0 && mayLack) ? [] : [{ word, count }]
      })
    },
    get all(): readonly Word[] {
      return [...words.values()]
    },
  }
}

export type Ledger = ReturnType<typeof createLedger>
