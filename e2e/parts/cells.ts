// What thumbs do with the cells of a sheet.
import { expect } from 'vitest'
import type { Locator, Page } from 'playwright-core'
import { storedCells } from './documents'

export async function write(page: Page, cell: Locator, text: string) {
  await cell.tap()
  await page.locator('.cell.open').waitFor()
  await page.keyboard.type(text)
}

/** A long press, and then entries of the menu it opens. */
export async function choose(page: Page, place: Locator, ...entries: string[]) {
  await place.click({ button: 'right' })
  for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click()
}

/** The same where the menu comes up from the bottom. */
export async function press(page: Page, place: Locator, ...entries: string[]) {
  await place.click({ button: 'right' })
  for (const name of entries) await page.getByRole('button', { name, exact: true }).last().click()
}

/** A key of the toolbar above the keyboard. */
export const key = (page: Page, name: string) =>
  page.getByRole('toolbar').getByRole('button', { name, exact: true })

/** Whether nothing covers the last line of the open cell. */
export const endSeen = (page: Page) =>
  page
    .locator('.cell.open [contenteditable] > :last-child')
    .last()
    .evaluate((line) => {
      const { left, bottom } = line.getBoundingClientRect()
      return !!document.elementFromPoint(left + 1, bottom - 2)?.closest('.open')
    })

/** Waits until a text has reached the server. */
export const saved = (page: Page, text: string) =>
  expect
    .poll(async () => (await storedCells(page)).some((cell) => cell.text.includes(text)), {
      timeout: 10_000,
    })
    .toBe(true)

/** Puts a piece of a table into the clipboard, as spreadsheet programs do: also as lines of text. */
export const copyTable = (page: Page, rows: string[][]) => {
  const lines = rows.map((row) => `<tr>${row.map((text) => `<td>${text}</td>`).join('')}</tr>`)
  return copyBoth(
    page,
    `<table>${lines.join('')}</table>`,
    rows.map((row) => row.join('\t')).join('\n'),
  )
}

/** Puts a text into the clipboard with its look, and as those get it who take none. */
export const copyBoth = (page: Page, html: string, text: string) =>
  page.evaluate(
    async (content) => {
      const blobs = Object.entries(content).map(([type, part]) => [
        type,
        new Blob([part], { type }),
      ])
      await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))])
    },
    { 'text/html': html, 'text/plain': text },
  )

/** A keyboard as phones have it: words stay open until one is chosen. */
export async function phoneKeyboard(page: Page) {
  const session = await page.context().newCDPSession(page)
  return {
    compose: (text: string) =>
      session.send('Input.imeSetComposition', {
        text,
        selectionStart: text.length,
        selectionEnd: text.length,
      }),
    /** The key that chooses; a page hears it, too. */
    choose: () =>
      session.send('Input.dispatchKeyEvent', {
        type: 'rawKeyDown',
        key: 'Enter',
        windowsVirtualKeyCode: 229,
      }),
    accept: (text: string) => session.send('Input.insertText', { text }),
  }
}
