/*
 * Plays whole stories of a document on the phones of one or several people: starting and sharing
 * it, typing side by side, losing the network, closing the page, following an old link. Each walk
 * makes its own document, acts through the page and then checks what the page shows or what the
 * back end has stored. Cells are found by a piece of their key, and checks of the back end poll,
 * since typed text arrives there some time later. A reload or a second page then shows what really
 * stayed.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callAs } from './parts/accounts'
import { key } from './parts/cells'
import {
  articleOf,
  documentId,
  linkTo,
  newDocument,
  sharedDocument,
  storedCells,
  textSaved,
} from './parts/documents'
import { callServer, demoPassword, people, sessionOf, untilKept } from './stand'
import { walk } from './walk'

/** A cell of the table below the flow sheet. */
const tableCell = '1_td1_200000_200000'

/**
 * The part '0_td1_1' finds data-k="jipo_0_td1_1". A second sheet of the same kind or a longer
 * number at the end would match as well, so the first in page order counts.
 */
const cell = (page: Page, part: string) => page.locator(`[data-k*="_${part}"]`).first()

/**
 * The keys go to whatever has the focus after the click, and nothing is cleared first: text is
 * added to what the cell holds.
 */
async function write(page: Page, part: string, text: string) {
  await cell(page, part).click()
  await page.keyboard.type(text)
}

/** Waits until everything typed has reached the server. */
async function saved(page: Page, text: string) {
  // Exactly one cell must hold the text; two fail just as none does. Look for words that no other
  // cell of the document contains.
  await expect
    .poll(async () => (await storedCells(page)).filter((field) => field.text.includes(text)).length)
    .toBe(1)
}

walk('a first document opens with its sheets, and what is typed stays', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111)
  expect(await page.getByLabel('标题').inputValue()).toBe('新的九步梳理')
  expect(await page.locator('[data-k*="_0_th_"]').count()).toBe(9)
  const { info } = await articleOf(page)
  const { groupId } = await sessionOf(page)
  // The mode and the category of the start address come back in audio: modeId 300111 and cateId
  // 122322 give 'project,300111,122322,0'. Ids are compared as strings, whichever way each side
  // keeps them.
  expect([info.audio, String(info.organizeId)]).toEqual([
    'project,300111,122322,0',
    String(groupId),
  ])

  await write(page, '0_td1_1', '早睡')
  await saved(page, '早睡')
  const { uid } = await sessionOf(page)
  const field = (await storedCells(page)).find((one) => one.text.includes('早睡'))!
  // After its first text the cell stands at version 2, and uidLast names who wrote it.
  expect([field.version, String(field.uidLast)]).toEqual([2, uid])

  await page.reload()
  await page.getByText('早睡').waitFor()
  expect(await page.getByLabel('参与的人').locator('li').count()).toBe(1)
})

/**
 * Finds the button only while it is off, so a second call can't switch it off again; it would wait
 * for the button until the time runs out.
 */
const synchronise = (page: Page) =>
  page.getByRole('button', { name: '实时同步', pressed: false }).click()

/** All texts of the document, also of sheets that aren't drawn before one scrolls to them. */
const texts = (page: Page) =>
  page
    .locator('[data-k]')
    .evaluateAll((cells) => cells.map((one) => one.textContent.replace(/\s+/g, ' ').trim()))

walk('two people in one document see what the other writes', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone)
  await synchronise(theirs)
  await write(mine, '0_td1_1', '我先说')
  await theirs.getByText('我先说').waitFor()

  // Who writes also sees what came meanwhile, without keeping in step.
  await write(theirs, '0_td1_2', '我接着说')
  // This has to be stored before the next line. The first phone doesn't keep in step and gets to
  // see the text with its own next write.
  await saved(theirs, '我接着说')
  await write(mine, '0_td1_3', '我也是')
  await mine.getByText('我接着说').waitFor()
  await theirs.reload()
  await expect.poll(() => theirs.getByLabel('参与的人').locator('li').count()).toBe(2)
})

