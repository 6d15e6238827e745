/*
 * Checks which page and query a listed record leads to. `recordRoute` decides from the record
 * alone, mostly from the link in `audio`, while `gameRoute` may have to look up articles and the
 * list of games, which `read` supplies from fixed data here. Both only return a route, so no page
 * is opened and nothing is fetched.
 */
import { expect, test, vi } from 'vitest'
import type { ArticleDetail } from '@/backend/operations'
import { AesTools } from '@/text/scramble'
import { parseAudio, writeAudio } from './audioLink'
import { gameRoute, recordRoute, type Openable, type RouteOptions } from './openRecord'

// `whileHere` is absent from this mock, so whatever goes through `routeOf` or `openById` can't be
// tested here; the two route functions don't need it.
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

/**
 * Topologies carry their id in this form in the query, the other kinds in plain form.
 */
const scrambled = AesTools.encrypt(7, 'Aes64')

// The parts of `audio` are kind, way of thinking, parent and study. In "liushui,5,6,9" the 9
// becomes `lsid`, whereas a last part of 0 means no study.
test.each<[string, string, string, object, RouteOptions?]>([
  ['a combination', 'zuhe3,5,6,0', 'pages/think/zuhe', { id: 7, cateId: '5', pid: '6' }],
  ['a topology', 'tuopu,5,6,0', 'pages/think/tuopu', { id: scrambled, cateId: '5', pid: '6' }],
  ['a flow', 'flow,5,6,0', 'pages/flow/flow', { id: 7, cateId: '5' }],
  ['an album', 'album,109256,109256,0', 'pages/think/zuhe', { id: 7, cateId: 109256, pid: 109256 }],
  [
    'a chain within a game',
    'energy,184562,122322,0',
    'pages/game/index',
    { name: 'energylian', gameId: 7 },
  ],
  [
    'a study record',
    'liushui,5,6,9',
    'pages/think/zuhe',
    { id: 7, cateId: '5', pid: '6', lsid: '9', from: 'edu' },
    { from: 'edu' },
  ],
  [
    'a matrix picture',
    'quanjing,6,6,9',
    'pages/think/quanjing',
    { id: 7, cateId: 102, pid: '6', from: 'juzhen' },
    { from: 'juzhen' },
  ],
  [
    'a copy of a shared topology, whose plain id is scrambled',
    writeAudio({ kind: 'tuopu', modeId: 5, parentId: 6 }, '/pages/think/tuopu?id=7&cateId=5'),
    'pages/think/tuopu',
    { id: scrambled, cateId: '5' },
  ],
])('%s opens its page', (_, audio, path, query, options) => {
  // The category 102 counts only for the matrix picture: its way of thinking equals its parent, 6,
  // so the record's own category takes its place as `cateId`.
  expect(recordRoute({ id: 7, audio, categoryId: 102 }, options)).toEqual({ path, query })
})

test('a study of a lesson that was bought opens as part of its course, from wherever', () => {
  const study = { id: 7, audio: 'liushui,5,6,9', keywords: '锦囊，9课程学习,FolderId:3' }
  // No `from` is passed, so the default "study" applies until `COURSE_STUDY` is found within the
  // keywords.
  expect(recordRoute(study)?.query.from).toBe('edu')
})

test('a work opens as everybody reads it, an album whose label sounds like one as an album', () => {
  const work = { id: 7, audio: 'false', keywords: '我的作品｜思考,0,,0' }
  expect(recordRoute(work)).toEqual({ path: 'pages/wenDetail/index', query: { id: 7 } })
  // The label matches the pattern for reports, but that pattern is tried only when `audio` names
  // no kind.
  const album = { id: 7, audio: 'album,109256,109256,0', keywords: '专辑报告' }
  expect(recordRoute(album)?.path).toBe('pages/think/zuhe')
})

test('what is no document has no page, and odd ids of old records read as none', () => {
  expect(recordRoute({ id: 7, audio: '0' })).toBeUndefined()
  expect(recordRoute({ id: 7 })).toBeUndefined()
  // Old links can hold the word "undefined" itself; it has to read as empty, or it would end up in
  // a query.
  expect(parseAudio('zuhe,5,undefined,0')).toMatchObject({ parentId: '', studyId: '' })
})

const chain = 184611
const steps = JSON.stringify([{ id: 71 }, { id: 72 }])
/**
 * Article 7 is the game itself, stored at step 2, while the listed record of the step game says 1.
 * The stored step wins: `steps[2 - 1]` is 72. Article 50 is what the card game's `audio` points
 * to, and its way of thinking, 99, becomes `gameCateId`.
 */
const articles: Record<number, object> = {
  7: { content: steps, status2: 2, audio: 'zuhe,88,122322,0' },
  50: { content: ' ', audio: 'zuhe,99,122322,0' },
}
const read = {
  article: async (id: number | string) => ({ info: articles[Number(id)] }) as ArticleDetail,
  // `kaixin1` is listed with `cateIds` and so goes on by steps; `kaixin9` isn't found here and
  // takes the way of a card game.
  games: async () => [
    {
      en: 'kaixin1',
      name: '开心馆',
      cateid: 1,
      pid: 2,
      cateIds: [{ name: '看见', cateid: 1, gameName: 'see' }],
    },
  ],
}

// A game's name loses its first "1", so "relax1" opens as "relax". For a joined game the keywords
// name the game to open, here 33, once the folder is taken off them.
test.each<[string, Partial<Openable>, string | undefined, object?]>([
  ['a board game', { categoryId: 181657 }, 'pages/energy/index', { gameId: 7 }],
  [
    'a round of a board game',
    { categoryId: 181707, keywords: '33', audio: '枕头|0' },
    'pages/energy/index',
    { gameId: '33' },
  ],
  ['a plain game', { income: 'relax1' }, 'pages/game/index', { name: 'relax', gameId: 7 }],
  [
    'a game that was joined',
    { income: 'relax', title: '【参与】放松', keywords: '33' },
    'pages/game/index',
    { name: 'relax', gameId: '33' },
  ],
  [
    'a game that was joined, named anew and put into a folder',
    { income: 'relax', title: '放松', descript: '游戏', keywords: '33,FolderId:a' },
    'pages/game/index',
    { name: 'relax', gameId: '33' },
  ],
  [
    'a step game, at the step it was left at',
    { income: 'kaixin1', status2: 1, audio: '50' },
    'pages/game/scene/card',
    { id: 72, pid: 7, step: 2 },
  ],
  [
    'a card game',
    { income: 'kaixin9', status2: 1, audio: '50' },
    'pages/game/scene/card',
    { id: 7, gameName: 'kaixin9', gameCateId: '99' },
  ],
  [
    'a story finished by the AI',
    { income: 'mycreate', descript: 'aiok' },
    'pages/think/zuhe',
    { id: 7, cateId: '88', pid: 122322 },
  ],
  [
    'a story in a document, whatever its way of thinking',
    { income: 'pocket', audio: 'zuhe,88,122322,0' },
    'pages/think/zuhe',
    { id: 7, cateId: '88', pid: '122322' },
  ],
  [
    'a museum, whose record names a way of thinking too',
    { income: 'mymuseum', audio: 'zuhe,88,122322,0' },
    'pages/game/index',
    { name: 'mymuseum', gameId: 7 },
  ],
  ['no game', { categoryId: 102 }, undefined],
])('%s goes on where it belongs', async (_, record, path, query) => {
  // The record is spread last, so a case with its own category replaces `chain`; the others count
  // as plays of that category.
  const route = await gameRoute({ id: 7, categoryId: chain, ...record }, read)
  expect(route).toEqual(path && { path, query })
})
