import { expect, test, vi } from 'vitest'
import type { Article } from '@/backend/operations'
import { filterDataList, getConvertMode, getDocumentUrl, handleFileData } from './documentList'
import { parseTools } from './toolCatalogue'

vi.mock('@/platform/dialogs', () => ({}))

const record = (fields: Partial<Article>) =>
  ({
    id: 5,
    uid: 9,
    title: '想',
    dateAdd: '2024-03-01 08:00:00',
    keywords: '',
    audio: '',
    income: '',
    descript: '更新',
    ...fields,
  }) as Article
const modes = parseTools(
  '思考,流水说,corvessa,107005,106532,project\n游戏,心情雷达,game,radar,0,link,,,,/pages/game/index?name=radar',
)

test.each([
  ['MY', { descript: '二级', audio: 'zuhe,1,0,0' }, false],
  ['MY', { descript: '二级', audio: 'zuhe,1,122322,0' }, false],
  ['MY', { descript: '二级', audio: 'zuhe,1,106532,0' }, true],
  ['MY', { descript: '三级', audio: 'zuhe,1,0,0' }, true],
  ['MY', { descript: '评分' }, false],
  ['MY', { descript: 'aiok', income: 'spacetime' }, true],
  ['GAME', { income: 'spacetime' }, false],
  ['SHARE_MY', { audio: 'project,1,2,0' }, false],
  ['SHARE_MY', { audio: 'tuopu,1,2,0' }, true],
  ['ALBUM', { descript: '评分' }, true],
])('the folder %s with %o', (kind, fields, isShown) => {
  expect(filterDataList(kind, [record(fields)])).toHaveLength(isShown ? 1 : 0)
})

test('a record is listed with its tool, its folder and the icon of its first kind', () => {
  const keywords = '思考圈:流水说,SourceDirType:GAME,FolderId:71'
  const folders = [{ id: 71, title: '2025计划', allowFileMoveOtherDir: true }]
  const listed = handleFileData(record({ keywords, audio: 'project,107005,106532,0' }), 'MY', {
    curDirId: 3,
    members: [{ uid: '9', nick: '小满' }],
    favorites: [{ id: '5' }],
    modes,
    allDirectorys: folders,
  })
  expect(listed).toMatchObject({
    pid: 3,
    author: '小满',
    formatDate: '2024/03/01',
    mode: '流水说',
    favorite: true,
    sourceDirType: 'GAME',
    dirName: '2025计划',
    allowFileMoveOtherDir: true,
    icon: '/static/images/document/cd_think.png',
  })
  expect(getConvertMode(modes, record({ income: 'radar' }))).toBe('心情雷达')
})

test.each([
  ['MY', { audio: 'project,7,8,0' }, '/pages/think/project?id=5&cateId=7&pid=8'],
  [
    'SHARE_OTHER',
    { audio: 'project,7,8,0||/pages/think/zuhe?id%3D6＆cateId%3D7' },
    '/pages/think/zuhe?id=6&cateId=7',
  ],
  ['GAME', { income: '1radar', categoryId: 184611 }, '/pages/game/index?name=radar&gameId=5'],
  ['PICTURE', { audio: 'a||/files/1.png' }, '/files/1.png'],
  ['ALBUM', {}, '/pages/think/zuhe?id=5&cateId=109256&pid=109256'],
  ['MY', {}, undefined],
])('a record of the folder %s opens where it belongs', async (kind, fields, address) => {
  expect(await getDocumentUrl(handleFileData(record(fields), kind, {}))).toBe(address)
})
