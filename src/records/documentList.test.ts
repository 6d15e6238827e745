/*
 * Checks which records each folder shows, one record at a time.
 */
import { expect, test } from 'vitest'
import type { Article } from '@/backend/operations'
import { filterDataList } from './documentList'

const record = (fields: Partial<Article>) =>
  ({ audio: '', income: '', descript: '更新', ...fields }) as Article

// A "二级" record is hidden from MY only if its kind is a listed one and its parent is 0 or the
// thinking category: 122322 hides it, 106532 doesn't. A play of "spacetime" passes whatever its
// mark, and ALBUM has no filter.
test.each([
  ['MY', { descript: '二级', audio: 'zuhe,1,0,0' }, false],
  ['MY', { descript: '二级', audio: 'zuhe,1,122322,0' }, false],
  ['MY', { descript: '二级', audio: 'zuhe,1,106532,0' }, true],
  ['MY', { descript: '二级', audio: 'energy,1,0,0' }, false],
  ['MY', { descript: '二级', audio: 'tuopu,1,0,0' }, true],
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
