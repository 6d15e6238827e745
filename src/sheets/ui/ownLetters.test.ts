/*
 * Tries undos on texts that somebody else has changed since: each letter concerned must match the
 * same place whether sought from the front or from the back.
 */
import type { Delta } from 'quill/core.js'
import { expect, it } from 'vitest'
import { knowsLetters } from './ownLetters'

const text = (insert: string) => ({ ops: [{ insert }] }) as Delta

it.each([
  ['a friend writes the same letter before it', '旧话甲43', '旧话甲36甲43', false],
  ['a friend writes other letters before it', '旧话甲43', '旧话乙56甲43', true],
  ['a friend writes the same letters far behind', '旧话甲43', '旧话甲43，3', false],
  ['a friend repeats what stood there before', '旧话甲43', '旧话旧话甲43', true],
  ['a friend takes some of it away', '旧话甲43', '旧话甲3', false],
])('where %s', (_, before, after, isClear) => {
  // It deletes 甲43; with 甲36 put before it, 甲 is found at 2 from the front but at 5 from the back.
  const undo = { ops: [{ retain: 2 }, { delete: 3 }] } as Delta
  expect(knowsLetters(undo, text(before), text(after))).toBe(isClear)
})

it('what was taken out goes back beside the letters that it stood beside', () => {
  const undo = { ops: [{ retain: 1 }, { insert: '话' }] } as Delta
  expect(knowsLetters(undo, text('旧，'), text('旧的，'))).toBe(true)
  expect(knowsLetters(undo, text('旧，'), text('，旧，'))).toBe(true)
  // Here 旧 could stand at 0 or at 2.
  expect(knowsLetters(undo, text('旧，'), text('旧，旧，'))).toBe(false)
})
