/*
 * Writes into documents made of sheets and checks that the words survive reloads, lost
 * connections, a second phone, backups and sharing. The usual path is to create a document,
 * `write` into a cell by its position, await `textSaved`, and then reload or open the same address
 * elsewhere. `storedText` and `textSaved` take the document from the page's address unless an id
 * is handed to them, so walks that have left the document pass the id they noted earlier. Two
 * walks also open the stand's database to check rows that no page shows them.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { documentId, handedOut, newDocument, storedText, textSaved } from './parts/documents'
import { showPart } from './parts/buildPart'
import { callServer, people, sessionOf } from './stand'
import { walk } from './walk'

const DIARY = 127699

/**
 * Positions run through the whole page in document order, across sheets, so adding or removing a
 * sheet shifts the numbers behind it.
 */
const flows = (page: Page) => page.locator('.ls-sht .flows .cell')

/**
 * Waits for the open cell because the keyboard types into whatever has the focus; characters sent
 * earlier would be lost. The cell is left open, so walks that need it closed press 完成 themselves.
 */
async function write(page: Page, at: number, text: string) {
  await flows(page).nth(at).tap()
  await page.locator('.cell.open').waitFor()
  await page.keyboard.type(text)
}

walk('a document kept whole is filled, and a second phone writes on in it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, DIARY, '今天')
  await write(page, 0, '没睡好')
  await textSaved(page, '没睡好')
  await page.reload()
  await page.getByText('没睡好').waitFor()

  // Path and query without the origin are what `phone` takes to open the same document.
  const { pathname, search } = new URL(page.url())
  const other = await phone(people.first, pathname + search)
  await other.getByText('没睡好').waitFor()
  await write(other, 1, '想请假')
  await textSaved(other, '想请假')
  // This page was loaded before the other phone wrote, so it now writes on top of an older state.
  // The other's words must be fetched and joined with its own instead of being overwritten.
  await write(page, 2, '其实很累')
  await page.getByText('数据已同步').waitFor()
  await page.getByText('想请假').waitFor()
  // Without this wait the check below could read the text as the other phone left it, before this
  // page has saved anything.
  await textSaved(page, '其实很累')
  expect(await storedText(page)).toContain('想请假')
})

walk('a document that is named later names its sheets, too', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, DIARY)
  await page.getByLabel('标题').fill('雨天')
  await page.getByLabel('标题').press('Enter')
  // The attribute ends in `_biaoti`, so this finds the title inside a sheet and not the field that
  // was just filled.
  await page.locator('[data-k$="_biaoti"]', { hasText: '雨天' }).first().waitFor()
})

walk(
  'words from the underground are on the other phone before they are looked for',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, DIARY, '路上')
    const { pathname, search } = new URL(page.url())
    const id = documentId(page)
    // The context outlives its pages: going offline holds for each page in it, and a page opened
    // later shares the storage of the one that was closed.
    const context = page.context()
    await context.setOffline(true)
    await write(page, 0, '地铁里写的')
    // Closing the page sooner could lose the words, as the connection is off and the phone's own
    // storage is the only place they can go.
    await page.getByText('文字先存在手机里').waitFor()
    await page.close()
    await context.setOffline(false)
    const later = await context.newPage()
    await later.goto('/')
    // This page is at the start and not at the document, so the id has to be given. It also shows
    // that the words are sent without the document being opened.
    await textSaved(later, '地铁里写的', id)

    const other = await phone(people.first, pathname + search)
    await other.getByText('地铁里写的').waitFor()
    await write(other, 1, '家里写的')
    await textSaved(other, '家里写的')
    // Splitting at a text that occurs once gives two parts. None would mean the words are gone
    // (one part), and three would mean they were saved twice.
    expect((await storedText(other)).split('地铁里写的')).toHaveLength(2)

    // The app stays open on another page when the line comes back.
    await later.goto(pathname + search)
    await later.getByText('家里写的').waitFor()
    await context.setOffline(true)
    await write(later, 2, '又上了地铁')
    // Leaves the document while still offline, so that the saving has to happen from whatever page
    // is shown when the connection returns.
    await later.getByRole('button', { name: '返回', exact: true }).tap()
    await context.setOffline(false)
    await textSaved(later, '又上了地铁', id)
  },
)

