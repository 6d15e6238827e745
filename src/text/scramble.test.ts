/*
 * Round trips through the link scrambler, the older scrambler and the stored password forms, along
 * with input that must be refused or survive damage.
 */
import { expect, test } from 'vitest'
import { checkPassword, isProtected, protectPassword } from './password'
import { aesPlugin, AesTools } from './scramble'

test('ids come back from links, which need no escaping', () => {
  const ids = ['1', '3901234', '9999999', '10000000000']
  for (const id of ids) {
    const scrambled = AesTools.encrypt(id, 'Aes64')
    expect(scrambled).toMatch(/^\w+$/)
    // Digits need no escaping, so each becomes exactly one sign.
    expect([scrambled.length, scrambled === id]).toEqual([id.length, false])
    expect(AesTools.decrypt(scrambled, 'Aes64')).toBe(id)
  }
})

test.each(['Aes64', 'Base64'])('%s gives any text back', (mode) => {
  const text = 'a@b.c 100% 中文 😀 _+-*/!?'
  expect(AesTools.decrypt(AesTools.encrypt(text, mode), mode)).toBe(text)
})

test('a mode nobody knows and a damaged link', () => {
  expect(() => AesTools.encrypt('1', 'Mbu06')).toThrow('Unsupported encryption type')
  expect(() => AesTools.decrypt('1', 'Mbu06')).toThrow('Unsupported decryption type')
  // A sign missing from the alphabet has index -1, which the modulo turns into a valid place, so
  // nothing throws.
  expect(AesTools.decrypt('%E4中%', 'Aes64')).not.toBe('1')
})

// The key's distinct signs set the group width: 4 signs need 4 per character (4 ** 4 = 256), 7
// need 3, the default 36 need 2.
test.each(['1024', '1234567', undefined])('the older scrambler with the key %s', (key) => {
  const scrambled = aesPlugin.Encrypt('密码 aB3!', key)
  expect(aesPlugin.Decrypt(scrambled as string, key)).toBe('密码 aB3!')
})

test('a password is right in all three forms it may be stored in', async () => {
  const stored = await protectPassword('我的1')
  const forms = [stored, `encrypt_${aesPlugin.Encrypt('我的1', '1024')}`, '我的1']
  expect(stored).not.toContain('|')
  expect(forms.map(isProtected)).toEqual([true, false, false])
  for (const form of forms) {
    expect(await checkPassword('我的1', form, 1024)).toBe(true)
    expect(await checkPassword('我的2', form, 1024)).toBe(false)
  }
  // The id 1111 has one distinct digit, too few for a key: `Decrypt` returns false, which equals
  // no entered text.
  expect(await checkPassword('a', `encrypt_${forms[1]}`, 1111)).toBe(false)
  // Cost 99 is over the limit of 20, so scrypt isn't run.
  expect(await checkPassword('', 'scrypt_99_zz', 1024)).toBe(false)
})
