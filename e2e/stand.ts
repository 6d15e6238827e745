import { spawn } from 'node:child_process'
import { cpSync, existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { chromium, type Browser, type BrowserContext, type Page } from 'playwright-core'

export const demoPassword = 'walk-through-1'
/** Seeded people: a person with points and money, a second person, an administrator. */
export const people = { first: '13800138001', second: '13800138002', admin: '13800138000' }

const root = resolve(import.meta.dirname, '..')

export interface Stand {
  url: string
  dataDir: string
  /** Ends the server as a power cut would; `start` brings it back on the same data. */
  kill(): Promise<void>
  start(): Promise<void>
  stop(): Promise<void>
}

/** A server of its own on fresh data, as a newcomer would start it. */
export async function openStand(env: Record<string, string> = {}): Promise<Stand> {
  // `prepare` has left both for the walks.
  const { WALK_SERVER: built, WALK_DATA: filled } = process.env
  const program = built ? [built] : ['--import', 'tsx', 'server/main.ts']
  // Any free port at first; a server that comes back keeps its address.
  let port = '0'
  const dataDir = mkdtempSync(join(tmpdir(), 'moravel-'))
  if (filled) cpSync(filled, dataDir, { recursive: true })
  let child: ReturnType<typeof spawn> | undefined

  const start = () =>
    new Promise<void>((done, fail) => {
      child = spawn(process.execPath, program, {
        cwd: root,
        env: {
          ...process.env,
          PORT: port,
          DATA_DIR: dataDir,
          DEMO_PASSWORD: demoPassword,
          ...env,
        },
      })
      let output = ''
      const read = (text: Buffer) => {
        output += text
        const printed = /http:\/\/localhost:(\d+)\s/.exec(output)
        if (!printed) return
        port = printed[1]!
        done()
      }
      child.stdout!.on('data', read)
      child.stderr!.on('data', read)
      child.on('exit', () => fail(new Error(`The server did not start:\n${output}`)))
    })
  const kill = () =>
    new Promise<void>((done) => {
      if (!child || child.exitCode !== null || child.signalCode) return done()
      child.once('exit', () => done())
      child.kill('SIGKILL')
    })

  await start()
  return {
    url: `http://localhost:${port}`,
    dataDir,
    start,
    kill,
    async stop() {
      await kill()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

export function openBrowser(): Promise<Browser> {
  const executablePath = [
    process.env.BROWSER_PATH,
    '/usr/bin/chromium-headless-shell',
    '/usr/bin/chromium',
    '/usr/bin/chromium-browser',
    '/usr/bin/google-chrome',
  ].find((path) => path && existsSync(path))
  return chromium.launch({ executablePath, args: ['--disable-background-networking'] })
}

/** One operation of the back end, called as the app would. */
export async function callServer<T = unknown>(
  url: string,
  path: string,
  fields: Record<string, string | number>,
): Promise<{ code: number; msg: string; data: T }> {
  const body = new URLSearchParams(Object.entries(fields).map(([k, v]) => [k, String(v)]))
  const answer = await fetch(url + path, { method: 'POST', body })
  return (await answer.json()) as { code: number; msg: string; data: T }
}

/** A login of a seeded person, as on one more device. */
export async function logIn(url: string, mobile: string) {
  const form = { mobile, pwd: demoPassword, expireSeconds: 86400 }
  const answer = await callServer<{ token: string; uid: number }>(
    url,
    '/kestweb/user/m/login',
    form,
  )
  if (answer.code !== 0) throw new Error(`${mobile} can't sign in: ${answer.msg}`)
  return answer.data
}

/** A phone held upright with an empty store; with a mobile number, that person is signed in. */
export async function openPhone(
  browser: Browser,
  url: string,
  mobile?: string,
): Promise<BrowserContext> {
  const context = await browser.newContext({
    baseURL: url,
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    permissions: ['clipboard-read', 'clipboard-write'],
  })
  if (mobile) {
    const { token, uid } = await logIn(url, mobile)
    // Written once, so that signing out inside the walk lasts.
    await context.addInitScript(
      ([key, value]) => {
        if (!localStorage.getItem('walk')) localStorage.setItem(key!, value!)
        localStorage.setItem('walk', '1')
      },
      ['lifeData', JSON.stringify({ token, uid: String(uid) })],
    )
  }
  return context
}

/** What the phone remembers of the person: token, uid, organisation. */
export const sessionOf = (page: Page) =>
  page.evaluate(
    () => JSON.parse(localStorage.getItem('lifeData') ?? '{}') as Record<string, string>,
  )

/** Waits until the phone can open this page without a network: some seconds after the first visit. */
export async function untilKept(page: Page) {
  const isKept = async () => {
    if (!navigator.serviceWorker.controller) return false
    const parts = performance.getEntriesByType('resource').map(({ name }) => name)
    const shell = parts.filter((name) => name.includes('/assets/'))
    const kept = await Promise.all(['/', ...shell].map((url) => caches.match(url)))
    return kept.every(Boolean)
  }
  const end = Date.now() + 120_000 // a bad line takes its time
  while (!(await page.evaluate(isKept))) {
    if (Date.now() > end) throw new Error('the phone never kept the app')
    await new Promise((done) => setTimeout(done, 100))
  }
}

/** Runs a script in a page, which takes them from its own server only. */
export async function runScript(page: Page, body: string) {
  const url = '/script-of-a-walk.js'
  await page.route(`**${url}`, (route) => route.fulfill({ body, contentType: 'text/javascript' }))
  await page.addScriptTag({ url })
}

/** Lets the server do its work while `act` runs, but its answers to this path never come. */
export async function loseAnswers(page: Page, path: string, act: () => Promise<void>) {
  await page.route(path, async (route) => {
    await route.fetch()
    await route.abort().catch(() => {}) // `act` may be over by then
  })
  await act()
  await page.unroute(path)
}
