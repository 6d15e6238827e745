/*
 * Checks that a picture's host is replaced only when both the former and the new are given.
 */
import { expect, it } from 'vitest'
import { pictureAddress } from './settings'

it('stored pictures are found where they have moved', () => {
  const old = 'https://old.a/files/1.png'
  expect(pictureAddress(old, { from: 'old.a', to: 'files.b' })).toBe('https://files.b/files/1.png')
  expect(pictureAddress(old, { from: 'old.a', to: '' })).toBe(old)
})