walk('what is typed into an empty cell beside a long text is seen', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, DIARY, '长长的一天')
  // Seven characters sixty times and one more make 421, enough for a cell taller than the screen.
  // The ending ，完 occurs once, at the very end, so finding it means that the text is there to its
  // last character.
  await write(page, 0, '说了很久的话，'.repeat(60) + '完')
  await textSaved(page, '，完')
  await page.reload()
  await page.getByText('，完').waitFor()
  // The wheel acts on what lies under the pointer, so the pointer has to be over the sheet first.
  await page.mouse.move(150, 400)
  await page.mouse.wheel(0, 450)
  const band = page.locator('.ls-sht .band')
  // The long cell must begin well above the screen, so that the tap at a height of 300 meets the
  // empty neighbour somewhere in its middle.
  await expect.poll(async () => (await flows(page).first().boundingBox())!.y).toBeLessThan(-100)
  // Tapped by coordinates, because tapping a locator could scroll the cell into view and undo the
  // position this walk is about.
  await page.touchscreen.tap(340, 300)
  await expect.poll(() => flows(page).nth(1).getAttribute('class')).toContain('open')
  await page.keyboard.type('短')
  const line = page.locator('.cell.open').getByText('短', { exact: true })
  // Both boxes are measured anew at each poll, as either may still be moving. With heads at 50 and
  // 80 high, the line has to start at 130 or lower; above that the heads would cover it.
  const isBelowHeads = async () => {
    const heads = (await band.boundingBox())!
    return (await line.boundingBox())!.y >= heads.y + heads.height
  }
  await expect.poll(isBelowHeads).toBe(true)
})

walk('who goes back before the document is there loses nothing of it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, DIARY, '慢慢来')
  await write(page, 0, '写好的话')
  await textSaved(page, '写好的话')
  const id = documentId(page)
  const address = page.url()
  await page.goto('/pages/myHome/index')
  // Holds back the document's data for a second and a half, long enough to leave the page while it
  // is still empty.
  await page.route('**/cms/news/detail/v2*', async (route) => {
    await new Promise((done) => setTimeout(done, 1500))
    await route.continue()
  })
  await page.goto(address)
  await page.getByRole('button', { name: '返回' }).first().click()
  await page.getByRole('button', { name: '返回' }).first().waitFor({ state: 'hidden' })
  // Waits for the handlers that are still running, so the late answer has been passed on before
  // the stored text is checked.
  await page.unrouteAll({ behavior: 'wait' })
  expect(await storedText(page, id)).toContain('写好的话')

  await page.goto('/pages/myHome/index')
  await page.getByText('慢慢来').first().click()
  await page.getByText('写好的话').waitFor()
  // `exact` matters, as the name of the button that leaves the full screen contains this one.
  const full = page.getByRole('button', { name: '全屏', exact: true })
  await full.click()
  await page.getByRole('button', { name: '退出全屏' }).click()
  await full.waitFor()
})

/**
 * Returns the address for walks that add to it. The default title isn't arbitrary to change: the
 * query in the walk about private words and the record kept beside the backups both name it.
 */
const openDocument = async (page: Page, mode: number, title = '试一试') => {
  await newDocument(page, mode, title)
  return new URL(page.url())
}
const choose = async (page: Page, button: string, entry: string) => {
  await page.getByRole('button', { name: button, exact: true }).click()
  await page.getByText(entry, { exact: true }).click()
}

walk('what was deleted comes back from a backup', async ({ phone }) => {
  const page = await phone(people.first)
  await openDocument(page, DIARY)
  await write(page, 0, '留着的话')
  await textSaved(page, '留着的话')
  const { token = '' } = await sessionOf(page)
  // A record of another type kept under the same document. It is written before the backups and
  // read at the end, to see that backing up and restoring leave it alone.
  const favourite = { token, type: 'myFavorite', refId: documentId(page) }
  const { origin } = new URL(page.url())
  await callServer(origin, '/kestweb/json/set', { ...favourite, content: '{"title":"试一试"}' })
  for (let count = 0; count < 4; count++) {
    await choose(page, '下载 / 备份 / 恢复', '备份')
    await page.getByText('已备份').waitFor()
    // The message has to be gone before the next round, or its wait would be met by the message of
    // the round before.
    await page.getByText('已备份').waitFor({ state: 'hidden' })
  }
  await page.getByRole('button', { name: '表格操作' }).click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // After the deletion the document has no flow left, so the words found later can only come from
  // the backup.
  await expect.poll(() => flows(page).count()).toBe(0)
  await choose(page, '下载 / 备份 / 恢复', '恢复')
  await page.getByText('手动备份——').first().click()
  await page.getByText('留着的话').waitFor()
  await textSaved(page, '留着的话')
  // So does what stood there until then.
  await write(page, 1, '后来的话')
  // The first round replaces 后来的话 with the manual backup. The second then finds 后来的话 in an
  // automatic one, which shows that restoring keeps a copy of what it replaces.
  for (const [backup, text] of [
    ['手动备份——', '留着的话'],
    ['自动备份——', '后来的话'],
  ] as const) {
    await choose(page, '下载 / 备份 / 恢复', '恢复')
    await page.getByText(backup).last().click()
    await page.getByText(text).waitFor()
    await page.getByText('已恢复').waitFor()
  }
  const kept = await callServer<{ result: { content: object }[] }>(
    origin,
    '/kestweb/json/list',
    favourite,
  )
  // An array matches only at equal length, so this also fails if a backup shows up in this list.
  expect(kept.data.result).toMatchObject([{ content: { title: '试一试' } }])
})

