/*
 * Encrypts short secrets with AES-256-GCM for keeping in the database and decrypts them again,
 * both with the key that `keyOf` finds or makes. With another key, what was sealed before can't be
 * opened.
 */
import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** The deployment's own secret: `SEAL_KEY`, else one that lies beside the data. */
function keyOf(dataDir: string): Buffer {
  const given = process.env.SEAL_KEY
  // Hashing turns a text of any length into the 32 bytes that AES-256 needs.
  if (given) return createHash('sha256').update(given).digest()
  const file = join(dataDir, 'seal.key')
  try {
    return readFileSync(file)
  } catch {
    mkdirSync(dataDir, { recursive: true })
    const key = randomBytes(32)
    // `wx` fails if the file exists, so a key that merely couldn't be read is never overwritten.
    writeFileSync(file, key, { mode: 0o600, flag: 'wx' })
    return key
  }
}

/** A secret as it may lie in the database. */
export function seal(dataDir: string, text: string): string {
  const start = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', keyOf(dataDir), start)
  const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
  // 12 bytes of start, 16 of tag, then the text: `unseal` cuts at 12 and 28. The tag exists only
  // after `final()`.
  return Buffer.concat([start, cipher.getAuthTag(), sealed]).toString('base64')
}

export function unseal(dataDir: string, sealed: string): string {
  const bytes = Buffer.from(sealed, 'base64')
  const cipher = createDecipheriv('aes-256-gcm', keyOf(dataDir), bytes.subarray(0, 12))
  cipher.setAuthTag(bytes.subarray(12, 28))
  // `final()` throws when the tag doesn't match.
  return Buffer.concat([cipher.update(bytes.subarray(28)), cipher.final()]).toString('utf8')
}
