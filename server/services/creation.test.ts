import { expect, test } from 'vitest'
import { testServer } from '../testing.ts'

function studio() {
  const { db, app, person } = testServer()
  const { uid, token } = person()
  const ask = async (path: string, fields: object) => {
    const body = JSON.stringify({ token, ...fields })
    const answer = await app.request(path, { method: 'POST', body })
    return (await answer.json()) as { code: number }
  }
  return { db, uid, ask }
}

test('a song thrown away twice takes no other song along', async () => {
  const { db, uid, ask } = studio()
  const made = JSON.stringify({ clips: [{ title: '一' }, { title: '二' }] })
  db.prepare(
    `INSERT INTO job (id, uid, kind, state, name, cmsId, wish, made, reason, dateAdd)
     VALUES (5, ?, 'song', 'done', '', '', '{}', ?, '', '')`,
  ).run(uid, made)
  await ask('/sunoDel', { id: 5, index: 0 })
  await ask('/sunoDel', { id: 5, index: 0 })
  const job = db.prepare('SELECT made, isDeleted FROM job').get()
  expect(job).toEqual({ made: '{"clips":[null,{"title":"二"}]}', isDeleted: 0 })
  await ask('/sunoDel', { id: 5, index: 1 })
  expect(db.prepare('SELECT isDeleted FROM job').pluck().get()).toBe(1)
})

test.each(['/videoGenerate', '/sunoJoin'])(
  'nobody fills the queue for nothing: %s',
  async (path) => {
    const { ask } = studio()
    const codes = new Set<number>()
    for (let film = 0; film < 25; film += 1) {
      codes.add((await ask(path, { pageKey: `page-${film}` })).code)
    }
    expect([...codes]).toEqual([700, 429])
  },
)
