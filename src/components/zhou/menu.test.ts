/*
 * Checks how a menu and a user's records become the tree that is shown, and how the first series,
 * the user's own, is rearranged. Saved sections hold an ordered list of keys and a list of removed
 * ones; buildTree shows them, and editSections makes the next version. Paths are lists of indexes
 * into such a tree, so they must be translated when it changes.
 */
import { describe, expect, it } from 'vitest'
import type { Article } from '@/backend/operations'
import { sectionKeys, sectionList } from '@/records/assemblyLineTools'
import { editSections } from './edits'
import { buildTree, lineSection, movedPath, recordItems, splitTitle, type AxisItem } from './menu'

const menu: AxisItem[] = [
  {
    title: '我的流水线',
    key: 'mine',
    child: [
      { title: '常用工具', key: 'common-tools', child: [{ title: '示例', key: 'example' }] },
      { title: '常用文件', key: 'common-files', child: [] },
      { title: '最近思考', key: 'recent-thoughts', child: [] },
      { title: '我的家', key: 'my-home', link: '/pages/myHome/index' },
    ],
  },
  { title: '帮助', key: 'help', child: [{ title: '导览', key: '7', type: 'article', cateId: 0 }] },
]
const titles = (items: AxisItem[] = []) => items.map(({ title }) => title)
const own = (tree: AxisItem[]) => tree[0]?.child

describe('the menu', () => {
  it('shows a newcomer the sections and examples of the menu itself, empty ones last', () => {
    const [mine, ...others] = buildTree(menu, { recents: [{ id: 5, title: '📄 昨天' }], files: [] })
    // '常用文件' has nothing to show and goes last, while '我的家', which has a link instead of children,
    // keeps its place.
    expect(titles(mine?.child)).toEqual(['常用工具', '最近思考', '我的家', '常用文件'])
    expect(mine?.child?.[0]).toEqual(menu[0]?.child?.[0])
    expect(others).toEqual(menu.slice(1))
  })

  it('shows saved sections in their order, new ones after them, removed ones not', () => {
    // 'gone' is not in the menu, so it isn't shown but stays among the saved keys; '7' is borrowed
    // from the help series.
    const sections = { data: ['my-home', 'gone', '7'], deleted: ['common-files'] }
    expect(titles(own(buildTree(menu, { sections })))).toEqual([
      '我的家',
      '导览',
      '常用工具',
      '最近思考',
    ])
    expect(sectionKeys(menu, sections)).toContain('gone')
  })

  it('keeps everything that a section of another series needs to open', () => {
    const tree = buildTree(menu, { sections: { data: ['7'] } })
    // A cateId of 0 must survive, so a check for truthy values would not do.
    expect(own(tree)?.[0]).toMatchObject({ type: 'article', cateId: 0 })
  })

  it("fills in the user's tools, files and newest records", () => {
    const file = (id: number): AxisItem => ({ id, title: `⭐ ${id}` })
    // File 2 is missing from the order and comes first, 9 has no file and is passed over, and '3'
    // matches the number 3.
    const tree = buildTree(menu, {
      tools: [{ title: '流水说' }],
      files: [file(1), file(2), file(3)],
      order: ['3', 9, 1],
      recents: [{ id: 5, title: '📄 昨天' }],
    })
    const [tools, files, recents] = own(tree) ?? []
    expect(titles(tools?.child)).toEqual(['🔑 流水说'])
    expect(files?.child?.map(({ id }) => id)).toEqual([2, 3, 1])
    expect(titles(recents?.child)).toEqual(['📄 昨天'])
  })

  it("never shows somebody else's records", () => {
    const record = { id: 1, uid: 8, title: '&ldquo;想&rdquo;' } as Article
    expect(recordItems([record], '9', '📄')).toEqual([])
    expect(titles(recordItems([record], '8', '📄'))).toEqual(['📄 “想”'])
  })

  it('makes a section of an assembly line', () => {
    const bound = [
      { id: 4, title: '双运线-早起' },
      { id: 5, title: '双运线' },
    ]
    const line = { id: 3, title: '清晨', extJson: { modeData: 'a', modeDataTuopu: 'b' } }
    expect(titles(lineSection(line, bound).child)).toEqual(['① 内容教学'])
    // With an empty extJson the tools and both bound records follow the lesson: '双运线-早起' loses its
    // prefix, and the bare '双运线' becomes '双运线打卡'.
    expect(titles(lineSection({ ...line, extJson: {} }, bound).child)).toEqual([
      '① 内容教学',
      '② 方法工具',
      '③ 早起',
      '④ 双运线打卡',
    ])
  })

  // A space alone doesn't make the first word a mark: '我的家 好' stays whole.
  it.each([
    ['🔑 流水说', 'edit', '流水说'],
    ['我的家 好', undefined, '我的家 好'],
    ['导览', undefined, '导览'],
  ])('draws the mark of "%s" as an icon', (title, icon, text) => {
    expect(splitTitle(title)).toEqual(icon ? { icon, text } : { text })
  })
})

