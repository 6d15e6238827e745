/*
 * Checks that pictures and videos live in the cells of a document like text does. The first walk
 * uploads a picture through the page, compares the score before and after, and then copies the
 * picture into other cells. The second plants a video through the server and types beside it. Both
 * compare what the page shows with what the back end has stored, so they wait for the save before
 * they look.
 */
import { expect } from 'vitest'
import { purseOf } from './parts/accounts'
import { choose, copyBoth, key, saved, write } from './parts/cells'
import { documentId, newDocument, storedCells } from './parts/documents'
import { callServer, people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * A piece of a cell's key, not the whole: it is searched for inside data-k and k, which have more
 * before it.
 */
const TABLE_CELL = '1_td1_200000_200000'

walk('a picture goes into the open cell, costs a point and stays', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '旅行')
  const before = (await purseOf(page)).score
  const cell = page.locator(`[data-k*="_${TABLE_CELL}"]`).first()
  await write(page, cell, '海边')
  // The first press just tells the price. Once that is confirmed, the same key opens the file
  // chooser.
  await key(page, '图片').click()
  await page.getByText('上传一张图片，扣1积分').waitFor()
  await page.getByRole('button', { name: '我知道了' }).click()

  // The wait has to begin before the click, or the event could pass unheard; it is awaited after
  // the click.
  const chooser = page.waitForEvent('filechooser')
  await key(page, '图片').click()
  await (await chooser).setFiles('public/static/juzhen/3.jpg')
  await cell.locator('img').waitFor()
  // Stored text is HTML, so the tag itself can be looked for. The score and the reload come after
  // it, when the picture has surely arrived.
  await saved(page, '<img')
  expect((await purseOf(page)).score).toBe(before - 1)
  await page.reload()
  await expect.poll(() => cell.locator('img').getAttribute('width')).toBe('121')
  expect(await cell.textContent()).toContain('海边')

  // Marked and copied, it goes into another cell by the menu, too.
  await cell.tap()
  // With the focus in the editor, select all marks the content of this cell and not the page.
  await page.locator('.cell.open .ql-editor').focus()
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.press('ControlOrMeta+c')
  await page.getByRole('button', { name: '完成' }).tap()
  const next = page.locator('.flows .cell').nth(1)
  await choose(page, next, '粘贴')
  // The copy has to point to the same file, so the addresses are compared.
  const address = await cell.locator('img').getAttribute('src')
  await expect.poll(() => next.locator('img').getAttribute('src')).toBe(address)
  // So does a picture alone.
  await copyBoth(page, `<img src="${address}">`, '')
  const last = page.locator('.flows .cell').nth(2)
  await choose(page, last, '粘贴')
  await expect.poll(() => last.locator('img').getAttribute('src')).toBe(address)
})

walk('a video stays in its cell when somebody writes beside it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '旅行')
  const { token = '' } = await sessionOf(page)
  const { origin } = new URL(page.url())
  const document = { token, organizeId: 0, newsId: documentId(page) }
  const cells = await callServer<{ extFields: { k: string; version: number; content: string }[] }>(
    origin,
    '/10001/newsExtField/extFields',
    document,
  )
  // The version read here goes back with the write, and of the content just data is replaced; its
  // other fields stay.
  const { k, version, content } = cells.data.extFields.find((one) => one.k.includes(TABLE_CELL))!
  const data = '<p><video controls src="/files/a.mp4"></video></p>'
  await callServer(origin, '/10001/newsExtField/setField', {
    ...document,
    k,
    version,
    content: JSON.stringify({ ...(JSON.parse(content) as object), data }),
  })
  // The write went past the page, which has to load the cell anew.
  await page.reload()
  const cell = page.locator(`[data-k*="_${TABLE_CELL}"]`).first()
  await cell.locator('video').waitFor()
  // The video itself answers taps by playing.
  await cell.click({ position: { x: 3, y: 3 } })
  await page.locator('.cell.open').waitFor()
  await page.keyboard.type('浪')
  await saved(page, '浪')
  // Typing stores the text of the cell again, so the same record, found by its key, has to hold
  // the tag beside the new word.
  expect((await storedCells(page)).find((one) => one.k === k)!.text).toContain('<video')
})
