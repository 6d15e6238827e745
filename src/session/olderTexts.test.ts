/*
 * Stores texts under the older keys, runs the takeover once and reads them back through `keptText`
 * and `useDraft`, which look only under the keys of today.
 */
import { expect, it } from 'vitest'
import { getStorage, setStorage, storageKeys } from '@/platform/storage'
import { keptText } from './keptText'
import { takeOverOlderTexts } from './olderTexts'
import { setStoreValue } from './store'
import { useDraft } from './useDraft'

it('finds what was typed before the app was updated', () => {
  // The keys without a user id go to this user; the `form-7-` keys carry the id themselves.
  setStoreValue('uid', '7')
  const older = {
    spark: '想到一半',
    'post|1001': { text: '想说的', media: [] },
    'feedback|3': '打不开',
    'comment|45|0': '写得真好',
    'form-7-applicant': { name: '小满' },
    'form-7-cases-12': ['/pages/think/zuhe?id=1'],
  }
  for (const [key, value] of Object.entries(older)) setStorage(key, value)
  // Begins like `post` but has no `|` after it, so it must stay untouched.
  setStorage('postcard', 'no text of this kind')
  takeOverOlderTexts()

  expect(keptText('spark').read()).toBe('想到一半')
  expect(keptText('post', 1001).read()).toEqual({ text: '想说的', media: [] })
  expect(keptText('feedback', 3).read()).toBe('打不开')
  // The place `45|0` of the older key has become `45-0`.
  expect(keptText('comment', '45-0').read()).toBe('写得真好')
  expect(keptText('cases', 12).read()).toEqual(['/pages/think/zuhe?id=1'])
  expect(useDraft('applicant', { name: '', city: '' }).draft).toEqual({ name: '小满', city: '' })
  expect(storageKeys().filter((key) => key in older)).toEqual([])
  expect(getStorage('postcard')).toBe('no text of this kind')
})
