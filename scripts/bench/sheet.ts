import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import vue from '@vitejs/plugin-vue'
import type { Browser, Page } from 'playwright-core'
import { build, preview } from 'vite'
import { openBrowser, openPhone } from '../../e2e/stand'
import { median, type Figure } from './report'

declare function addRow(): Promise<number>
declare function changeCell(): Promise<number>

const root = resolve(import.meta.dirname, 'sheet')
const alias = { '@': resolve(import.meta.dirname, '../../src') }

interface Traced {
  ph: string
  args: { data?: { type?: string; duration?: number } }
}

/** Types twenty letters as a quick hand does; tells how long each took until it was on the screen. */
async function type(browser: Browser, page: Page): Promise<number[]> {
  await page.bringToFront()
  await page.waitForTimeout(300) // until the whole page is drawn again
  await browser.startTracing(page, { categories: ['-*', 'devtools.timeline'] })
  for (const [at, letter] of [...'abcdefghijklmnopqrst'].entries()) {
    await page.keyboard.press(letter)
    await page.waitForTimeout(50 + ((at * 7) % 17)) // at any time between two frames
  }
  const trace = await browser.stopTracing()
  const { traceEvents } = JSON.parse(trace.toString()) as { traceEvents: Traced[] }
  const times = traceEvents.flatMap(({ ph, args: { data } }) =>
    ph === 'b' && data?.type === 'keypress' && data.duration ? [data.duration] : [],
  )
  return times.slice(1) // the first letter still pays for the page that came to the front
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
    const open = async (query: string, rows = 400) => {
      const context = await openPhone(browser, url)
      const page = await context.newPage()
      await page.goto(`/?rows=${rows}&show=${query}`)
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

    const alone: number[] = []
    const inSheet: number[] = []
    // Two pages that show the same differ a little in speed: several of them make the figures steady.
    for (let sitting = 0; sitting < 6; sitting++) {
      const { page: empty } = await open('editor', 1)
      const { page } = await open('dan')
      await page.getByText('散步', { exact: false }).first().tap()
      const turn = [
        [empty, alone],
        [page, inSheet],
      ] as const
      for (let round = 0; round < 6; round++) {
        // By turns, so that whatever else the machine does slows both.
        for (const [where, times] of round % 2 ? turn : turn.toReversed()) {
          const typed = await type(browser, where)
          if (round > 1) times.push(...typed) // the first rounds warm up
        }
      }
      for (const [where] of turn) await where.context().close()
    }

    const { page } = await open('dan')
    const rows: number[] = []
    for (let round = 0; round < 9; round++) rows.push(await page.evaluate(() => addRow()))
    const redrawn = await page.evaluate(() => changeCell())

    return [
      { what: 'a plain table of 3,600 cells', value: table, unit: 'ms' },
      { what: 'the same as a sheet', value: sheet, unit: 'ms', limit: Math.min(500, table * 1.5) },
      { what: 'in two layers', value: layered, unit: 'ms', limit: Math.min(500, table * 1.5) },
      { what: 'a key in an editor alone', value: median(alone), unit: 'ms' },
      { what: 'in the sheet', value: median(inSheet), unit: 'ms', limit: median(alone) * 1.15 },
      { what: 'an editor alone, slowest of 20 keys', value: median(alone, 0.95), unit: 'ms' },
      {
        what: 'in the sheet, slowest of 20 keys',
        value: median(inSheet, 0.95),
        unit: 'ms',
        limit: median(alone, 0.95) * 1.15,
      },
      { what: "cells drawn anew by somebody else's change", value: redrawn, unit: '', limit: 1 },
      { what: 'a new row shows', value: median(rows), unit: 'ms', limit: 50 },
    ]
  } finally {
    await browser.close()
    await server.close()
    rmSync(outDir, { recursive: true, force: true })
  }
}