it('finds an entry again wherever the menu has moved it', () => {
  const files = [5, 6].map((id) => ({ id, title: `⭐ ${id}` }))
  const before = buildTree(menu, { files })
  const places = [...files.toReversed(), { id: 7, title: '⭐ 7' }]
  const now = buildTree(menu, { files: places, sections: { data: ['my-home', 'common-files'] } })
  expect(titles(own(before))).toEqual(['常用工具', '常用文件', '我的家', '最近思考'])
  expect(titles(own(now))).toEqual(['我的家', '常用文件', '常用工具', '最近思考'])
  expect(movedPath([0, 2], before, now)).toEqual([0, 0])
  // File 5 was first in its section and now stands behind 6, while the section stays at 1, so only
  // the last index changes.
  expect(movedPath([0, 1, 0], before, now)).toEqual([0, 1, 1])
  // An entry that has vanished gives an empty path; a path that led nowhere even before gives
  // undefined.
  expect(movedPath([0, 1, 1], now, buildTree(menu, { files: [] }))).toEqual([])
  expect(movedPath([0, 2], [], now)).toBeUndefined()
})

describe('edits of the own series', () => {
  const shown = ['common-tools', 'common-files', 'recent-thoughts', 'my-home']
  // 'example' belongs to the own series but isn't among the shown keys, so each result lists it as
  // deleted.
  const all = { deleted: ['example'] }

  // The first section has no neighbour above, the last none below, and an unknown key has no place
  // at all: each gives undefined, so nothing needs saving.
  it.each([
    ['common-files', 'up', ['common-files', 'common-tools', 'recent-thoughts', 'my-home']],
    ['common-files', 'down', ['common-tools', 'recent-thoughts', 'common-files', 'my-home']],
    ['common-tools', 'up', undefined],
    ['my-home', 'down', undefined],
    ['unknown', 'remove', undefined],
  ] as const)('%s %s', (key, edit, data) => {
    expect(editSections(menu, undefined, shown, key, edit)).toEqual(data && { data, ...all })
  })

  it('remembers what was taken out, and passes by sections that the menu has lost', () => {
    const saved = { data: ['common-tools', 'gone', 'common-files'], deleted: ['my-home'] }
    const seen = ['common-tools', 'common-files', 'recent-thoughts']
    const known = { data: [...saved.data, 'example', 'recent-thoughts'], deleted: ['my-home'] }
    const moved = editSections(menu, known, seen, 'common-files', 'up')
    // The neighbour is looked up among the shown keys, where 'common-tools' precedes
    // 'common-files'. The two then swap places 0 and 2 of the saved list, and 'gone' stays at 1.
    expect(moved?.data.slice(0, 3)).toEqual(['common-files', 'gone', 'common-tools'])
    const removed = editSections(menu, known, seen, 'common-tools', 'remove')
    expect(removed?.deleted).toEqual(['common-tools', 'my-home'])
    // A key noted as deleted must not come back as if it were a new section of the menu.
    expect(sectionKeys(menu, removed)).not.toContain('common-tools')
    expect(sectionList(menu, []).data).toEqual([])
  })
})
