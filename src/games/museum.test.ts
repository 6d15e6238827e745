/*
 * Checks that item and theme are read back from a stored play, also after its title was changed.
 */
import { expect, test } from 'vitest'
import { museumTitle, readMuseum } from './museum'

// The title is cut after the whole item and one "x", so an "x" within either part does no harm.
test.each([
  ['xbox', '坚守'],
  ['陶罐', 'x光'],
])('%s and %s are told apart again', (item, theme) => {
  const stored = { title: museumTitle({ item, theme }), author: item, video: '2' }
  expect(readMuseum(stored)).toEqual({ item, theme, step: 2 })
})

test('a renamed play keeps its theme', () =>
  expect(readMuseum({ title: '外婆的钟', author: '钟', video: '2' }, { theme: '陪伴' })).toEqual({
    item: '钟',
    theme: '陪伴',
    step: 2,
  }))

test('a new play has neither, and its game is no theme', () =>
  expect(readMuseum({ title: '我的博物馆', author: '', video: '' })).toEqual({
    item: '',
    theme: '',
    step: 0,
  }))
