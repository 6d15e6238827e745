import { isGrid } from '@/sheets/core/cells'
import type { ColumnSheet, Sheet } from '@/sheets/core/model'
import { stripHtmlTags } from '@/text/html'
import { withoutPrivate } from '@/text/privateText'

const wanted = new Set(['基础代码', '编织原理'])
const flowsOf = (sheets: readonly Sheet[] = []): ColumnSheet[] =>
  sheets.filter((sheet): sheet is ColumnSheet => !isGrid(sheet))

/** Others may read what the AI answers. */
const words = (html: string) => stripHtmlTags(withoutPrivate(html))

/** What one step of a topology hands on to the next, for the AI: its structure, and what was made of it. */
export function structureText(groups: readonly (readonly Sheet[])[]): string {
  const parts = flowsOf(groups[1]).map(({ title, columns }) => {
    const codes = columns.filter(({ head }) => wanted.has(stripHtmlTags(head.html)))
    const texts = codes.map(({ flow }) => words(flow.html)).join('')
    return `我把【${words(title.html)}】解构为：【${texts}`
  })
  const thoughts = flowsOf(groups[2])
    .flatMap(({ columns }) => columns)
    .filter(({ flow }) => flow.html)
    .map(({ flow }) => `${words(flow.html)}，`)
  return `${parts.join('')}】。我的理解是【${thoughts.join('')}】。接下来我想解决的问题是：`
}
