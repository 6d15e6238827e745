/*
 * Puts a small folder tree through moves, renames, additions and restores, and compares the
 * resulting paths, kinds, dates and keywords. Nearly all cases share one tree, which works because
 * a change returns a new tree and leaves the given one alone. Cases that need several changes nest
 * the calls, each taking the tree that the inner one returned.
 */
import { expect, it } from 'vitest'
import {
  addFolder,
  binOf,
  findFolder,
  readTree,
  folderOf,
  moveFolder,
  pathTo,
  placeInto,
  placesFor,
  renameFolder,
  restoreFolder,
  type Folder,
} from './folderTree'

/**
 * Months count from 0, so this is 2 January, written as 2025/01/02 03:04:05 in the changed
 * folders.
 */
const now = new Date(2025, 0, 2, 3, 4, 5)

/** 思考 › 工作 › 会议, and the person's own folder 2025计划 › 旅行. */
const tree = [
  ['work', '工作', 'MY'],
  ['meet', '会议', 'work'],
  ['plan', '2025计划', 0],
  ['trip', '旅行', 'plan'],
].reduce<Folder>((made, [id, title, parent]) => {
  // A parent must stand before its children in the list above: adding below an unknown folder
  // gives undefined, and the next step would fail on it.
  return addFolder(
    made,
    id as string,
    { title: title as string, author: '小满', parent: parent! },
    now,
  )!
}, readTree())

const bin = binOf(tree).id
/**
 * Undefined passes through, which tells a refused change from a tree that merely lacks the folder:
 * there the path is an empty string.
 */
const pathOf = (of: Folder | undefined, id: string) =>
  of &&
  pathTo(of, id)
    .map(({ title, dirType }) => `${title} ${dirType}`)
    .join(' › ')

// Restoring goes by sourcePid. In the last case that of 会议 is 工作, which has the bin's kind by
// then, so 会议 lands at the top and takes the root's kind, CUSTOM.
it.each<[what: string, change: () => Folder | undefined, id: string, path: string | undefined]>([
  ['a new folder has the kind of the one above', () => tree, 'meet', '思考 MY › 工作 MY › 会议 MY'],
  ['one at the top is the own', () => tree, 'plan', '2025计划 CUSTOM'],
  [
    'a moved folder takes all below it along, and their kind changes',
    () => moveFolder(tree, 'work', 'plan', now),
    'meet',
    '2025计划 CUSTOM › 工作 CUSTOM › 会议 CUSTOM',
  ],
  ['into itself', () => moveFolder(tree, 'work', 'work'), 'work', undefined],
  ['below itself', () => moveFolder(tree, 'work', 'meet'), 'work', undefined],
  ['where it is', () => moveFolder(tree, 'meet', 'work'), 'meet', undefined],
  ['where nothing is', () => moveFolder(tree, 'meet', 'gone'), 'meet', undefined],
  [
    'into one that was thrown away elsewhere',
    () => moveFolder(moveFolder(tree, 'plan', bin)!, 'work', 'trip'),
    'work',
    undefined,
  ],
  [
    'a new one in one that was thrown away elsewhere',
    () =>
      addFolder(moveFolder(tree, 'plan', bin)!, 'new', { title: '', author: '', parent: 'plan' }),
    'new',
    undefined,
  ],
  ['what the house brought', () => moveFolder(tree, 'MY', bin), 'MY', undefined],
  ['what was thrown away elsewhere', () => renameFolder(tree, 'gone', '名字'), 'gone', undefined],
  [
    'thrown away and back',
    () => restoreFolder(moveFolder(tree, 'work', bin, now)!, 'work', now),
    'meet',
    '思考 MY › 工作 MY › 会议 MY',
  ],
  [
    'back while the folder above is still in the bin',
    () => restoreFolder(moveFolder(moveFolder(tree, 'meet', bin)!, 'work', bin)!, 'meet'),
    'meet',
    '会议 CUSTOM',
  ],
])('%s', (_, change, id, path) => {
  expect(pathOf(change(), id)).toBe(path)
})

it('keeps the time of a change and leaves the tree it was given as it was', () => {
  const before = structuredClone(tree)
  const moved = moveFolder(tree, 'meet', 'plan', now)!
  expect(findFolder(moved, 'meet')).toMatchObject({
    sourcePid: 'work',
    pid: 'plan',
    dateUpdate: '2025/01/02 03:04:05',
  })
  expect(findFolder(moved, 'plan')!.children.map(({ id }) => id)).toEqual(['meet', 'trip'])
  // Both trees share the nodes that didn't change, so a write in place would show here.
  expect(tree).toEqual(before)
})

// 工作 is offered neither 思考, where it lies already, nor itself or 会议 below it. 旅行 gets nothing:
// 2025计划 already holds it, and the other folders are of other kinds.
it.each<[what: string, moved: Parameters<typeof placesFor>[1], titles: string]>([
  ['a thought', { dirType: 'MY' }, '思考,工作,会议,2025计划,旅行'],
  ['a picture', { dirType: 'PICTURE' }, '图片'],
  ['a folder', { dirType: 'MY', id: 'work', pid: 'MY' }, '2025计划,旅行'],
  ['a folder of the own', { dirType: 'CUSTOM', id: 'trip', pid: 'plan' }, ''],
])('offers %s the folders that may take it', (_, moved, titles) => {
  const flat = (list: Folder[]): string[] =>
    list.flatMap(({ title, children }) => [title, ...flat(children)])
  expect(flat(placesFor(tree, moved)).join()).toBe(titles)
})

it('a document has the tag of one folder, and none in the folder of its kind', () => {
  const folder = (id: string) => findFolder(tree, id)!
  const inPlan = placeInto('思考圈:搬家', folder('plan'), 'MY')
  expect(inPlan).toBe('思考圈:搬家,FolderId:plan,CUSTOM_FOLDER,SourceDirType:MY')
  expect(folderOf(tree, inPlan)?.title).toBe('2025计划')
  // 工作 lies below 思考 and so needs a tag, but its kind is MY, so the two words for CUSTOM folders
  // go.
  expect(placeInto(inPlan, folder('work'), 'MY')).toBe('思考圈:搬家,FolderId:work')
  expect(placeInto(inPlan, folder('MY'), 'MY')).toBe('思考圈:搬家')
  expect(folderOf(moveFolder(tree, 'plan', bin)!, `${inPlan}|||102500`)).toBeUndefined()
})

it('a stored tree is whole again, whatever was left out of it', () => {
  const tree = readTree({ children: [{ id: 'plan', title: '计划', children: [{ id: 'trip' }] }] })
  expect(tree.children.map(({ title }) => title).join()).toBe(
    '思考,游戏,专辑,共享,图片,回收站,计划',
  )
  expect(findFolder(tree, 'trip')).toMatchObject({ pid: 'plan', dirType: 'CUSTOM', editable: true })
  // Built-in folders are matched by kind, so a second reading adds none twice.
  expect(readTree(structuredClone(tree))).toEqual(tree)
})
