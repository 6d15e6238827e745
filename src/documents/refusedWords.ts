import { confirmed } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { allCells } from '@/sheets/core/cells'
import type { Sheet } from '@/sheets/core/model'

/** What is no letter that one sees, or marked already. */
const passed = /(<span[^>]*rgb\(192, 0, 0\)[^>]*>.*?<\/span>|<[^>]*>|&#?\w+;)/

/** White on red, so that the author finds what nobody else may read. */
export function markWords(html: string, words: readonly string[]): string {
  const wanted = words.filter(Boolean).toSorted((one, other) => other.length - one.length)
  const mark = (text: string): string => {
    const word = wanted.find((one) => text.includes(one))
    if (!word) return text
    const marked = `<span style="background-color: rgb(192, 0, 0); color: #fff;">${word}</span>`
    return text.split(word).map(mark).join(marked)
  }
  return html
    .split(passed)
    .map((piece, at) => (at % 2 ? piece : mark(piece)))
    .join('')
}

/** The cells of a sheet that hold such words, with them marked. Circles and rings stay as they are. */
export function markedCells(sheet: Sheet, words: readonly string[]): Map<string, string> {
  const cells = sheet.circles || sheet.kind === 'luoxuan' ? [] : allCells(sheet)
  const marked = cells.map(({ key, html }) => [key, html, markWords(html, words)] as const)
  return new Map(marked.flatMap(([key, was, now]) => (was === now ? [] : [[key, now]])))
}

/** A public document that holds such words is stored privately: its author hears of both. */
export async function tellPrivate(words: readonly string[]) {
  await handRests()
  const content = `${words.join('，')}\n\n含有这些词的文档已转为私密，去掉后可以重新公开`
  await confirmed({ title: '违禁词', content, showCancel: false })
}
