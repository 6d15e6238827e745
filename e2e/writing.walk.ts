/*
 * Follows a piece of writing through the editor: publishing, lists, the AI, pasting, dropped
 * pictures, and input that a crash or an open composition interrupts. Most walks begin with a new
 * writing, type into its one text cell and then compare what the page shows with what the server
 * keeps. Text has to be saved before the server is asked or the page is left, except where the
 * loss of the page is the very thing tried.
 */
import { resolve } from 'node:path'
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callAs } from './parts/accounts'
import { copyBoth, copyTable, key, phoneKeyboard, write } from './parts/cells'
import { articleOf, documentId, newDocument, newSpiral, textSaved } from './parts/documents'
import { people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * A locator is looked up anew at each use, so it can be asked for again after a reload.
 */
const text = (page: Page) => page.locator('.san-sht .flows .cell').first()

/**
 * Goes by the entry page as a person would and returns once the text cell is there, so callers can
 * write at once. Without a title the field isn't touched.
 */
async function newWriting(page: Page, title = '') {
  await page.goto('/pages/modeIndex/index?modeId=144275&cateId=106532')
  if (title) await page.getByLabel('思考主题').fill(title)
  await page.getByRole('button', { name: '流水说', exact: true }).click()
  await page.waitForURL('**/pages/think/sanliang*')
  await text(page).waitFor()
}

walk(
  'a writing goes to the square, is edited from there, and stays one work',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newWriting(page)
    await page.getByRole('button', { name: '收起' }).click()
    await write(page, text(page), '小伙子说，太准了。')
    // The key works as a switch: what is typed between the two taps is private, and the second tap
    // lets the rest be public again. The reader further down must not see these words.
    await key(page, '设为私密').tap()
    await page.keyboard.type('没收他钱')
    await key(page, '设为私密').tap()
    await key(page, '插入').tap()
    await page.getByText('插入链接').click()
    await page.getByLabel('链接文字').fill('修表铺')
    await page.getByLabel('链接网址').fill('https://example.com/watch')
    await page.getByRole('button', { name: '确定' }).click()
    await text(page).getByRole('link', { name: '修表铺' }).waitFor()
    // The link has to reach the server first, because the next line reads the article from there.
    await textSaved(page, '修表铺')
    // The content is one string of fifteen fields with four bars between them; a field lost or
    // added would shift those behind it.
    expect((await articleOf(page)).info.content.split('||||')).toHaveLength(15)
    // Kept now, since the page leaves this address and the edit must lead back to the same
    // writing.
    const id = documentId(page)

    // The name fits more than one button once the form is open: the first opens it, the last sends
    // it.
    const publish = page.getByRole('button', { name: '发布', exact: true })
    await publish.first().click()
    await page.getByLabel('你的年龄').fill('52')
    await page.getByRole('button', { name: '确定' }).click()
    // An age alone doesn't get through; the form stays open and names what is lacking.
    await page.getByText('请填写职业').waitFor()
    await page.getByLabel('你的职业').fill('修表,配钥匙')
    await page.getByLabel('我已阅读并同意').check()
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByRole('button', { name: '手艺' }).click()
    await publish.last().click()
    await page.getByText('请输入标题').waitFor()
    await page.getByPlaceholder('文章标题').fill('慢三分钟')
    await publish.last().click()
    await page.getByText('已发布').waitFor()
    const update = page.getByRole('button', { name: '更新', exact: true })
    await update.waitFor()
    // The writing and its published work are two articles. The writing's income field holds the id
    // of the work, and it must still be the same after the update.
    const work = (await articleOf(page)).info.income
    // The cover is remembered to show later that an update leaves it alone.
    const { video: cover } = (await articleOf(page, work)).info

    const reader = await phone(people.second, '/pages/square/energy')
    await reader.getByText('慢三分钟', { exact: true }).first().click()
    await reader.getByText('小伙子说，太准了。').waitFor()
    expect(await reader.locator('h2').count()).toBe(0) // its title is said once
    await reader.getByRole('link', { name: '修表铺' }).waitFor()
    // Stands behind the wait for the link, so the text has been drawn and the absence means
    // something.
    expect(await reader.getByText('没收他钱').count()).toBe(0)

    await page.goto(`/pages/my/homepage?uid=${(await sessionOf(page)).uid}`)
    await page.getByRole('button', { name: '更多' }).first().click()
    await page.getByText('编辑', { exact: true }).last().click()
    // The edit opens the author's writing by its own id, not the work that was shown on the
    // square.
    await page.waitForURL(`**/pages/think/sanliang?id=${id}*`)
    await write(page, text(page), '第二天他又来了。')
    await textSaved(page, '第二天')
    await key(page, '完成').tap()
    await update.click()
    await page.getByText('已更新').waitFor()
    // Reads the work and not the writing: the added sentence must have travelled from one to the
    // other.
    const { info } = await articleOf(page, work)
    expect(info.content).toContain('第二天')
    expect(info.video).toBe(cover)
    expect((await articleOf(page)).info.income).toBe(work)
  },
)

