/*
 * Checks that the text stored for a password gives back the part before "|||", and "" where there
 * is none.
 */
import { expect, test } from 'vitest'
import { storedPassword } from '@/text/password'
import { passwordText } from './privatePassword'

test.each([
  [undefined, ''],
  ['encrypt_|||2026-01-01-00:00:00', ''],
  ['encrypt_abc|||2026-01-01-00:00:00', 'encrypt_abc'],
  ['plain', 'plain'],
])('%s holds the password "%s"', (stored, password) => {
  expect(storedPassword(stored)).toBe(password)
})

test('the time it was set stands behind it', () => {
  // Months count from 0, so 2 is March; each part is padded to two digits.
  const text = passwordText('scrypt_x', new Date(2026, 2, 5, 9, 7, 2))
  expect(text).toBe('scrypt_x|||2026-03-05-09:07:02')
  expect(storedPassword(text)).toBe('scrypt_x')
})
