const signs = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890'

/** A word of random letters and digits. */
export function uuid(length = 8, random: () => number = Math.random): string {
  return Array.from({ length }, () => signs[Math.floor(random() * signs.length)]).join('')
}
