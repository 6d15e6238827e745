import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import vue from '@vitejs/plugin-vue'
import type { Browser, Page } from 'playwright-core'
import { build, preview } from 'vite'
import { documentId, newDocument, sessionOf } from '../../e2e/parts/documents'
import { callServer, openBrowser, openPhone, openStand, people } from '../../e2e/stand'
import { writeSheet } from '../../src/sheets/core/fieldLayout'
import { median, type Figure } from './report'
import { filledSheet } from './sheet/filledSheet'

declare const keys: number[]
declare function addRow(): Promise<number>

const root = resolve(import.meta.dirname, 'sheet')
const alias = { '@': resolve(import.meta.dirname, '../../src') }

/** Types into both pages by turns, so that whatever else the machine does slows both. */
async function type(pages: Page[]): Promise<number[][]> {
  for (const page of pages) {
    await page.keyboard.type('warm up', { delay: 30 })
    await page.evaluate(() => void (keys.length = 0))
  }
  for (let round = 0; round < 10; round++) {
    for (const page of pages) {
      await page.bringToFront()
      for (const [at, letter] of [...'abcdefghijklmnopqrst'].entries()) {
        await page.keyboard.press(letter)
        await page.waitForTimeout(12 + (at % 7))
      }
    }
  }
  return Promise.all(pages.map((page) => page.evaluate(() => keys)))
}

/** How long a document with such a sheet takes from its address to its cells, the app's start included. */
async function openDocument(browser: Browser): Promise<number> {
  const stand = await openStand()
  try {
    const page = await (await openPhone(browser, stand.url, people.first)).newPage()
    await newDocument(page, 300102)
    const { token = '' } = await sessionOf(page)
    const newsId = documentId(page)
    const fields = writeSheet(filledSheet('dan', 400), { tabid: 300000, group: 0 })
    const list = fields.map(({ k, content }) => ({ k, content: JSON.stringify(content) }))
    const form = { token, organizeId: 0, newsId, content: JSON.stringify(list) }
    await callServer(stand.url, '/10001/newsExtField/initFields', form)
    const address = page.url()
    const times: number[] = []
    for (let round = 0; round < 7; round++) {
      await page.goto('/')
      await page.goto(address, { waitUntil: 'commit' })
      const areDrawn = () => document.querySelectorAll('.fc-pro [data-k]').length > 3600
      await page.waitForFunction(areDrawn, undefined, { polling: 'raf' })
      times.push(await page.evaluate(() => performance.now()))
    }
    return median(times)
  } finally {
    await stand.stop()
  }
}

/** A sheet of 400 rows and nine columns, each figure beside the plain browser's. */
export async function measure(): Promise<Figure[]> {
  const outDir = mkdtempSync(join(tmpdir(), 'sheet-'))
  const plugins = [vue()]
  const shared = {
    root,
    configFile: false,
    logLevel: 'error',
    plugins,
    resolve: { alias },
  } as const
  await build({ ...shared, build: { outDir, target: 'es2022' } })
  const server = await preview({ ...shared, build: { outDir } })
  const url = server.resolvedUrls!.local[0]!
  const browser = await openBrowser()
  try {
    const open = async (query: string) => {
      const context = await openPhone(browser, url)
      const page = await context.newPage()
      await page.goto(`/?rows=400&show=${query}`)
      const drawn = await page.waitForFunction(() => document.body.dataset.drawn)
      return { page, time: Number(await drawn.jsonValue()) }
    }
    const opening = async (query: string) => {
      const times: number[] = []
      for (let round = 0; round < 7; round++) {
        const { page, time } = await open(query)
        times.push(time)
        await page.context().close()
      }
      return median(times)
    }
    const table = await opening('table')
    const sheet = await opening('dan')
    const layered = await opening('shuang')

    const wholeDocument = await openDocument(browser)

    const { page: empty } = await open('editor')
    const { page } = await open('dan')
    const rows: number[] = []
    for (let round = 0; round < 9; round++) rows.push(await page.evaluate(() => addRow()))
    await page.getByText('散步', { exact: false }).first().tap()
    const [alone, inSheet] = (await type([empty, page])) as [number[], number[]]

    return [
      { what: 'a plain table of 3,600 cells', value: table, unit: 'ms' },
      { what: 'the same as a sheet', value: sheet, unit: 'ms', limit: Math.min(500, table * 1.5) },
      { what: 'in two layers', value: layered, unit: 'ms', limit: Math.min(500, table * 1.5) },
      {
        what: 'a document with it, from its address',
        value: wholeDocument,
        unit: 'ms',
        limit: 500,
      },
      { what: 'a key in an editor alone', value: median(alone), unit: 'ms' },
      { what: 'in the sheet', value: median(inSheet), unit: 'ms', limit: median(alone) * 1.15 },
      { what: 'an editor alone, slowest of 20 keys', value: median(alone, 0.95), unit: 'ms' },
      {
        what: 'in the sheet, slowest of 20 keys',
        value: median(inSheet, 0.95),
        unit: 'ms',
        limit: median(alone, 0.95) * 1.15,
      },
      { what: 'a new row shows', value: median(rows), unit: 'ms', limit: 50 },
    ]
  } finally {
    await browser.close()
    await server.close()
    rmSync(outDir, { recursive: true, force: true })
  }
}