walk('what is done is ticked off in a list', async ({ phone }) => {
  const page = await phone(people.first)
  await newWriting(page, '包饺子')
  await write(page, text(page), '买葱')
  await key(page, '列表').tap()
  await page.getByText('清单', { exact: true }).click()
  const { x, y } = (await text(page).locator('li').boundingBox())!
  // The box to tick is drawn left of the item and outside its bounds. For an item at 40, 200 the
  // tap lands at 28, 212.
  await page.touchscreen.tap(x - 12, y + 12)
  // The text is looked for as it lies in JSON, where a quote has a backslash before it. An
  // unticked item doesn't match, because the quote must stand directly before the word.
  await textSaved(page, 'data-list=\\"checked')
  await key(page, '对齐').tap()
  await page.getByText('居中对齐').click()
  await textSaved(page, 'text-align: center')
})

walk('the AI goes on with a text for a point', async ({ phone }) => {
  const page = await phone(people.first)
  await newWriting(page, '内胆')
  await page.getByRole('button', { name: '收起' }).click()
  await write(page, text(page), '外婆把电饭煲的内胆擦了三遍。')
  await key(page, 'AI').tap()
  await page.getByText('AI直接生成内容').click()
  await page.getByText('AI每回答一次使用1积分').waitFor()
  await page.getByRole('button', { name: '开始' }).click()
  await page.getByText('AI写好了').waitFor()
  const written = await text(page).innerText()
  // The AI adds to the text and must leave the beginning as it was.
  expect(written.startsWith('外婆把电饭煲的内胆擦了三遍。')).toBe(true)
  // The sentence typed above has 14 characters, so more than 16 must have been added.
  expect(written.length).toBeGreaterThan(30)
})

walk('after a dialog one types on where the caret was', async ({ phone }) => {
  const page = await phone(people.first)
  await newWriting(page)
  await page.getByRole('button', { name: '收起' }).click()
  await write(page, text(page), '早上下雨')
  // Puts the caret before 雨. Everything typed after the dialogs must land there, not at the end or
  // the beginning.
  await page.keyboard.press('ArrowLeft')
  await key(page, '字体大小').tap()
  await page.getByRole('button', { name: '取消' }).click()
  await key(page, '插入').tap()
  await page.getByText('插入链接').click()
  // Tapping the field takes the focus out of the text, so closing the dialog has to give it back,
  // caret included.
  await page.getByLabel('链接网址').tap()
  await page.getByRole('button', { name: '取消' }).click()
  await page.locator('.cell.open').waitFor()
  await page.keyboard.type('大')
  await key(page, '对齐').tap()
  await page.getByText('居中对齐').tap()
  await key(page, 'AI').tap()
  await page.getByRole('button', { name: '取消' }).click()
  // 大 went in before this and the caret stands behind it, so the line becomes 早上下大暴雨.
  await page.keyboard.type('暴')
  const line = text(page).locator('p').first()
  expect(await line.innerText()).toBe('早上下大暴雨')
  expect(await line.getAttribute('style')).toContain('center')

  // A table has no cells here: its rows come as lines, and the text stays.
  await copyTable(page, [
    ['雨衣', '12'],
    ['雨靴', '30'],
  ])
  // The caret is still before 雨; without this the rows would be pasted into the middle of the
  // word.
  await page.keyboard.press('End')
  await page.keyboard.press('Control+V')
  // The first row continues the line with the caret, and a space parts its cells; the second row
  // starts a line of its own.
  await expect
    .poll(() => text(page).locator('p').allInnerTexts())
    .toEqual(['早上下大暴雨雨衣 12', '雨靴 30'])

  // An answer of the AI with a table shows no marks either.
  await copyBoth(
    page,
    '<h2>先看</h2><table><tr><th>去</th><th>留</th></tr></table><p>再睡</p>',
    '**先看**\n\n| 去 | 留 |\n|---|---|\n\n再睡',
  )
  // A fresh line keeps the heading from joining 雨靴 30.
  await page.keyboard.press('Enter')
  await page.keyboard.press('Control+V')
  await expect
    .poll(() => text(page).locator('p').allInnerTexts())
    .toEqual(['早上下大暴雨雨衣 12', '雨靴 30', '先看', '去 留', '再睡'])
  await text(page).locator('strong').getByText('先看').waitFor() // a heading still stands out

  // What a paste changed can be taken back after the text was closed, too.
  await key(page, '完成').tap()
  await text(page).tap()
  // One tap is expected to undo more than the last paste, since 雨靴 came with the one before it.
  await key(page, '撤消').tap()
  await expect.poll(() => text(page).innerText()).not.toContain('雨靴')
})

