/*
 * Handles what happens to an account from registration to deletion, by mobile number or by mail.
 * Login, registration and reset are written once and made for each kind of name. Where a code is
 * needed, the order is the same: read the form, check the code, do any slow hashing, then look up
 * the user and end the code in one transaction. A refusal inside it rolls everything back, so the
 * code isn't spent on a request that failed. Successful logins end in signedIn, which remembers
 * the address for later guesses and issues a token.
 */
import type { Login, LoginForm, RegisterForm } from '../../src/backend/operations/index.ts'
import { checkWords } from '../articles/moderation.ts'
import { countGuess, forgetGuesses } from '../bounds/attempts.ts'
import { inPieces } from '../bounds/limits.ts'
import { removeOrphanFiles } from '../bounds/orphanFiles.ts'
import { sql, type Db } from '../db.ts'
import { ok, Refusal, type Call, type Form, type Operations } from '../operation.ts'
import {
  hashPassword,
  hashToken,
  isKnownAddress,
  isPassword,
  issueToken,
  type UserRow,
} from '../people/access.ts'
import { checkCode, checkPictureCode, endCode, sendCode } from '../people/codes.ts'
import { createUser } from '../people/createUser.ts'
import { takeHeartsBack } from './articles.ts'
import { leaveAllComments } from './comments.ts'
import { keepMessages } from './friends.ts'
import { leaveAllOrganisations } from './organisations.ts'

/** The two names under which an account signs in. */
const accountNames = {
  mobile: { pattern: /^1\d{10}$/, wrong: '手机号码格式不正确', taken: '该手机号已注册' },
  email: { pattern: /^[^\s@]+@[^\s@]+\.[^\s@]+$/, wrong: '邮箱格式不正确', taken: '该邮箱已注册' },
}
type AccountName = keyof typeof accountNames

/**
 * Small letters and trimmed ends make one account of different spellings of a name. The field is
 * given separately where the form calls it something other than the kind.
 */
function readName(form: Form, kind: AccountName, field: string = kind): string {
  const name = form.text(field).trim().toLowerCase()
  if (name.length > 111 || !accountNames[kind].pattern.test(name)) {
    throw new Refusal(400, accountNames[kind].wrong)
  }
  return name
}

export const isMobile = (text: string) => accountNames.mobile.pattern.test(text)

function findUser(db: Db, kind: AccountName, name: string): UserRow | undefined {
  // The column can't be a bound parameter, so it is put into the statement; its type allows just
  // the two names above. What the person typed is bound.
  return sql<UserRow>(db, `SELECT * FROM user WHERE ${kind} = ?`).get(name)
}

/** A new password. Old ones may be shorter, and still sign in. */
export function needPassword(form: Form): string {
  const password = form.text('pwd')
  if (!password) throw new Refusal(400, '请输入密码')
  // Six to 200 characters pass, both ends included; length counts UTF-16 units, so an emoji may
  // count as two.
  if (password.length < 6) throw new Refusal(400, '密码至少需要6个字符')
  if (password.length > 200) throw new Refusal(400, '密码不能超过200个字符')
  return password
}

/** The answer of every login: a token of its own for this device. */
export function signedIn({ db, form, address }: Call, uid: number) {
  sql(db, 'INSERT OR IGNORE INTO knownAddress (uid, address) VALUES (?, ?)').run(uid, address)
  return ok<Login>({ token: issueToken(db, uid, { seconds: form.number('expireSeconds') }), uid })
}

const login = (kind: AccountName) => async (call: Call<keyof LoginForm>) => {
  const { db, form, address } = call
  const name = readName(form, kind)
  // Counting comes before the first await, so requests sent together can't all slip through before
  // one is counted. The returned function is called only once the password has proved right.
  const wasRight = countGuess(db, address, `login:${name}`, {
    isKnown: isKnownAddress(db, name, address),
  })
  const user = findUser(db, kind, name)
  // Also without such a user: the answer takes the same time and says the same.
  const isRight = await isPassword(form.text('pwd'), user?.password ?? '')
  // The password may have been reset meanwhile, to end the logins of whoever knows the old one.
  if (!isRight || !user || findUser(db, kind, name)?.password !== user.password) {
    throw new Refusal(10000, '帐号或密码不正确')
  }
  wasRight()
  return signedIn(call, user.id)
}

