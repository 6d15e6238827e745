/*
 * Checks which service a link's query leads to, with `isHelp` fixed as it doesn't affect `from`.
 * The pairs with cateId "0" show that embedding alone turns a public article into an own one.
 */
import { expect, test } from 'vitest'
import type { Query } from '@/platform/pages'
import { articleSource } from './articleSource'

test.each([
  [{ id: '1' }, false, 'own'],
  [{ id: '1', cateId: '0' }, false, 'public'],
  [{ id: '1', cateId: '0' }, true, 'own'],
  [{ id: '1', cateid: '5' }, false, 'own'],
  [{ id: '1', cateId: '122322' }, true, 'category'],
  [{ id: '1', cateId: '0', type: 'assembly' }, false, 'assembly'],
  [{ id: '1', subMain: 'kestweb' }, false, 'tenant'],
  [{ id: '1', subMain: 'kestweb', onePageId: '14' }, false, 'page'],
])('%j, embedded %s, is read from: %s', (query, isEmbedded, from) => {
  expect(articleSource(query as Query, { isEmbedded, isHelp: true }).from).toBe(from)
})
