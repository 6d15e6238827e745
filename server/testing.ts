import { randomUUID } from 'node:crypto'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createApp } from './app.ts'
import { localTime, openDatabase } from './db.ts'
import { issueToken } from './people/access.ts'

type Fields = Record<string, string | number | boolean>

/** A back end in memory, called without a socket: `call('/kestweb/user/detail', { token })`. */
export function testServer() {
  const db = openDatabase(':memory:')
  const dataDir = join(tmpdir(), `moravel-${randomUUID()}`)
  const app = createApp({ db, dataDir })

  /** Tests name what they read of the answer: `call<{ uid: number }>(…)`. `address` is where it comes from. */
  async function call<Data = unknown>(path: string, fields: Fields = {}, address = '') {
    const body = new URLSearchParams(
      Object.entries(fields).map(([name, value]) => [name, String(value)]),
    )
    const headers: HeadersInit = address ? { 'X-Forwarded-For': address } : {}
    const answer = await app.request(path, { method: 'POST', body, headers })
    return (await answer.json()) as { code: number; msg: string; data: Data }
  }

  /** Somebody who is logged in, without the way through registration. */
  function person(nick = '测试', isAdmin = false) {
    const { lastInsertRowid } = db
      .prepare('INSERT INTO user (nick, isAdmin, dateAdd) VALUES (?, ?, ?)')
      .run(nick, isAdmin ? 1 : 0, localTime())
    const uid = Number(lastInsertRowid)
    return { uid, token: issueToken(db, uid) }
  }

  /** An organisation of these members; the first one administers it. */
  function organisation(...uids: number[]): number {
    const now = localTime()
    const { lastInsertRowid } = db
      .prepare('INSERT INTO organisation (name, adminUid, dateAdd) VALUES (?, ?, ?)')
      .run('测试组织', uids[0], now)
    const add = db.prepare(
      'INSERT INTO member (organizeId, uid, isAdmin, dateAdd) VALUES (?, ?, ?, ?)',
    )
    uids.forEach((uid, at) => add.run(lastInsertRowid, uid, at === 0 ? 1 : 0, now))
    return Number(lastInsertRowid)
  }

  /** A call of the administration, with the token that `/login/token` gave. */
  async function manage<Data = unknown>(path: string, xtoken: string, fields: Fields = {}) {
    const body = new URLSearchParams(
      Object.entries(fields).map(([name, value]) => [name, String(value)]),
    )
    const answer = await app.request(path, { method: 'POST', body, headers: { 'X-Token': xtoken } })
    return (await answer.json()) as { code: number; msg: string; data: Data }
  }

  /** Signs somebody into the administration; "" for who has no right there. */
  async function xtokenOf({ token }: { token: string }) {
    const { code, data } = await call<{ token: string }>('/login/token', { token })
    return code === 0 ? data.token : ''
  }

  return { db, dataDir, app, call, person, organisation, manage, xtokenOf }
}

/** A server with two members of one organisation, a stranger, and a way to write articles. */
export function testTown() {
  const server = testServer()
  const [author, member, stranger] = [server.person(), server.person(), server.person()]
  const organizeId = server.organisation(author.uid, member.uid)

  /** Creates or rewrites an article; gives its id. */
  async function write(fields: Fields, token = author.token): Promise<number> {
    const answer = await server.call<{ id: number }>('/7/cms/news/put', { token, ...fields })
    return answer.data.id
  }

  return { ...server, author, member, stranger, organizeId, write }
}