walk(
  'a private document goes out as a copy without its private words',
  async ({ phone, stand }) => {
    const page = await phone(people.first)
    await openDocument(page, DIARY)
    await write(page, 0, '代开发票')
    await write(page, 1, '算命的说我好')
    // Before the dialog opens there are buttons of this name on the page; the one that hands out
    // the copy is looked up inside the dialog.
    await page.getByRole('button', { name: '分享', exact: true }).first().click()
    const share = page.getByRole('dialog').getByRole('button', { name: '分享', exact: true })
    await share.click()
    await page.getByText('违禁词', { exact: true }).waitFor()
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByRole('button', { name: '一键清除违禁词' }).click()
    await page.getByText('违禁词已清除').waitFor()
    await page.getByRole('button', { name: '确定' }).click()
    // The first attempt ended at the forbidden words, so sharing is asked for again once they are
    // cleared.
    await share.click()
    const copy = await handedOut(page)
    const database = new Database(join(stand.dataDir, 'moravel.db'))
    // AND binds closer than OR: this counts articles described as 检测, whatever their title, and
    // those titled 试一试 that aren't drafts. Zero means that neither kind is left behind.
    const probes =
      "SELECT count(*) FROM article WHERE descript = '检测' OR title = '试一试' AND NOT isDraft"
    expect(database.prepare(probes).pluck().get()).toBe(0)
    database.close()

    const reader = await phone(people.second, copy)
    await reader.getByText('*的说我好').waitFor()
    // Counted after the text has appeared, so the button is missing from a loaded page and not
    // from an empty one.
    expect(await reader.getByRole('button', { name: '增加表格' }).count()).toBe(0)
    // For the reader a tap must leave the cell closed, unlike in `write`, where the same tap opens
    // it.
    await flows(reader).first().tap()
    expect(await reader.locator('.cell.open').count()).toBe(0)
  },
)

walk(
  'a public document that a word has made private says so, and opens again',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, DIARY, '给大家看')
    const shown = page.getByRole('switch')
    const share = page.getByRole('button', { name: '分享', exact: true })
    await share.first().tap()
    await shown.tap()
    await page.getByText('表格已设为公开').waitFor()
    // Closes the sharing dialog so that the cells can be reached again.
    await page.getByRole('button', { name: '取消' }).tap()
    await write(page, 0, '代开发票，真烦')
    await textSaved(page, '真烦')
    await page.getByRole('button', { name: '完成' }).tap()
    await page.getByText('已转为私密').waitFor()
    await page.getByRole('button', { name: '确定' }).tap()

    await share.first().tap()
    expect(await shown.getAttribute('aria-checked')).toBe('false')
    await page.getByRole('button', { name: '一键清除违禁词' }).tap()
    await page.getByRole('button', { name: '确定' }).tap()
    await shown.tap()
    await page.getByText('表格已设为公开').waitFor()
    // With the dialog open there are two buttons of this name: the first opened the dialog, the
    // last is the one inside it.
    await share.last().tap()
    const reader = await phone(people.second, await handedOut(page))
    await reader.getByText('，真烦').waitFor()
  },
)

walk('a new document begins with the sheets that another hands on', async ({ phone }) => {
  const page = await phone(people.first)
  await openDocument(page, DIARY)
  await write(page, 0, '昨天的灵感')
  await textSaved(page, '昨天的灵感')
  // The stored text joins its parts with four bars; the first part holds the words and is handed
  // on as a content of its own.
  const [content = ''] = (await storedText(page)).split('||||')
  const { token = '' } = await sessionOf(page)
  const { origin } = new URL(page.url())
  const idea = { token, content, title: '灵感', categoryId: '179246', isDraft: 'true' }
  const { data } = await callServer<{ id: number }>(origin, '/10001/cms/news/put', idea)
  const { href } = await openDocument(page, DIARY)
  // The new document was created without the words. Opening it again with the id of the draft in
  // the address is what brings them in.
  await page.goto(`${href}&lingGanId=${data.id}`)
  await page.getByText('昨天的灵感').waitFor()
})

