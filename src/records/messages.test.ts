/*
 * Runs the inbox code and the assembly line tool against a test server that is new for each test.
 * Requests made through fetch end in that server's app, while storage is a map in memory. The
 * current organisation and the signed-in token are shared module state, so each test sets what it
 * needs before it calls anything.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { setStoreValue } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { testServer } from '../../server/testing'
import { AddMyFluent } from './assemblyLineTools'
import {
  getMessage,
  getMsgArticleId,
  haveReadThisMessage,
  messageText,
  processMessage,
  sendInboxMessage,
  type InboxMessage,
} from './messages'

vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))
/**
 * Mocks are lifted above the imports; the map must be lifted too, or it wouldn't exist yet if a
 * module read storage while loading.
 */
const storage = vi.hoisted(() => new Map<string, unknown>())
vi.mock('@/platform/storage', () => ({
  getStorage: (key: string) => storage.get(key) ?? '',
  setStorage: (key: string, value: unknown) => storage.set(key, value),
}))

let server: ReturnType<typeof testServer>
beforeEach(() => {
  server = testServer()
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => server.app.request(url, init))
})

test('messages reach one inbox for each organisation and are told once', async () => {
  const [sender, reader] = [server.person('小明'), server.person('小红')]
  const here = server.organisation(sender.uid, reader.uid)
  // The same two people again, so only the organisation can keep the inboxes apart.
  const elsewhere = server.organisation(sender.uid, reader.uid)
  globalData.homechat = here
  const send = (text: string) => {
    const content = messageText('@', '', text, '/pages/think/project?id=1')
    return sendInboxMessage({ token: sender.token, uid: reader.uid, content })
  }
  // Both are sent before an inbox exists: the queue lets the first make it and the second find it.
  expect(await Promise.all([send('a|b'), send('c')])).toEqual([true, true])
  // Data that is a number is no message; getMessage must leave it out and still return the others.
  const content = JSON.stringify({ isShow: true, isRead: false, data: 5 })
  const newsId = await getMsgArticleId(reader)
  await server.call('/7/newsExtField/setField', { token: sender.token, newsId, k: '1', content })

  const told: InboxMessage[] = []
  const tell = async () => {
    const list = (await getMessage(reader))!
    await processMessage(list, 0, 0, reader.token, async (message) => {
      told.push(message)
      // Marking it read is what makes the second look below find nothing.
      await haveReadThisMessage({ ...message.item, token: reader.token })
    })
  }
  globalData.homechat = elsewhere
  await tell()
  expect(told).toEqual([])
  globalData.homechat = here
  await tell()
  await tell()
  expect(told.map(({ txt, url }) => [txt, url]).toSorted()).toEqual([
    ['a｜b', '/pages/think/project?id=1'],
    ['c', '/pages/think/project?id=1'],
  ])

  // Who sends a hundred keeps nobody from their phone; the newest are told first.
  told.length = 0
  // Counting runs from the newest back, so 5, 4 and 3 fill the limit of three, and are then told
  // in the order sent.
  for (const text of '12345') await send(text)
  await tell()
  expect(told.map(({ txt }) => txt)).toEqual(['3', '4', '5'])
})

test('an assembly line stands before the sections a user had, once', async () => {
  const { token } = server.person('小明')
  setStoreValue('token', token)
  const menu = [{ child: [{ key: 'home' }, { key: 'tools', child: [{ key: 'one' }] }] }]
  server.db.prepare('INSERT INTO page (key, content) VALUES (57, ?)').run(JSON.stringify(menu))
  const stored = async () => {
    const answer = await server.call<{ result: { content: object }[] }>('/kestweb/json/list', {
      token,
      type: 'myFluent',
    })
    return answer.data.result[0]!.content
  }
  // The second call for the same id must answer false and leave the stored list with one such
  // line.
  expect(await AddMyFluent(7)).toBe(true)
  expect(await AddMyFluent(7)).toBe(false)
  expect(await stored()).toEqual({ data: ['my-assemblyLine-7', 'home', 'tools'], deleted: ['one'] })
})
