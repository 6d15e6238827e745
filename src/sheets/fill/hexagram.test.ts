/*
 * Feeds hexagramColumns an article built around the exact markers it splits at, then one that has
 * none of them.
 */
import { expect, it } from 'vitest'
import { hexagramColumns } from './hexagram'

const article = `<h2>乾 · 天</h2>
<p><img src="/static/yijing/1.svg" width="180" /></p>
<p><strong>【新解】</strong></p>
<ul>
${['事业', '关系', '心情', '财富', '学习'].map((area) => `<li><strong>${area}</strong></li>先想想${area}。`).join('\n')}
</ul>
<p><strong>【爻辞新解】</strong></p>
${[...'一二三四五六'].map((name) => `<p>第${name}爻</p><p><strong>新解：</strong>${name}步。</p>`).join('\n<p>&nbsp;</p>\n')}`
const plain = (html: string) => html.replace(/<[^>]*>|\n/g, '')

it('lays a hexagram into columns, with the line that was drawn', () => {
  // Lines count from 0, so 5 picks the sixth.
  const columns = hexagramColumns(article, 5)
  expect(columns.map(({ head }) => plain(head))).toEqual(
    '卦辞、事业、关系、心情、财富、学习、爻辞'.split('、'),
  )
  expect(columns[0]!.flow).toContain('width="60"')
  expect(plain(columns[1]!.flow)).toBe('先想想事业。')
  expect(plain(columns[6]!.flow)).toBe('第六爻【新解】六步。')
  expect(article).toContain('&nbsp;')
  expect(JSON.stringify(columns)).not.toContain('&nbsp;')
})

it('takes an article without the usual parts as it is', () => {
  // Without the marker of the lines their list is one empty text; 3 % 1 picks it, and its column
  // goes because the flow is blank.
  expect(hexagramColumns('<p>只有几句话</p>', 3)).toEqual([
    { head: '<p>卦辞</p>', flow: '<p>只有几句话</p>' },
  ])
})
