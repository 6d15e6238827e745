import { randomInt } from 'node:crypto'
import svgCaptcha from 'svg-captcha'
import { countAttempt, forgetAttempts } from './attempts.ts'
import { localTime, sql, type Db } from './db.ts'
import { Refusal } from './operation.ts'

const GOOD_FOR = 10 * 60_000
const SEND_AGAIN_AFTER = 55_000
const WRONG_TRIES = 5

interface PictureCode {
  text: string
  svg: string
}

function livePicture(db: Db, key: string): PictureCode | undefined {
  return sql<PictureCode>(
    db,
    'SELECT text, svg FROM pictureCode WHERE key = ? AND expires >= ?',
  ).get(key, Date.now())
}

/** The picture for a key; it stays the same for ten minutes, however often it is asked for. */
export function drawPictureCode(db: Db, key: string): string {
  const drawn = livePicture(db, key)
  if (drawn) return drawn.svg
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
  const keep = sql(db, 'INSERT INTO pictureCode (key, text, svg, expires) VALUES (?, ?, ?, ?)')
  keep.run(key, text, data, now + GOOD_FOR)
  return data
}

export function checkPictureCode(db: Db, key: string, typed: string): void {
  countAttempt(db, `picture:${key}`, 10)
  const picture = livePicture(db, key)
  if (!picture) throw new Refusal(400, '图形验证码已过期，请点击图片刷新')
  if (typed.trim().toLowerCase() !== picture.text.toLowerCase()) {
    throw new Refusal(400, '图形验证码错误')
  }
  forgetAttempts(db, `picture:${key}`)
}

interface SentCode {
  code: string
  wrongTries: number
  sent: number
}

function liveCode(db: Db, target: string): SentCode | undefined {
  return sql<SentCode>(
    db,
    'SELECT * FROM sentCode WHERE target = ? AND sent > ? AND wrongTries < ?',
  ).get(target, Date.now() - GOOD_FOR, WRONG_TRIES)
}

/** Puts a new code for a mobile number or mail address into the outbox. */
export function sendCode(db: Db, target: string): void {
  const now = Date.now()
  const wait = (liveCode(db, target)?.sent ?? 0) + SEND_AGAIN_AFTER - now
  if (wait > 0) throw new Refusal(429, `验证码已发送，请在${Math.ceil(wait / 1000)}秒后重新获取`)
  const code = String(randomInt(10_000)).padStart(4, '0')
  db.transaction(() => {
    sql(db, 'DELETE FROM sentCode WHERE sent < ?').run(now - GOOD_FOR)
    const keep = sql(db, 'INSERT OR REPLACE INTO sentCode (target, code, sent) VALUES (?, ?, ?)')
    keep.run(target, code, now)
    const post = sql(db, 'INSERT INTO outbox (target, text, dateAdd) VALUES (?, ?, ?)')
    post.run(target, `验证码 ${code}，十分钟内有效。`, localTime())
    sql(db, 'DELETE FROM outbox WHERE id <= (SELECT MAX(id) FROM outbox) - 100').run()
  })()
}

/**
 * Refuses a wrong code and counts the try; the right one stays good until `endCode`. Call it
 * outside a transaction, or the count is rolled back with it.
 */
export function checkCode(db: Db, target: string, typed: string): void {
  countAttempt(db, `code:${target}`, 10)
  const sent = liveCode(db, target)
  if (!sent) throw new Refusal(400, '验证码已失效，请重新获取')
  if (sent.code !== typed.trim()) {
    sql(db, 'UPDATE sentCode SET wrongTries = wrongTries + 1 WHERE target = ?').run(target)
    throw new Refusal(400, '验证码错误')
  }
  forgetAttempts(db, `code:${target}`)
}

/** Ends a code that has done its work. */
export function endCode(db: Db, target: string): void {
  sql(db, 'DELETE FROM sentCode WHERE target = ?').run(target)
}
