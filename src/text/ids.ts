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
