import { scryptAsync } from '@noble/hashes/scrypt.js'
import { bytesToHex, hexToBytes, randomBytes } from '@noble/hashes/utils.js'
import { aesPlugin } from './scramble'

const MARK = 'scrypt_'
/** Takes a phone a few tenths of a second, and 32 MB. */
const COST = 15

const digest = async (password: string, salt: Uint8Array, cost: number) =>
  bytesToHex(await scryptAsync(password.normalize(), salt, { N: 2 ** cost, r: 8, p: 1, dkLen: 32 }))

/** True for a password stored by `protectPassword`; older forms want to be stored again. */
export const isProtected = (stored: string) => stored.startsWith(MARK)

/** What to store in place of a private-space password: it can't be read back from it. */
export async function protectPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return `${MARK}${COST}_${bytesToHex(salt)}_${await digest(password, salt, COST)}`
}

/** Whether the password is the stored one, in today's form or in one of the two older ones. */
export async function checkPassword(
  entered: string,
  stored: string,
  uid: string | number,
): Promise<boolean> {
  if (isProtected(stored)) {
    const [cost, salt, hash] = stored.slice(MARK.length).split('_')
    const isWhole = Number(cost) <= 20 && /^([\da-f]{2})+$/.test(salt ?? '')
    return isWhole && (await digest(entered, hexToBytes(salt!), Number(cost))) === hash
  }
  const old = 'encrypt_'
  return stored.startsWith(old)
    ? aesPlugin.Decrypt(stored.slice(old.length), String(uid)) === entered
    : stored === entered
}

/** What `checkPassword` reads of the text on a user's account: "|||" and a time follow it. "" when none is set. */
export function storedPassword(stored: unknown): string {
  const [password = ''] = typeof stored === 'string' ? stored.split('|||') : []
  return password.replace('encrypt_', '') && password
}