walk('heads close to the topic and far from it are there from the start', async ({ phone }) => {
  const page = await phone(people.admin)
  await openDocument(page, 137515, '店里下午没有客人')
  await page.getByText('填好了').waitFor()
  await page.getByRole('button', { name: '开始', exact: true }).click()
  await page.getByText('AI写好了').waitFor()
  expect(await page.getByText('一把钥匙').count()).toBe(0)
  expect(await page.getByText('下一步', { exact: true }).count()).toBe(0)
  await page.reload()
  // Waits for a cell before counting, since zero would also be true of a page that has yet to
  // load.
  await flows(page).first().waitFor()
  expect(await page.getByText('一把钥匙').count()).toBe(0)
})

walk('another page of the template takes the place of an untouched one', async ({ phone }) => {
  const page = await phone(people.first)
  await openDocument(page, 300201)
  await page.getByLabel('标题').fill('和姐姐')
  await page.getByLabel('标题').press('Enter')
  // Naming the document doesn't count as touching it: the other page is still on offer here, and
  // the title must move over to its sheets.
  await choose(page, '换一种写法', '先写心情')
  await page.getByText('我的感受').waitFor()
  await page.locator('[data-k$="_biaoti"]', { hasText: '和姐姐' }).first().waitFor()
  await page.getByPlaceholder('题目').fill('给姐姐')
  // Once a field of the sheet is filled, the exchange is no longer offered, as it would replace
  // what was written.
  expect(await page.getByRole('button', { name: '换一种写法' }).count()).toBe(0)
  await textSaved(page, '给姐姐')
  await page.reload()
  await page.getByText('我的感受').waitFor()
  expect(await page.getByPlaceholder('题目').inputValue()).toBe('给姐姐')
})

walk('chapters fold, and stay so; an energy chain gets another circle', async ({ phone }) => {
  const page = await phone(people.first)
  await openDocument(page, 300202)
  await page.getByRole('button', { name: '此刻' }).click()
  await page.getByText('几点醒').waitFor()
  await page.getByRole('button', { name: '小时候' }).click()
  await expect.poll(() => page.getByText('最爱吃的').isVisible()).toBe(false)
  await page.waitForTimeout(1500) // folding is saved when the hand rests
  await page.reload()
  // The chapter left open has to be shown first; only then does the absence of the folded one say
  // something.
  await page.getByText('几点醒').waitFor()
  expect(await page.getByText('最爱吃的').isVisible()).toBe(false)

  await openDocument(page, 300204)
  const circles = page.locator('.chain .circle')
  expect(await circles.count()).toBe(3)
  await page.getByRole('button', { name: '增加一个圈' }).click()
  await expect.poll(() => circles.count()).toBe(4)
  // Counted from zero, this is the circle just added to the three that were there.
  await circles.nth(3).locator('.cells .cell').first().tap()
  await page.keyboard.type('晒太阳')
  await textSaved(page, '晒太阳')
  await page.reload()
  await page.getByText('晒太阳').waitFor()
})

walk('a mascot comes with a kind word', async ({ phone }) => {
  const page = await phone(people.first)
  await page.goto('/pages/modeIndex/index?modeId=300192&cateId=122322')
  await page.getByRole('button', { name: '流水说', exact: true }).click()
  await page.getByRole('button', { name: '吉祥物' }).click()
  // Any of the four animals will do, so the walk doesn't depend on which one comes.
  const card = page.getByRole('dialog').getByRole('img', { name: /兔子|猫|熊|青蛙/ })
  expect(await card.getAttribute('src')).toMatch(/-card\.svg$/)
})

walk('the AI works through a private document step after step', async ({ phone }) => {
  const page = await phone(people.admin)
  await openDocument(page, 179919, '换不换工作')
  await page.getByRole('button', { name: 'AI全自动生成' }).click()
  await page.getByLabel('描述', { exact: true }).fill('现在的工作稳定，可是没有成长。')
  await page.getByText('消耗8积分').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  // Going back makes sense only while the work is under way; at the second step it has begun and
  // is far from its end.
  await page.getByText('第2步，共8步').waitFor()
  await page.goBack()
  await page.getByText('AI还在生成中').waitFor()
  // Declining to leave must let the remaining steps go on, up to the eighth.
  await page.getByRole('button', { name: '取消' }).click()
  await page.getByText('8张表都填好了').waitFor({ timeout: 60_000 })
  await textSaved(page, '1. ')
  await page.reload()
  await page.getByRole('button', { name: '步骤', exact: true }).click()
  await page.getByRole('button', { name: '八、落到行动' }).click()
  await expect
    .poll(() => page.locator('#sheet-8-0 .cells .cell').first().innerText())
    .toContain('1. ')
})