walk('a picture comes to stand where it was dropped', async ({ phone }) => {
  const page = await phone(people.first)
  await newWriting(page)
  await page.getByRole('button', { name: '收起' }).click()
  await write(page, text(page), '门口')
  await page.keyboard.press('Enter')
  // Tab indents the new line, which is why two wide spaces stand before 楼上 at the end.
  await page.keyboard.press('Tab')
  await page.keyboard.type('楼上')
  const { x, y, height } = (await text(page).locator('p').first().boundingBox())!
  // Playwright's mouse can't bring in a file from outside, so the drag is sent over Chromium's own
  // protocol.
  const session = await page.context().newCDPSession(page)
  const data = { items: [], files: [resolve('public/static/juzhen/3.jpg')], dragOperationsMask: 1 }
  // A drop is taken only after the drag has entered and moved over the page, so the order matters.
  // Half the height keeps the point within the first line.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: x + 17, y: y + height / 2, data })
  }
  await text(page).locator('p').first().locator('img').waitFor()
  await textSaved(page, 'img src')
  await page.reload()
  // Read after a reload, so it shows that the indent was stored, and that the picture didn't push
  // the second line away.
  await expect.poll(() => text(page).locator('p').last().textContent()).toBe('\u3000\u3000楼上')
})

walk('what was being typed when the phone ended the app is there afterwards', async ({ phone }) => {
  // Replaced whenever the app is killed, so steps after that must use this variable and no older
  // page.
  let page = await phone(people.first)
  /** Gives the page no time for anything. */
  async function killed() {
    // The address is taken while the page still lives.
    const { pathname, search } = new URL(page.url())
    const context = page.context()
    // A crashed page may never answer, so nobody waits for the reply, and its failure is
    // swallowed. The event below tells when it is over.
    void (await context.newCDPSession(page)).send('Page.crash').catch(() => {})
    await page.waitForEvent('crash')
    // The same context keeps the browser's storage and the sign-in, as a phone does when an app is
    // started again.
    page = await context.newPage()
    await page.goto(pathname + search)
  }

  await newSpiral(page, 300191, '过日子')
  await page.locator('.days button.text').first().tap()
  await page.getByLabel('主题3').fill('早起半小时')
  await killed()
  await page.getByRole('button', { name: '早起半小时', exact: true }).waitFor()

  await page.goto('/pages/game/index?name=mymuseum')
  await page.getByRole('button', { name: '开始游戏', exact: true }).tap()
  // A function, because a locator made once would stay bound to the page that crashed.
  const thing = () => page.getByPlaceholder('输入藏品/景点名称')
  await thing().fill('外婆的顶针')
  await killed()
  await expect.poll(() => thing().inputValue()).toBe('外婆的顶针')

  await newDocument(page, 300111, '给妈妈的信')
  const { extJson } = await articleOf(page)
  // Puts a finished answer into the document without asking the AI. The other fields are carried
  // along, as the string is sent as a whole.
  const postJsonString = JSON.stringify({ ...extJson, aiWriteData: '妈妈：' })
  await callAs(page, '/10001/cms/news/put', { id: documentId(page), postJsonString })
  // The page still holds the document from before the call.
  await page.reload()
  await page.getByText('妈妈：', { exact: true }).tap()
  await page.getByLabel('创作结果').fill('妈妈：那天我不该挂电话')
  await killed()
  await page.getByText('妈妈：那天我不该挂电话').waitFor()
})

walk('a word that the keyboard holds open is neither torn nor left out', async ({ phone }) => {
  const page = await phone(people.first)
  const keyboard = await phoneKeyboard(page)
  await newDocument(page, 300111)
  const title = page.getByLabel('标题', { exact: true })
  await title.fill('去')
  // The letters are held open behind 去, and the chosen word must replace them alone.
  await keyboard.compose('beijing')
  await keyboard.choose()
  await keyboard.accept('北京')
  expect(await title.inputValue()).toBe('去北京')

  await page.goto('/pages/help/feedback')
  const report = page.getByPlaceholder('请输入', { exact: true })
  await report.focus()
  // This word is never accepted; the reload comes while it is still open, and the draft must have
  // it all the same.
  await keyboard.compose('hello')
  await page.reload()
  await expect.poll(() => report.inputValue()).toBe('hello')

  await page.goto('/pages/aichat/chat')
  await page.getByLabel('问题').focus()
  // Sent while the word is still open, so sending must take the composed letters along.
  await keyboard.compose('hello')
  await page.getByRole('button', { name: '发送', exact: true }).tap()
  // Whoever composes the next question at once doesn't find the first one in front of it.
  await keyboard.compose('ranhou')
  await page.getByText('hello', { exact: true }).waitFor()
  // Accepted only after the first question shows in the chat, so the field was emptied and the
  // chat redrawn around an open composition without breaking it.
  await keyboard.accept('然后')
  expect(await page.getByLabel('问题').inputValue()).toBe('然后')
})