walk('a title is written in place; a visitor keeps one copy of the document', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone)
  await mine.getByLabel('标题').fill('一起想清楚')
  await expect.poll(async () => (await articleOf(mine)).info.title).toBe('一起想清楚')

  // Asks as the visitor for articles of this category, with the id of the document as the keyword.
  // No data counts as no copies.
  const copies = async () => {
    const fields = { categoryId: 102500, keywordsLike: documentId(theirs), page: 1 }
    const path = '/10001/cms/news/list/v2'
    const found = await callAs<{ result: { title: string }[] }>(theirs, path, fields)
    return found?.result.map(({ title }) => title) ?? []
  }
  // The copy bears the title that the document was shared with, not the one written a moment ago.
  await expect.poll(copies).toEqual(['一起想【参与】'])
  await theirs.reload()
  // A second copy would be made by requests after the reload, so the count waits until the network
  // is quiet.
  await theirs.waitForLoadState('networkidle')
  expect(await copies()).toEqual(['一起想【参与】'])
})

walk('the name that a circle gives its play tells no private word', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 900301, '我要')
  const named = async () =>
    (await storedCells(page)).filter(({ text }) => text.includes('我要')).length
  // Both titles that contain the name have to be stored before the page goes to another address.
  await expect.poll(named).toBe(2)
  await page.goto(`${page.url()}&circles=plain`)
  await page.locator('.circle .cell').first().tap()
  await page.keyboard.type('换个活法')
  await key(page, '设为私密').tap()
  await page.keyboard.type('离开他')
  await key(page, '完成').tap()
  await saved(page, '离开他')
  // The title joins 我要 with the open words 换个活法. What was typed after 设为私密 is stored by now, so
  // its absence here means that it was left out and not that it was late.
  await expect.poll(async () => (await articleOf(page)).info.title).toBe('我要换个活法')
  // Opened by a link alone, the sheets keep their titles.
  await page.waitForTimeout(1500)
  // A poll would pass at once, as the count was 2 before. The pause gives a late write the time to
  // show itself.
  expect(await named()).toBe(2)
})

walk('the last text of a table cell stays, and both see it', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone)
  await write(mine, tableCell, '第一个说法')
  // Stored before the other one writes, so that the second text is surely the later one. Below it
  // has to stand in an element of its own, not run together with the first.
  await saved(mine, '第一个说法')
  await write(theirs, tableCell, '第二个说法')
  await saved(theirs, '第二个说法')
  for (const page of [mine, theirs]) {
    await page.reload()
    await page.getByText('第二个说法', { exact: true }).waitFor()
  }
})

walk('typing side by side ends with the same document on both phones', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone)
  await Promise.all([mine, theirs].map(synchronise))
  // Each phone writes 4 rounds into 3 cells, two of its own and the table cell that both share.
  // The End key moves the cursor behind what is there, since a click can land in the middle, and
  // the delay lets the typing of both overlap.
  const type = async (page: Page, name: string, own: string[]) => {
    for (const round of [1, 2, 3, 4]) {
      for (const part of [...own, tableCell]) {
        await cell(page, part).click()
        await page.keyboard.press('End')
        await page.keyboard.type(`${name}${round} `, { delay: 60 })
      }
    }
  }
  await Promise.all([
    type(mine, '甲', ['0_td1_1', '0_td1_3']),
    type(theirs, '乙', ['0_td1_2', '0_td1_4']),
  ])
  // Takes the focus out of the cells that were typed into last.
  await Promise.all([mine, theirs].map((page) => page.getByLabel('标题').click()))
  // Gives the texts of the first phone that the other doesn't show at the same place. An empty
  // list ends the wait, and a failure names the cells that differ.
  const differing = async () => {
    const [one, other] = await Promise.all([mine, theirs].map(texts))
    return one!.filter((text, at) => text !== other![at])
  }
  await expect.poll(differing, { timeout: 15_000 }).toEqual([])
  const shown = (await texts(mine)).join('|')
  // Two equal documents could both have lost words, so 甲1 to 甲4 are looked for as well. The reload
  // then has to bring back the same texts in the same order.
  for (const round of [1, 2, 3, 4]) expect(shown).toContain(`甲${round}`)
  await mine.reload()
  await cell(mine, '0_td1_1').waitFor()
  expect((await texts(mine)).join('|')).toBe(shown)
})

