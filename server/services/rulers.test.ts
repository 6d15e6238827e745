/*
 * Draws over HTTP, first from a library without texts and then with one owned and one ownerless
 * text, where each draw has to bring the ownerless one.
 */
import { expect, test } from 'vitest'
import { globalData } from '../../src/settings/globalData.ts'
import { testServer } from '../testing.ts'

test('anybody gets a text of the library, and none that people wrote', async () => {
  const { app, db, person } = testServer()
  const draw = () => app.request('/wenda/api/getRandBiaochi')
  expect((await draw()).status).toBe(404)
  const add = db.prepare(
    `INSERT INTO article (uid, categoryId, title, dateAdd, dateUpdate) VALUES (?, ?, ?, '', '')`,
  )
  const write = (uid: number | null, title: string) => {
    const { lastInsertRowid } = add.run(uid, globalData.kaiweiCate, title)
    db.prepare('INSERT INTO articleText (newsId, content) VALUES (?, ?)').run(lastInsertRowid, '文')
  }
  write(person().uid, '日记')
  write(null, '短文')
  // If both texts could be drawn, eight draws would miss the owned one with a chance of 1 in 256.
  for (let time = 0; time < 8; time++) {
    expect(await (await draw()).json()).toEqual({ name: '短文', content: '文' })
  }
})
