/*
 * Browser tests of a phone that loses its login or its server, and of what it keeps meanwhile. The
 * first ends the session by a call past the page, signs in again, then signs out and looks through
 * the phone's storage for the document's name. The second puts a mute listener on the server's
 * port, reloads the app, and lets the real server return.
 */
import { createServer, type Socket } from 'node:net'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { signIn } from './parts/accounts'
import { newDocument } from './parts/documents'
import { callServer, people, sessionOf, untilKept } from './stand'
import { walk } from './walk'

/** Whether the phone keeps this text anywhere. */
const keeps = (page: Page, text: string) =>
  page.evaluate(async (wanted) => {
    // Runs in the browser, where nothing of this module can be reached; the text comes in as an
    // argument.
    const database = await new Promise<IDBDatabase>((done, fail) => {
      const request = indexedDB.open('moravel')
      request.addEventListener('success', () => done(request.result))
      request.addEventListener('error', () => fail(request.error as Error))
    })
    const values = await new Promise((done) => {
      const request = database.transaction('big').objectStore('big').getAll()
      request.addEventListener('success', () => done(request.result))
    })
    // A connection left open would hold up the app if it wanted to delete or upgrade the database.
    database.close()
    // The search goes over JSON, so a text with quotes or backslashes would be missed: they are
    // escaped there.
    return JSON.stringify([values, { ...localStorage }]).includes(wanted)
  }, text)

walk(
  'a login that ended elsewhere leads back; signing out leaves no document on the phone',
  async ({ phone, stand }) => {
    const page = await phone(people.first)
    await newDocument(page, 300111, '换手机')
    await page.goto('/pages/myHome/index')
    await page.getByText('换手机').first().waitFor()
    expect(await keeps(page, '换手机')).toBe(true)

    const { token = '' } = await sessionOf(page)
    await callServer(stand.url, '/kestweb/user/loginout', { token })
    await page.reload()
    await page.getByRole('dialog').getByText('去登录').click()
    await signIn(page, people.first)
    await page.waitForURL('**/pages/myHome/index')
    await page.getByText('换手机').first().waitFor()
    expect(await keeps(page, '换手机')).toBe(true)

    await page.goto('/pages/my/index')
    await page.getByText('退出登录').click()
    await page.getByText('确定', { exact: true }).click()
    await page.getByText('立即登录').waitFor()
    await expect.poll(() => keeps(page, '换手机')).toBe(false)
  },
)

walk('the app opens on a line that connects and never answers', async ({ phone, stand }) => {
  const page = await phone(people.first)
  await page.getByRole('link', { name: '首页' }).waitFor()
  // Whatever the app needs to open without a server has to be on the phone before the server goes.
  await untilKept(page)
  await stand.kill()
  const open = new Set<Socket>()
  // Without a listener, an error on a socket would end the test process. The sockets are collected
  // to be cut off later.
  const silent = createServer((socket) => void open.add(socket.on('error', () => {})))
  await new Promise<void>((done) => silent.listen(Number(new URL(stand.url).port), done))
  // Waiting for the load event could take forever here, as requests get no answer.
  await page.reload({ waitUntil: 'commit' })
  await page.getByRole('link', { name: '首页' }).waitFor()

  // Once the back end is there again, the person is known by name.
  for (const socket of open) socket.destroy()
  await new Promise((done) => silent.close(done))
  await stand.start()
  await page.getByRole('link', { name: '我的', exact: true }).click()
  await page.getByText('修改资料').waitFor()
  await expect
    .poll(() => page.locator('.me strong').textContent(), { timeout: 30_000 })
    .not.toBe('')
})
