import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { hexagramColumns } from './hexagram'

const article = readFileSync('server/content/articles/3900401-qian.md', 'utf8').split('---\n')[2]!
const plain = (html: string) => html.replace(/<[^>]*>|\n/g, '')

it('lays a hexagram into columns, with the line that was drawn', () => {
  const columns = hexagramColumns(article, 5)
  expect(columns.map(({ head }) => plain(head))).toEqual(
    '卦辞、事业、关系、心情、财富、学习、爻辞'.split('、'),
  )
  expect(columns[0]!.flow).toContain('width="60"')
  expect(plain(columns[1]!.flow)).toBe('力量正足，先选准方向，再一直往前。')
  expect(plain(columns[6]!.flow)).toBe('第六爻【新解】走得太高会孤单，该停就停，该让就让。')
  expect(article).toContain('&nbsp;')
  expect(JSON.stringify(columns)).not.toContain('&nbsp;')
})

it('takes an article without the usual parts as it is', () => {
  expect(hexagramColumns('<p>只有几句话</p>', 3)).toEqual([
    { head: '<p>卦辞</p>', flow: '<p>只有几句话</p>' },
  ])
})