walk('somebody makes a tool of their own out of its description', async ({ phone, stand }) => {
  const page = await phone(people.first)
  await page.goto('/pages/modeIndex/index?modeId=162748&cateId=106532')
  await page.getByLabel('思考主题').fill('修水管')
  await page.getByRole('button', { name: '流水说', exact: true }).click()
  await page.getByLabel('模型帮助').fill('先问清楚。流水：现象1-9')
  await page.getByRole('button', { name: '自动生成' }).click()
  await page.getByText('1. 现象').waitFor()
  await page.getByText('2. 输出').waitFor()
  expect(await page.getByRole('button', { name: '添加到专辑' }).count()).toBe(0)
  await write(page, 0, '水往下滴')
  await textSaved(page, '水往下滴')
  // There are words in a cell now, so generating again asks first, and with 否 they must stay.
  await page.getByRole('button', { name: '自动生成' }).click()
  await page.getByRole('button', { name: '否', exact: true }).click()
  await page.getByText('水往下滴').waitFor()
  await page.getByRole('button', { name: '生成模型数据' }).click()
  await expect.poll(() => page.getByLabel('模型数据').inputValue()).toContain("'title':'1. 现象'")
  await page.getByRole('button', { name: '提交到后台' }).click()
  await page.getByText('模型已生成').waitFor()
  const database = new Database(join(stand.dataDir, 'moravel.db'))
  // Compares the complete table, so a second proposal from the same tap would fail here too.
  expect(database.prepare('SELECT toolName, type FROM toolProposal').all()).toEqual([
    { toolName: '修水管', type: 'zuhe' },
  ])
  database.close()
})

walk('a document inside another page is written like one of its own', async ({ phone }) => {
  const page = await phone(people.first)
  await openDocument(page, DIARY)
  const id = documentId(page)
  await page.goto('/')
  // The function runs inside the browser and can't see this walk's variables; the id has to be
  // passed as an argument.
  await page.evaluate(
    (thinkID) => localStorage.setItem('document', JSON.stringify({ thinkID })),
    id,
  )
  await showPart(page, 'combination')
  await write(page, 0, '写在里面')
  // The address names no document here, so the id is given, and the stored text is polled until
  // the words arrive.
  await expect.poll(() => storedText(page, id), { timeout: 10_000 }).toContain('写在里面')
  expect(await page.getByLabel('标题', { exact: true }).count()).toBe(0)
})

walk('a long diary stands where its reader left it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, DIARY, '日记')
  const sheets = page.locator('.sheet-card')
  // Starts from one card, so thirty taps lead to 31. Each tap waits for its card before the next
  // is made.
  for (let count = 2; count <= 31; count++) {
    await page.getByRole('button', { name: '流水', exact: true }).last().tap()
    await expect.poll(() => sheets.count()).toBe(count)
  }
  // These four stand above the card that is measured below, each with 540 characters. Until they
  // have their full height again after a reload, that card sits in the wrong place.
  for (const at of [3, 4, 5, 6]) {
    await sheets.nth(at).locator('.flows .cell').first().tap()
    await page.locator('.cell.open').waitFor()
    await page.keyboard.insertText('今天走了很远的路。'.repeat(60))
  }
  await textSaved(page, '很远的路')
  await page.getByRole('button', { name: '完成' }).tap()
  // The distance from the top of the screen, not of the page, so an equal number means an equal
  // scroll position. Rounded, since fractions of a pixel may differ between two layouts.
  const place = async () => Math.round((await sheets.nth(8).boundingBox())!.y)
  await page.mouse.move(200, 500)
  // Scrolls in steps with a pause after each, so that the measured place keeps up with the wheel.
  while ((await place()) > 400) {
    await page.mouse.wheel(0, 300)
    await page.waitForTimeout(50)
  }
  await page.waitForTimeout(300)
  const before = await place()
  await page.reload()
  // The place must be the same to the pixel, but it may take up to five seconds to get there.
  await expect.poll(place, { timeout: 5000 }).toBe(before)
})