walk('both phones of one person talk with the AI beside one document', async ({ phone }) => {
  const one = await phone(people.first)
  await newDocument(one, 300111)
  const { pathname, search } = new URL(one.url())
  const other = await phone(people.first, pathname + search)
  const panel = (page: Page) => page.getByRole('region', { name: 'AI对话' })
  const questions = ['先装哪一间？', '请谁来帮忙？'] as const
  const phones = [one, other]
  for (const page of phones) await page.getByRole('button', { name: 'AI对话' }).click()
  // One phone after the other: the first question has its answer before the second is asked, so
  // the second answer can bring the first question along.
  for (const [at, page] of phones.entries()) {
    await panel(page).getByLabel('问题').fill(questions[at]!)
    await panel(page).getByRole('button', { name: '发送' }).click()
    await panel(page).getByText('AI生成').first().waitFor()
  }
  // What came from the other phone shows with the next answer that is stored.
  await panel(other).getByText(questions[0]).waitFor()
  await one.reload()
  await one.getByRole('button', { name: 'AI对话' }).click()
  for (const question of questions) {
    // Each question has to show once: joining the talks of two phones may neither drop nor double
    // it.
    await expect.poll(() => panel(one).getByText(question, { exact: true }).count()).toBe(1)
  }
})

walk('nothing typed is lost when the line breaks and the page closes', async ({ phone, stand }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111)
  const url = page.url()
  const { token = '' } = await sessionOf(page)
  // The long text is put into the article through the server, and the page gets it with the
  // reload.
  const postJsonString = JSON.stringify({ aiWriteData: 'AI写的长文' })
  const fields = { token, id: documentId(page), postJsonString }
  await callServer(stand.url, '/10001/cms/news/put', fields)
  await page.reload()
  await write(page, '0_td1_1', '断线前')
  await untilKept(page)
  // This cuts off the whole context, so the page that is opened later starts without a network,
  // too.
  await page.context().setOffline(true)
  await write(page, '0_td1_2', '断线时写的')
  await page.getByText('文字先存在手机里').waitFor()
  await page.getByText('AI写的长文').click()
  await page.getByLabel('创作结果').fill('断线时改的长文')
  // Runs inside the page, where variables of the walk don't exist; so the text is written out
  // again. Closing the page has to wait for this copy.
  const isWritingKept = () =>
    Object.values(localStorage).some((value) => String(value).includes('断线时改的长文'))
  await page.waitForFunction(isWritingKept)
  await page.getByLabel('标题').fill('断线时改的名')
  const context = page.context()
  await page.close()

  const later = await context.newPage()
  // Still offline: the page and the text have to come from what the phone keeps. The network
  // returns after that, and the server gets both texts.
  await later.goto(url)
  await later.getByText('断线时写的').waitFor()
  await context.setOffline(false)
  await saved(later, '断线前')
  await saved(later, '断线时写的')
  await later.reload()
  await later.getByText('断线时写的').waitFor()
  await later.getByText('断线时改的长文').waitFor()
  expect(await later.getByLabel('标题').inputValue()).toBe('断线时改的名')
})

walk(
  'what was typed without a network arrives when the app starts again, wherever',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, 300111)
    // Read now, because the page is closed below and the next one opens at the start, where the
    // address has no id.
    const id = documentId(page)
    const context = page.context()
    await context.setOffline(true)
    await write(page, '0_td1_1', '地铁里写的')
    await write(page, '0_onezong', '站着也能想清楚')
    await page.getByText('文字先存在手机里').waitFor()
    await page.close()
    await context.setOffline(false)
    const later = await context.newPage()
    // Opens the start page and not the document: what was left behind has to be sent without
    // anybody going back to it.
    await later.goto('/')
    const texts = async () => (await storedCells(later, id)).map(({ text }) => text).join()
    await expect.poll(texts, { timeout: 10_000 }).toContain('地铁里写的')
    await textSaved(later, '站着也能想清楚', id) // where searches look
  },
)

walk('the last word arrives when the page closes right after it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111)
  // A second page of the same phone, with the same login, can still ask the server when the first
  // is gone.
  const other = await page.context().newPage()
  await other.goto('/')
  const id = documentId(page)
  await write(page, '0_td1_1', '最后一句')
  // Lets the page run what it does on leaving, which a plain close skips. The call doesn't wait
  // until the page is gone, so the check below polls.
  await page.close({ runBeforeUnload: true })
  const arrived = async () =>
    (await storedCells(other, id)).some((field) => field.text.includes('最后一句'))
  await expect.poll(arrived).toBe(true)
})

