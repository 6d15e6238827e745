const signs = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890'

/** A word of random letters and digits. */
export function uuid(length = 8, random: () => number = Math.random): string {
  return Array.from({ length }, () => signs[Math.floor(random() * signs.length)]).join('')
}

/** A random word that nobody can guess. */
export const secret = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(24)), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('')

/** Where a typed text waits on the phone until it is sent. The key names its author: it is read for nobody else. */
export const unsentKey = (uid: string | number, ...names: (string | number)[]) =>
  ['unsent', uid, ...names].join('-')
export const isUnsent = (key: string) => key.startsWith('unsent-')
