/** Cuts a growing text into sentences; `take` gives those that are finished, `rest` what is left of it. */
export function sentenceCutter() {
  let read = 0
  // Marks of headings and bold words would be read out.
  const plain = (text: string) => text.replaceAll(/#|\*\*/g, '').trim()
  return {
    take(whole: string): string[] {
      const sentences: string[] = []
      for (const { 0: sentence, index } of whole
        .slice(read)
        .matchAll(/[^.!?。？！]*[.!?。？！]/g)) {
        if (index === undefined) break
        sentences.push(plain(sentence))
      }
      const end = Math.max(...[...'.!?。？！'].map((sign) => whole.lastIndexOf(sign)))
      if (end >= read) read = end + 1
      return sentences.filter(Boolean)
    },
    rest(whole: string): string {
      const rest = plain(whole.slice(read))
      read = whole.length
      return rest
    },
  }
}