const register = (kind: AccountName) => async (call: Call<keyof RegisterForm>) => {
  const { db, form, address } = call
  const name = readName(form, kind)
  const typed = needPassword(form)
  // Read before the code is checked, so a malformed record doesn't cost the person a try.
  const ext = form.record('postJsonString') ?? '{}'
  checkWords(db, form.text('nick'))
  checkCode(db, name, form.text('code'), address)
  // Hashing is awaited and a transaction here can't wait, so it has to be done beforehand.
  const password = await hashPassword(typed)
  const uid = db.transaction(() => {
    // Checked inside the transaction because another request may have registered the name during
    // the hashing.
    if (findUser(db, kind, name)) throw new Refusal(10000, accountNames[kind].taken)
    endCode(db, name)
    const nick = form.text('nick')
    return createUser(db, { [kind]: name, password, nick, ext, referrer: form.number('referrer') })
  })()
  return form.flag('autoLogin') ? signedIn(call, uid) : ok({ uid })
}

const resetPassword =
  (kind: AccountName) =>
  async ({ db, form, address }: Call) => {
    const name = readName(form, kind)
    const typed = needPassword(form)
    checkCode(db, name, form.text('code'), address)
    const password = await hashPassword(typed)
    db.transaction(() => {
      const user = findUser(db, kind, name)
      // Thrown before the code is ended, so it can still be used to register.
      if (!user) throw new Refusal(10000, '当前用户不存在，请先注册')
      endCode(db, name)
      sql(db, 'UPDATE user SET password = ? WHERE id = ?').run(password, user.id)
      // Whoever knew the old password is signed out everywhere.
      sql(db, 'DELETE FROM token WHERE uid = ?').run(user.id)
    })()
    // Lets the person sign in with the new password at once, even if wrong guesses from this
    // address had made them wait.
    forgetGuesses(db, address, `login:${name}`)
    return ok()
  }

export const accountOperations: Operations = {
  '/user/check-token'(call) {
    call.needUser()
    return ok()
  },
  '/user/loginout'({ db, form }) {
    sql(db, 'DELETE FROM token WHERE hash = ?').run(hashToken(form.text('token')))
    return ok()
  },
  async '/user/delete'(call) {
    const { id } = call.needUser()
    const articles = sql<number>(call.db, 'SELECT id FROM article WHERE uid = ?').pluck().all(id)
    const remove = sql(call.db, 'DELETE FROM article WHERE id = ?')
    // The articles go first and outside the transaction, since this is awaited. Should it stop
    // halfway, the user is still there and can ask again.
    await inPieces(call.address, articles, (article) => remove.run(article))
    // The user's row goes last, and a failure in any step undoes the whole block, so no
    // half-removed account remains.
    call.db.transaction(() => {
      leaveAllOrganisations(call.db, id)
      keepMessages(call.db, id)
      leaveAllComments(call.db, id)
      takeHeartsBack(call.db, id)
      sql(call.db, 'DELETE FROM user WHERE id = ?').run(id)
    })()
    // Not awaited: the answer doesn't wait for the files to be cleared away.
    void removeOrphanFiles(call)
    return ok()
  },

  '/user/m/login': login('mobile'),
  '/user/email/login': login('email'),
  '/user/m/register': register('mobile'),
  '/user/email/register': register('email'),
  '/user/m/reset-pwd': resetPassword('mobile'),
  '/user/email/reset-pwd': resetPassword('email'),

  '/user/m/loginMobile'(call) {
    const { db, form, address } = call
    const mobile = readName(form, 'mobile')
    const ext = form.record('postJsonString') ?? '{}'
    checkCode(db, mobile, form.text('code'), address)
    const uid = db.transaction(() => {
      const user = findUser(db, 'mobile', mobile)
      // Without autoReg an unknown number is refused before the code ends, so the same code can
      // still serve a registration.
      if (!user && !form.flag('autoReg')) throw new Refusal(10000, '当前用户不存在，请先注册')
      endCode(db, mobile)
      return user?.id ?? createUser(db, { mobile, ext })
    })()
    return signedIn(call, uid)
  },
  '/user/m/bind-mobile'(call) {
    const { db, form, address } = call
    const { id } = call.needUser()
    const mobile = readName(form, 'mobile')
    checkCode(db, mobile, form.text('code'), address)
    db.transaction(() => {
      // One's own number again is fine: it proves that the number is still in hand.
      const other = findUser(db, 'mobile', mobile)
      if (other && other.id !== id) throw new Refusal(10000, '该手机号已绑定其他帐号')
      endCode(db, mobile)
      sql(db, 'UPDATE user SET mobile = ? WHERE id = ?').run(mobile, id)
    })()
    return ok()
  },

  '/verification/sms/get'({ db, form, address }) {
    const mobile = readName(form, 'mobile')
    // The number goes along so that one solved picture can't be used to send codes to others. It
    // must come before sending, as a refusal here keeps the message from going out.
    checkPictureCode(db, form.text('key'), form.text('picCode'), mobile)
    sendCode(db, mobile, address)
    return ok()
  },
  '/verification/mail/get'({ db, form, address }) {
    // This form calls the field “mail”, while the others use “email”.
    sendCode(db, readName(form, 'email', 'mail'), address)
    return ok()
  },
}
