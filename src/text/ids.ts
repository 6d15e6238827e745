const signs = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890'

/** A word of random letters and digits. */
export function uuid(length = 8, random: () => number = Math.random): string {
  return Array.from({ length }, () => signs[Math.floor(random() * signs.length)]).join('')
}

/** A short word for a text: the same text always has the same, others hardly ever. */
export function shortHash(text: string): string {
  let sum = 0
  for (let at = 0; at < text.length; at++) sum = (Math.imul(31, sum) + text.charCodeAt(at)) | 0
  return (sum >>> 0).toString(36)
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
