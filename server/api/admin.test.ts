/*
 * Follows one administrator from login through adding, changing and reading a user to the loss of
 * the right, with an ordinary login token refused on the way.
 */
import { expect, test } from 'vitest'
import { testServer } from '../testing.ts'

test('administration is for administrators, asked anew on each call', async () => {
  const { db, app, call, person } = testServer()
  const [one, admin] = [person(), person('站长', true)]
  expect((await call('/login/token', { token: one.token })).code).toBe(10000)
  const { token } = (await call<{ token: string }>('/login/token', { token: admin.token })).data
  // The token travels in a header and the fields as a form body. By default it is the token that
  // /login/token gave out, not the one of the app.
  const run = async (path: string, fields: Record<string, string>, xToken = token) => {
    const init = {
      method: 'POST',
      headers: { 'X-Token': xToken },
      body: new URLSearchParams(fields),
    }
    return (await (await app.request(path, init)).json()) as { code: number; data: unknown }
  }
  const newUser = { mobile: '13922222222', xiaoqu: '13922222222', pwd: 'first-one', nick: '新同事' }
  expect((await run('/user/apiExtUser/addNewUser', newUser, admin.token)).code).toBe(2000)
  const { id } = (await run('/user/apiExtUser/addNewUser', newUser)).data as { id: number }
  expect((await run('/user/apiExtUser/addNewUser', newUser)).code).toBe(10000)
  // Form values are text, yet grade has to be stored as 2 and isSeller as 1, while the nick that
  // isn't sent stays.
  const change = { id: String(id), grade: '2', isSeller: 'true' }
  expect((await run('/user/apiExtUser/modify', change)).code).toBe(0)
  const row = db.prepare('SELECT grade, isSeller, nick FROM user WHERE id = ?').get(id)
  expect(row).toEqual({ grade: 2, isSeller: 1, nick: '新同事' })
  expect((await run('/hostedUser/userBase/info', { id: String(id) })).data).toMatchObject({
    userBase: { nick: '新同事', mobile: newUser.mobile },
  })
  // The token is still the same and unexpired, so the refusal below can only come from reading the
  // rights again.
  db.prepare('UPDATE user SET isAdmin = 0').run()
  expect((await run('/hostedUser/userBase/info', { id: String(id) })).code).toBe(10000)
})
