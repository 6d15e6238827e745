import { randomInt } from 'node:crypto'
import svgCaptcha from 'svg-captcha'
import {
  countAttempt,
  countGuess,
  forgetAttempts,
  keepPace,
  lendTurn,
  type Pace,
} from '../bounds/attempts.ts'
import { insertRow, localTime, sql, type Db } from '../db.ts'
import { Refusal } from '../operation.ts'
import { isKnownAddress } from './access.ts'

const GOOD_FOR = 10 * 60_000
const SEND_AGAIN_AFTER = 55_000
const WRONG_TRIES = 5

/** Codes for a whole class that registers in one room; then one more every other minute. */
const CODES: Pace = { atOnce: 50, every: 120_000 }
/** The same for one phone or mailbox, so that nobody floods it. */
const CODES_TO_ONE: Pace = { atOnce: 5, every: 600_000 }
/** From all addresses together: four digits are found soon by whoever has many, and new codes without end. */
const CODES_FROM_ALL: Pace = { atOnce: 20, every: 1_800_000 }
/**
 * Wrong codes of one address, for whatever accounts, and for one account, from whatever addresses it doesn't know:
 * of four digits one in thousands is right.
 */
const WRONG_CODES: Pace = { atOnce: 50, every: 1_800_000 }
const PICTURES: Pace = { atOnce: 100, every: 3000 }

interface PictureCode {
  text: string
  svg: string
  /** The number that the solved picture has sent codes to. */
  mobile: string | null
}

function livePicture(db: Db, key: string): PictureCode | undefined {
  return sql<PictureCode>(
    db,
    'SELECT text, svg, mobile FROM pictureCode WHERE key = ? AND expires >= ?',
  ).get(key, Date.now())
}

/** The picture for a key; it stays the same for ten minutes, however often it is asked for. */
export function drawPictureCode(db: Db, key: string, address: string): string {
  const drawn = livePicture(db, key)
  if (drawn) return drawn.svg
  keepPace(db, `pictures:${address}`, PICTURES)
  const { text, data } = svgCaptcha.create({
    width: 100,
    height: 40,
    fontSize: 42,
    noise: 1,
    // Letters that stay apart however they are bent.
    charPreset: '34678ABEFHKPRTXY',
  })
  const now = Date.now()
  sql(db, 'DELETE FROM pictureCode WHERE expires < ?').run(now)
  insertRow(db, 'pictureCode', { key, text, svg: data, expires: now + GOOD_FOR })
  return data
}

/** A picture that was solved for one number is good for that one only. */
export function checkPictureCode(db: Db, key: string, typed: string, mobile: string): void {
  countAttempt(db, `picture:${key}`, 10)
  const picture = livePicture(db, key)
  if (!picture || (picture.mobile ?? mobile) !== mobile) {
    throw new Refusal(400, '图形验证码已过期，请点击图片刷新')
  }
  if (typed.trim().toLowerCase() !== picture.text.toLowerCase()) {
    throw new Refusal(400, '图形验证码错误')
  }
  forgetAttempts(db, `picture:${key}`)
  sql(db, 'UPDATE pictureCode SET mobile = ? WHERE key = ?').run(mobile, key)
}

interface SentCode {
  code: string
  sent: number
  /** The address that asked for it, which has tries of its own: others can't use them up. */
  asker: string
  wrongTries: number
  othersTries: number
  /** From where the account has signed in before, whoever asked for the code. */
  ownTries: number
}

/** One from later than now was sent before the clock was set back. */
const liveCode = (db: Db, target: string, now = Date.now()) =>
  sql<SentCode>(db, 'SELECT * FROM sentCode WHERE target = ? AND sent > ? AND sent <= ?').get(
    target,
    now - GOOD_FOR,
    now,
  )

/** Which tries an address uses up. */
const triesOf = ({ asker }: SentCode, address: string, isKnown: boolean) =>
  isKnown ? 'ownTries' : asker === address ? 'wrongTries' : 'othersTries'

/** Puts a new code for a mobile number or mail address into the outbox. */
export function sendCode(db: Db, target: string, address: string): void {
  const now = Date.now()
  const last = liveCode(db, target)
  const isKnown = isKnownAddress(db, target, address)
  const isAsker = isKnown || last?.asker === address
  const isUsedUp = last && isAsker && last[triesOf(last, address, isKnown)] >= WRONG_TRIES
  const wait = last && !isUsedUp ? last.sent + SEND_AGAIN_AFTER - now : 0
  if (wait > 0) throw new Refusal(429, `验证码已发送，请在${Math.ceil(wait / 1000)}秒后重新获取`)
  keepPace(db, `send:${address}:${target}`, CODES_TO_ONE)
  if (!isKnown) {
    keepPace(db, `send:${address}`, CODES)
    // A name of its own: a mail address may look like an address here with another behind it.
    keepPace(db, `sent:${target}`, CODES_FROM_ALL)
  }
  const code = String(randomInt(10_000)).padStart(4, '0')
  db.transaction(() => {
    sql(db, 'DELETE FROM sentCode WHERE sent < ?').run(now - GOOD_FOR)
    sql(db, 'DELETE FROM sentCode WHERE target = ?').run(target)
    insertRow(db, 'sentCode', { target, code, sent: now, asker: address })
    const text = `验证码 ${code}，十分钟内有效。`
    insertRow(db, 'outbox', { target, text, dateAdd: localTime() })
    sql(db, 'DELETE FROM outbox WHERE id <= (SELECT MAX(id) FROM outbox) - 100').run()
  })()
}

/**
 * Refuses a wrong code and counts the try; the right one stays good until `endCode`. Call it
 * outside a transaction, or the count is rolled back with it.
 */
export function checkCode(db: Db, target: string, typed: string, address: string): void {
  const isKnown = isKnownAddress(db, target, address)
  const wasRight = countGuess(db, address, `code:${target}`, { free: 10, isKnown })
  const giveBack = isKnown ? undefined : lendTurn(db, `codes:${address}`, WRONG_CODES)
  const sent = liveCode(db, target)
  const tries = sent && triesOf(sent, address, isKnown)
  if (!tries || sent[tries] >= WRONG_TRIES) throw new Refusal(400, '验证码已失效，请重新获取')
  const giveBackOne = isKnown ? undefined : lendTurn(db, `codesFor:${target}`, WRONG_CODES)
  if (sent.code !== typed.trim()) {
    sql(db, `UPDATE sentCode SET ${tries} = ${tries} + 1 WHERE target = ?`).run(target)
    throw new Refusal(400, '验证码错误')
  }
  wasRight()
  giveBack?.()
  giveBackOne?.()
}

/** Ends a code that has done its work. */
export function endCode(db: Db, target: string): void {
  sql(db, 'DELETE FROM sentCode WHERE target = ?').run(target)
}
