/*
 * Checks how stored text becomes a tree of chapters or a list of sections, and how both are
 * searched. The two readers try to parse the text as it stands and turn to the cleaned text only
 * when that fails, so the samples come plain and as an editor leaves them. The tree is built by
 * hand, with each name equal to its id.
 */
import { describe, expect, test } from 'vitest'
import {
  findFirstChildWithoutChildren,
  findNodeById,
  flattenTree,
  readCatalogue,
  readContents,
  searchContents,
  type CatalogueNode,
} from './catalogue'

const node = (id: number, ...children: CatalogueNode[]): CatalogueNode => ({
  id,
  name: `${id}`,
  pid: 0,
  children,
})
/** Chapters at two depths: the shallower ones come first. */
const tree = [node(1, node(11), node(12, node(121))), node(2, node(21))]

test('chapters follow each other level by level', () => {
  // The queue runs 1, 2, 11, 12, 21, 121; dropping those with children leaves 11, 21, 121.
  expect(flattenTree(tree).map(({ id }) => id)).toEqual([11, 21, 121])
  expect(findNodeById(tree, '121')?.id).toBe(121)
  expect(findFirstChildWithoutChildren(tree)?.id).toBe(11)
  expect(findFirstChildWithoutChildren([node(5)])?.id).toBe(5)
  expect(findFirstChildWithoutChildren([])).toBeNull()
})

test.each([
  ['plain', '[{"id":1,"name":"“序”","pid":0,"children":[]}]', '“序”'],
  [
    'typed in an editor',
    '<p>[{&quot;id&quot;:1,<br />&quot;name&quot;:&quot;A&amp;mdash;B&quot;,</p><p>"children":[]}]</p>',
    'A—B',
  ],
])('a catalogue that was %s is read', (_, content, name) => {
  expect(readCatalogue(content)?.[0]?.name).toBe(name)
})
test('an empty catalogue is none, and other text is a fault', () => {
  expect(readCatalogue('<p>[]</p>')).toEqual([])
  // Up to five signs count as empty, and this has four; the ten below are parsed, fail and give
  // undefined.
  expect(readCatalogue('<p>正在整理</p>')).toEqual([])
  expect(readCatalogue('<p>这本书的目录正在整理</p>')).toBeUndefined()
})

describe('contents of e-books', () => {
  const chapters = [
    { vid: 1, name: '开始“写”' },
    { vid: 2, name: '再写' },
  ]
  const sections = [
    { title: '上', child: chapters },
    { title: '再来', child: [{ vid: 3, name: '完' }] },
  ]
  test('have one level or two', () => {
    expect(readContents(JSON.stringify(chapters))).toEqual([{ title: '', child: chapters }])
    expect(readContents(`<p>${JSON.stringify(sections)}</p>`)).toEqual(sections)
    // Curly quotes become straight only after a first parse fails, so those inside a name above
    // survive.
    expect(readContents('<p>[{“vid”:4,“name”:“旧”}]</p>')[0]?.child[0]?.name).toBe('旧')
  })
  test('are searched by section and chapter', () => {
    // 上 keeps just 再写, while 再来 matches by its title and so keeps 完 too.
    expect(searchContents(sections, '再')).toEqual([
      { title: '上', child: [chapters[1]] },
      sections[1],
    ])
  })
})