walk('the last words are there when one comes back on a slow line', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111)
  // Both are taken before going back, as the address changes then.
  const [id, address] = [documentId(page), page.url()]
  await write(page, '0_td1_1', '刚写的话')
  await page.getByLabel('标题').fill('刚改的名')
  await page.goBack()
  const fields = () => storedCells(page, id)
  await expect
    .poll(async () => (await fields()).some(({ text }) => text.includes('刚写的话')))
    .toBe(true)
  await expect.poll(async () => (await articleOf(page, id)).info.title).toBe('刚改的名')
  // These requests hang from here on, so the words and the title that show afterwards can only
  // come from the copy on the phone.
  await page.route(/extFields|news\/detail/, () => {}) // no answer comes
  await page.waitForTimeout(500) // the phone keeps its copy a moment later
  await page.goto(address)
  await cell(page, '0_td1_1').getByText('刚写的话').waitFor()
  expect(await page.getByLabel('标题').inputValue()).toBe('刚改的名')
})

walk(
  'what was typed into a document that was closed meanwhile can be taken along',
  async ({ phone, stand }) => {
    const { mine, theirs } = await sharedDocument(phone)
    const { token = '' } = await sessionOf(mine)
    // The server takes isDraft, the opposite, as text: publish(false) sends 'true' and closes the
    // document to others.
    const publish = (isOpen: boolean) => {
      const fields = { token, id: documentId(mine), isDraft: String(!isOpen) }
      return callServer(stand.url, '/10001/cms/news/put', fields)
    }
    await publish(false)
    // The second phone still shows the document, so one can type into it, but the server no longer
    // takes the text.
    await write(theirs, '0_td1_1', '我还没说完')
    await theirs.getByText('有文字没有存上').waitFor()
    await theirs.reload()
    await theirs.getByRole('button', { name: '确定' }).click()
    await theirs.getByRole('button', { name: '复制这些文字' }).click()
    await theirs.getByText('已复制').waitFor()
    // The clipboard has to hold the bare words, without markup or anything from other cells.
    expect(await theirs.evaluate(() => navigator.clipboard.readText())).toBe('我还没说完')

    await publish(true)
    // Trying again works once the document is open, and the words must have outlived the reload
    // and the copying.
    await theirs.getByRole('button', { name: '重试' }).click()
    await saved(theirs, '我还没说完')
  },
)

walk('sheets are added and moved', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111)
  await page.getByRole('button', { name: '增加表格' }).first().click()
  await page.getByText('是否增加表格').waitFor()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByText('已添加').waitFor()
  // One sheet has nine of these heads, as the first walk counts, so two have 18.
  expect(await page.locator('[data-k*="_0_th_"]').count()).toBe(18)

  // The text goes to the title of the upper sheet, the first match. Moving the second sheet up
  // pushes that title to index 1, where it is looked for before and after the reload.
  await write(page, '0_biaoti', '原来的')
  await saved(page, '原来的')
  const titles = page.locator('[data-k*="_0_biaoti"]')
  await page.getByRole('button', { name: '表格操作' }).nth(1).click()
  await page.getByText('上移', { exact: true }).click()
  await page.getByText('上移成功').waitFor()
  expect(await titles.nth(1).innerText()).toContain('原来的')
  await page.reload()
  await titles.nth(1).waitFor()
  expect(await titles.nth(1).innerText()).toContain('原来的')
})

walk(
  'a link from long ago says that it lapsed, and a guest comes back after the login',
  async ({ phone, stand }) => {
    const owner = await phone(people.first)
    await newDocument(owner, 300111, '给你看')
    const link = await linkTo(owner)

    // The key of an organisation stood in links once: it opens nothing that nobody has opened yet.
    const { groupKey } = await sessionOf(owner)
    // Somebody who has never opened the document comes with the same link, but with the key of the
    // owner's organisation in place of its own.
    const late = await phone(people.admin, link.replace(/groupKey=\w+/, `groupKey=${groupKey}`))
    await late.getByText('链接已过期，请联系创建者重新分享').waitFor()
    expect(await late.locator('[data-k]').count()).toBe(0)

    // No person is given, so this phone starts without a login.
    const guest = await phone(undefined, link)
    await guest.getByText('有人和你分享了一份文档').waitFor()
    await guest.getByRole('button', { name: '去登录' }).click()
    await guest.getByPlaceholder('输入手机号码').fill(people.second)
    await guest.getByPlaceholder('输入密码').fill(demoPassword)
    await guest.getByRole('button', { name: '登录', exact: true }).click()
    await guest.waitForURL('**/pages/think/project*')
    // The login has to lead back to the very address that was shared, with its whole query;
    // otherwise the document wouldn't open for the guest.
    expect(stand.url + link).toBe(guest.url())
    await guest.locator('[data-k]').first().waitFor()
  },
)
