/*
 * Plays the games from their start pages, alone, on two phones of one person, or with a friend. A
 * walk starts a play, goes through its steps by the buttons, and then checks the screen or reads
 * the stored play by the address of the page. Many steps reload, go back or open the same address
 * on another phone, because a play has to be found again at the same point with the same content.
 * Requests that are held back, lost connections and raw touches bring about moments that would
 * otherwise depend on chance. Helpers for drawing count painted pixels, so two states of a pad can
 * be compared by a number.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callAs, purseOf, signIn } from './parts/accounts'
import { choose, write } from './parts/cells'
import { articleOf, handedOut, storedText, textSaved } from './parts/documents'
import { button, playOf, stored } from './parts/plays'
import { people } from './stand'
import { plainWalk, walk } from './walk'

const start = async (page: Page, game: string) => {
  await page.goto(`/pages/game/index?name=${game}`)
  await page.getByRole('button', { name: '开始游戏' }).tap()
}
/**
 * The exact name keeps a longer heading that contains it from matching, and the first one is taken
 * where a page repeats it.
 */
const heading = (page: Page, name: string) =>
  page.getByRole('heading', { name, exact: true }).first()

/** Some lines with a finger, and the pad that they are on. */
async function draw(page: Page, lines = 2) {
  const pad = page.getByLabel('画板')
  await pad.waitFor()
  // The box is measured from the corner of the window, as the mouse positions are, so the points
  // below stay on the pad wherever it lies.
  const { x, y } = (await pad.boundingBox())!
  for (let line = 0; line < lines; line++) {
    await page.mouse.move(x + 60 + line * 30, y + 80)
    await page.mouse.down()
    // The way is cut into eight moves, so the pad gets a stroke with points on it and not a single
    // jump.
    await page.mouse.move(x + 160 + line * 30, y + 240, { steps: 8 })
    await page.mouse.up()
  }
  return pad
}

/** How much of a pad somebody has drawn on. */
const inked = (page: Page) =>
  page.getByLabel('画板').evaluate((canvas: HTMLCanvasElement) => {
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
    // A pixel takes four bytes: red, green, blue and alpha. Index 3, 7, 11 and so on is alpha, so
    // this counts the pixels that aren't fully transparent, whatever their colour.
    return data.filter((value, at) => at % 4 === 3 && value > 0).length
  })

plainWalk(
  'a play goes on at the step where it was left, and friends see what was made',
  async ({ phone }) => {
    const mine = await phone(people.first)
    await start(mine, 'wjg-firststeps')
    await button(mine, '起步').tap()
    await heading(mine, '起步').waitFor()
    // The open step has to be found from the address or from what is stored, since a reload clears
    // the memory of the page.
    await mine.reload()
    await heading(mine, '起步').waitFor()
    await mine.goBack()
    await button(mine, '收尾').waitFor()
    // A step with a page of its own is left for the board, where the next one is chosen.
    await button(mine, '起步').tap()
    await button(mine, '下一步').tap()
    // Going back before the new page has its address would leave from the wrong place in the
    // history.
    await mine.waitForURL(/think\/zuhe/)
    await mine.goBack()
    await button(mine, '收尾').waitFor()

    await mine.getByRole('button', { name: '游戏菜单' }).tap()
    await mine.getByRole('button', { name: '分享' }).tap()
    await mine.getByText('打开分享').tap()
    await mine.getByText('分享到微信').waitFor()
    // The address of the page itself serves as the link while the sharing is open.
    const link = mine.url()

    // A guest comes back to the play after the login.
    const theirs = await phone(undefined, link)
    await theirs.getByText('去登录').tap()
    await signIn(theirs, people.second)
    await button(theirs, '收尾').tap()
    // Nobody has opened 收尾 in this play, so the friend finds no data there, while 起步, which the
    // owner did open, shows its page.
    await theirs.getByText('没有数据').waitFor()
    await button(theirs, '起步').tap()
    await heading(theirs, '起步').waitFor()

    // A share that is taken back closes the play and its steps.
    await button(mine, '取消').tap()
    await mine.getByRole('button', { name: '游戏菜单' }).tap()
    await mine.getByRole('button', { name: '分享' }).tap()
    await mine.getByText('关闭分享', { exact: true }).tap()
    // The friend reloads after this message. An earlier reload could still reach the server before
    // the change.
    await mine.getByText('已关闭分享').waitFor()
    await theirs.reload()
    await theirs.getByText('该内容未公开').waitFor()

    // A killed app finds the play in the list of plays.
    await mine.goto('/pages/game/index?name=wjg-firststeps')
    await mine.getByRole('button', { name: '游戏记录' }).tap()
    // Opened without a play in its address, the game has to offer it in its list of records.
    await mine.getByText('三步小戏').last().tap()
    await button(mine, '起步').waitFor()
  },
)

walk('a drawn card stays drawn, for its owner and for friends', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'kaixin')
  // It begins like the name of a game.
  await page.getByLabel('主题').pressSequentially('说出来就好')
  // The text was typed key by key, so the field has seen each beginning of it. None of them may
  // have been taken for a game's name and changed the input.
  expect(await page.getByLabel('主题').inputValue()).toBe('说出来就好')
  await button(page, '下一步').tap()
  const layers = () => page.evaluate(() => (history.state as { layer: number }).layer)
  await page.getByRole('button', { name: '人物，抽牌' }).waitFor()
  // Remembered while no card is open. An open card adds a layer to the history, and the walk waits
  // for this number again before it reloads.
  const below = await layers()
  // The second phone loads the play before any card is turned, so it doesn't know of the one drawn
  // next.
  const other = await phone(people.first, page.url())
  await other.getByRole('button', { name: '人物，抽牌' }).waitFor()
  await page.getByRole('button', { name: '人物，抽牌' }).tap()
  const open = page.getByRole('dialog')
  // Which card comes up isn't known beforehand, so its heading is kept and compared from here on.
  const drawn = await open.getByRole('heading').innerText()
  // A phone on which it still lies face down turns the same card.
  await other.getByRole('button', { name: '人物，抽牌' }).tap()
  await other.getByRole('dialog').getByRole('heading', { name: drawn }).waitFor()
  // The other cards stay in reach: the next one takes its place.
  await page.getByRole('button', { name: '时间，抽牌' }).tap()
  await expect.poll(() => open.getByRole('heading').innerText()).not.toBe(drawn)
  await button(page, '取消').tap()
  // The browser's history follows a moment later, and would stop a reload.
  await expect.poll(layers).toBe(below)
  await page.reload()
  // The label has changed from 抽牌 to 看牌: after the reload the card counts as drawn, and opening it
  // shows the same heading.
  await page.getByRole('button', { name: '人物，看牌' }).tap()
  await open.getByRole('heading', { name: drawn }).waitFor()
  // The first step back closes just the open card, and the second one leaves the cards for the
  // page with the theme.
  await page.goBack()
  await open.waitFor({ state: 'detached' })
  await page.goBack()
  await button(page, '下一步').waitFor()
})

walk(
  'plays of old open as they were made, and what nobody can read has a way back',
  async ({ phone }) => {
    const page = await phone(people.first, '/pages/game/index?name=kehufields')
    await button(page, '游戏记录').tap()
    await page.getByText('手工面馆能量场').tap()
    await button(page, '下一步').tap()
    await button(page, '晚归的年轻人').tap()
    await page.waitForURL(/energygame/)
    const { content } = await stored(page, playOf(page))
    // The tile opened above must have left an id in the stored content. Second group, third item:
    // indexes 1 and 2.
    expect(JSON.parse(content!)[1].items[2].id).toBeGreaterThan(0)

    await page.goto('/pages/game/index?name=findway')
    await button(page, '游戏记录').tap()
    await page.getByText('小店往哪里走').tap()
    await page.getByText('生存发展').waitFor()

    // The content parses as JSON, but its items are an object with a key and not a list. Catching
    // parse errors alone wouldn't be enough to open such a play.
    const broken = {
      title: '坏了',
      income: 'life',
      content: '{"items":{"a":1}}',
      categoryId: 184611,
    }
    // Put straight through the interface of the server, past the pages, and then opened by the id
    // that comes back.
    const { id } = await callAs<{ id: number }>(page, '/10001/cms/news/put', broken)
    await page.goto(`/pages/game/index?name=life&gameId=${id}`)
    await page.getByText('没有数据').waitFor()
    await button(page, '返回').tap()
    await page.waitForURL(/pages\/index/)
  },
)

walk('drawings survive a dead line, and lie over each other in the end', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'wjg-qicai')
  await button(page, '赤').tap()
  await draw(page)
  const before = await inked(page)
  await draw(page, 1)
  // Takes back one stroke and not the whole sheet: the two strokes drawn first must give the same
  // number of pixels as before.
  await button(page, '撤销').tap()
  expect(await inked(page)).toBe(before)

  // A phone that is turned still shows the whole sheet.
  const upright = page.viewportSize()!
  await page.setViewportSize({ width: upright.height, height: upright.width })
  // The pad must stay taller than wide although the window is now wider than tall, so the sheet is
  // made smaller and not cropped or turned.
  const isWhole = () =>
    page.getByLabel('画板').evaluate((pad) => pad.clientHeight > pad.clientWidth)
  await expect.poll(isWhole).toBe(true)
  // Back to the first size before pixels are counted again, as the count may change with the size
  // of the canvas.
  await page.setViewportSize(upright)

  // The upload has to fail, so the drawing can be nowhere but on the phone when the message
  // appears.
  await page.context().setOffline(true)
  await button(page, '完成').tap()
  await page.getByText('上传失败，画还在这部手机里').waitFor()
  await page.context().setOffline(false)
  // Other pages tidy what the phone keeps.
  const sheet = page.url()
  await page.goto('/pages/myHome/index', { waitUntil: 'networkidle' })
  await page.goto(sheet)
  await page.getByLabel('画板').waitFor()
  // The same number of pixels as before the failed upload: both strokes came back and the one
  // taken back did not.
  await expect.poll(() => inked(page)).toBe(before)

  // A finger that slips doesn't leave the sheet; the arrow does.
  await page.goBack()
  await page.getByLabel('画板').waitFor()
  await button(page, '下一步').tap()
  await heading(page, '橙').waitFor()
  await draw(page, 1)
  await button(page, '返回').tap()
  await button(page, '合一').tap()
  await button(page, '确定').tap()
  // Two sheets were drawn, 赤 and 橙, so two pictures lie over each other. The first of them had
  // survived the failed upload.
  await expect.poll(() => page.locator('.sheet img').count()).toBe(2)
})

walk('a drawing goes on over the picture of another phone', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'manifest')
  await draw(page)
  await button(page, '完成').tap()
  await page.getByAltText('画好的图').waitFor()
  // Reads the author field of the stored play, which changes here whenever a new picture is
  // stored. It holds a path, hence the slash that is looked for.
  const newest = async () => (await stored(page, playOf(page))).author
  const first = await newest()
  expect(first).toContain('/')

  // It is stored by leaving, too.
  const other = await phone(people.first, page.url())
  await draw(other, 1)
  // This phone never taps 完成. The changed path shows that leaving stored its picture all the same.
  await button(other, '返回').tap()
  await expect.poll(newest).not.toBe(first)
})

walk('a tap right after a quick scribble counts, and the scribble stays', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'doodle')
  await button(page, '涂鸦').tap()
  await page.getByLabel('画板').waitFor()
  // Raw touches follow each other without the checks and waits of normal input, which gives the
  // hurried finger this walk needs.
  const finger = await page.context().newCDPSession(page)
  const touch = (
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    ...touchPoints: { x: number; y: number }[]
  ) => finger.send('Input.dispatchTouchEvent', { type, touchPoints })
  const scribble = async () => {
    await touch('touchStart', { x: 80, y: 200 })
    // Seven moves, 30 pixels to the right and 20 down each, from 80, 200 to 290, 340. The lift
    // that follows carries no point.
    for (let at = 1; at < 8; at++) await touch('touchMove', { x: 80 + at * 30, y: 200 + at * 20 })
    await touch('touchEnd')
  }
  await scribble()
  await button(page, '撤销').tap()
  // Zero shows two things: the tap right after the stroke was taken as a tap, and it removed that
  // stroke.
  await expect.poll(() => inked(page)).toBe(0)
  await scribble()
  await button(page, '返回').tap()
  await button(page, '接着涂鸦').waitFor()
})

walk('two people fill the same sheet, and each sees the other', async ({ phone }) => {
  const mine = await phone(people.first)
  await start(mine, 'evolution')
  // The attribute holds more than this part, so it is matched by what it contains.
  await write(mine, mine.locator('[data-k*="_td1_200000_200000"]').first(), '我想搬去南方')
  await mine.getByRole('button', { name: '游戏菜单' }).tap()
  await mine.getByRole('button', { name: '分享' }).tap()
  await mine.getByText('分享到微信').tap()
  const link = await mine.getByRole('dialog').getByText(/^http/).innerText()
  await mine.keyboard.press('Escape')

  const theirs = await phone(people.second, link)
  await theirs.getByText('我想搬去南方').waitFor()
  await write(theirs, theirs.locator('[data-k*="_td1_300000_200000"]').first(), '我怕冬天太湿')
  // This phone does nothing in the meantime. The text has to arrive by itself, and the longer
  // limit leaves time for that.
  await mine.getByText('我怕冬天太湿').waitFor({ timeout: 6000 })

  // What a circle leads to is made once, also when both ask for it in the same moment.
  const phones = [mine, theirs]
  // Both taps go out together, so neither phone can wait for the document of the other. Equal ids
  // in the two addresses show that one document was made and not two.
  await Promise.all(phones.map((page) => button(page, '流水').tap()))
  await Promise.all(phones.map((page) => page.waitForURL(/think\/project/)))
  const documents = phones.map((page) => new URL(page.url()).searchParams.get('id'))
  expect(documents[0]).toBe(documents[1])
})

walk('a cell in a table of a game leads to a first model at once', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'jiegou')
  await button(page, '结构合一').tap()
  const cell = page.locator('[data-k*="_td1_200000_200000"]').first()
  await choose(page, cell, '新建/关联')
  // The entry in the menu leads straight to a document, with no further question in between.
  await page.waitForURL(/pages\/think\/.*cateId=172434/)
  expect((await articleOf(page)).info.title).toBe('新的首模型')
})

walk('a radar, a line of life and a thing in a museum', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'radar')
  await button(page, '设定子主题').tap()
  // Matches each field for a name. With one field it can be filled directly; once a second is
  // added, the walk has to say which one it means.
  const names = page.getByPlaceholder('子主题名称')
  await names.fill('工作')
  await page.goBack()
  await page.getByText('改过的子主题还没有保存').waitFor()
  await page.goBack() // it closes the question, too
  await page.getByText('改过的子主题还没有保存').waitFor({ state: 'hidden' })
  await expect.poll(() => names.inputValue()).toBe('工作')
  // The name hasn't been confirmed yet, so it has to be kept as a draft to be in the field again
  // after the reload.
  await page.reload() // as after a login
  await button(page, '设定子主题').tap()
  await expect.poll(() => names.inputValue()).toBe('工作')
  await button(page, '增加子主题').tap()
  await names.last().fill('家里')
  await button(page, '确定').tap()
  await button(page, '家里').waitFor()

  // What was renamed on another phone comes in before anything is opened.
  const other = await phone(people.first, page.url())
  await button(other, '家里').waitFor()
  await button(page, '设定子主题').tap()
  await names.last().fill('爸妈')
  await button(page, '确定').tap()
  await button(page, '爸妈').waitFor()
  await button(other, '家里').tap()
  // The tap on the old name first fetches the current state. The button then reads 爸妈, and a
  // second tap opens it.
  await other.getByText('同步中').waitFor()
  await button(other, '爸妈').tap()
  await other.waitForURL(/&at=/)
  await other.goBack()
  // A chain that was begun follows its word.
  await button(other, '设定子主题').tap()
  await other.getByPlaceholder('子主题名称').last().fill('父母')
  await button(other, '确定').tap()
  await button(other, '父母').tap()
  // The chain was opened under the old name. Its theme has to show the new one, although it was
  // changed on the page before it.
  await expect.poll(() => other.getByLabel('主题').inputValue()).toBe('父母')
  await other.goBack()
  await button(other, '设定子主题').tap()
  // Clearing the name of a sub-theme that holds a chain would take the chain away with it, so a
  // question has to come first.
  await other.getByPlaceholder('子主题名称').last().fill('')
  await button(other, '确定').tap()
  await other.getByText('里面写的内容会一起收走').waitFor()

  await start(page, 'life')
  await button(page, '选择人生周期').tap()
  await page.getByText('23-35岁').tap()
  await button(page, '年龄段：23-35岁').waitFor()
  await page.getByRole('button', { name: /规则守护线/ }).tap()
  await page.getByText('能量评级').tap()
  const shape = () => page.locator('.scores').getAttribute('d')
  // The outline of the chart before any rating. It is read as the path data of the drawing and
  // compared with the one after the rating.
  const unrated = await shape()
  await page.getByRole('dialog').getByText('：还能带着别人做到').tap()
  // One rating of 7 and nothing but commas around it, such as ',,7,,': the other places of the
  // list are still empty.
  await expect.poll(async () => (await stored(page, playOf(page))).tags).toMatch(/^,*7,*$/)
  await expect.poll(shape).not.toBe(unrated)

  // The curator talks about a thing that was drawn; the text is kept as a document.
  await start(page, 'mymuseum')
  await button(page, '选取一件').tap()
  await expect.poll(() => page.getByPlaceholder('输入藏品/景点名称').inputValue()).not.toBe('')
  await button(page, '下一步').tap()
  await page.getByPlaceholder('比如：坎坷').waitFor()
  await page.reload()
  await page.getByPlaceholder('比如：坎坷').waitFor()
  await page.goBack() // to the thing, not out of the game
  await button(page, '选取一件').waitFor()
  await button(page, '下一步').tap()
  await page.getByPlaceholder('比如：坎坷').fill('坚守')
  await button(page, '下一步').tap()
  // Read before the curator is asked. The later comparison expects exactly one less, so closing,
  // reloading and taking the text up again must not cost a second time.
  const before = (await purseOf(page)).score
  await button(page, '请馆长讲一讲').tap()
  // Closed without taking it, and after a reload: what was paid for is there again.
  await button(page, '换个讲法').waitFor()
  await button(page, '取消').tap()
  await page.reload()
  // The button now offers to go on listening and no longer to ask, as the text that was paid for
  // is waiting.
  await button(page, '接着听馆长讲').tap()
  await page.getByText('三、拆开来看').waitFor()
  await button(page, '确定').tap()
  await page.waitForURL('**/pages/think/zuhe*')
  await page.getByText('基础代码').first().waitFor()
  await page.goBack()
  // Goes to the document made before and doesn't make another: the same text is found in it.
  await button(page, '继续写').tap()
  await page.getByText('基础代码').first().waitFor()
  expect((await purseOf(page)).score).toBe(before - 1)
  await write(page, page.locator('.flows .cell').first(), '舍不得扔的那只')
  await textSaved(page, '舍不得扔的那只')
  await page.goBack()
  // Friends come to what its player wrote below the curator's words.
  await button(page, '游戏菜单').tap()
  await button(page, '分享').tap()
  await button(page, '打开分享').tap()
  const friend = await phone(people.second, await handedOut(page))
  await button(friend, '看看写下的话').tap()
  await friend.getByText('舍不得扔的那只').waitFor()
  await button(page, '换一个感受').tap()
  // Another feeling no longer fits the text that was told, so a question comes first. Refusing it
  // keeps the old word in the field.
  await button(page, '选取').tap()
  await page.getByText('馆长讲过的内容就没有了').waitFor()
  await button(page, '取消').tap()
  expect(await page.getByPlaceholder('比如：坎坷').inputValue()).toBe('坚守')
  await page.getByPlaceholder('比如：坎坷').fill('放下')
  await button(page, '下一步').tap()
  await button(page, '确定').tap()
  // After the change is confirmed the curator can be asked from the start again. The title of the
  // play ends with the new word, and a reload changes nothing about it.
  await button(page, '请馆长讲一讲').waitFor()
  await expect.poll(async () => (await stored(page, playOf(page))).title).toMatch(/放下$/)
  await page.reload()
  await button(page, '请馆长讲一讲').waitFor()
})

walk(
  'a play of several decks opens from its list at the deck that was reached',
  async ({ phone }) => {
    const page = await phone(people.first)
    await start(page, 'kaixin-benwei')
    await page.getByLabel('主题').fill('要不要离开这座城')
    await button(page, '下一步').tap()
    await button(page, '看见').tap()
    await heading(page, '看见').waitFor()
    await button(page, '下一步').tap()
    await heading(page, '松开').waitFor()

    // The address names the game but no play, so what was reached can't come from the address and
    // has to be found through the list.
    await page.goto('/pages/game/index?name=kaixin-benwei')
    await button(page, '游戏记录').tap()
    await page.getByText('要不要离开这座城').last().tap()
    // The play was left at the second deck, and its list leads there and not back to 看见 or the
    // theme.
    await heading(page, '松开').waitFor()
  },
)

walk('a theme typed on the way to a step heads the sheets there', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'forward')
  // The step begins before its name has reached the server.
  await page.route('**/cms/news/put', (route) => setTimeout(() => void route.continue(), 1500))
  await page.getByLabel('主题').fill('搬家谁出钱')
  await button(page, '一事').tap()
  await page.locator('.cell', { hasText: '搬家谁出钱' }).first().waitFor()
})

walk('a word from the heart becomes a head of the sheet below the cards', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'kaixin')
  // A ring of the chart leads to the pictures below it, and the arrow back.
  const chart = page.locator('.chart canvas')
  const { width, height } = (await chart.boundingBox())!
  // The rings are painted on a canvas and have no elements of their own, so the tap is aimed by
  // position: the middle of the width, four fifths down.
  await chart.tap({ position: { x: width / 2, y: height * 0.8 } })
  await expect.poll(() => button(page, '时间').getAttribute('aria-pressed')).toBe('true')
  await button(page, '回到顶部').tap()

  await button(page, '开始').tap()
  // People come up and fade: whoever is there at that moment is chosen.
  await page.locator('.person').first().dispatchEvent('click')
  // The pattern asks for at least one character after the colon, so the read waits until a theme
  // is there. Cutting off the label leaves the theme itself: '已选主题：回家' would give '回家'.
  const text = (await page.getByText(/^已选主题：./).innerText()).slice('已选主题：'.length)
  await button(page, '下一步').tap()
  await page.locator('[data-k*="_th"]').getByText(text, { exact: true }).waitFor()
  await expect.poll(async () => (await stored(page, playOf(page))).status2).toBe(1)

  // The keyboard takes half the screen: what one writes stays in the other half, not the cards.
  await page.locator('[data-k$="_td11"]').tap()
  await page.locator('.cell.open').waitFor()
  // A lower window stands in for the keyboard. The page has to scroll by itself, so that the open
  // cell lies above 300 of the 400 pixels.
  await page.setViewportSize({ width: 390, height: 400 })
  await expect
    .poll(async () => (await page.locator('.cell.open').boundingBox())!.y)
    .toBeLessThan(300)
})

walk('what a step is about becomes its name on the board', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'fields')
  await button(page, '子主题2').tap()
  await heading(page, '子主题2').waitFor()
  await page.getByLabel('主题').fill('房租撑得住吗')
  // Enter ends the input, and the heading of the step changes without leaving it. The board then
  // shows the same name in place of 子主题2.
  await page.getByLabel('主题').press('Enter')
  await heading(page, '房租撑得住吗').waitFor()
  await button(page, '返回').tap()
  await button(page, '房租撑得住吗').waitFor()

  // The phone's own way back takes the field away while one still types in it.
  await button(page, '子主题3').tap()
  await heading(page, '子主题3').waitFor()
  await page.getByLabel('主题').fill('先问问妈妈')
  // Here nothing ends the input before the page goes away. The text must be saved even so, or the
  // board would still show 子主题3.
  await page.goBack()
  await button(page, '先问问妈妈').waitFor()
})

walk('a round of energy colours its document, and its mascot stays', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'newenergy')
  await button(page, '先评级').tap()
  await page.getByRole('button', { name: '请选择能量圈' }).tap()
  await page.locator('.level').first().tap()
  // Takes two reads: the stored play names its document in the audio field, and the text of that
  // document is then fetched. Both are repeated at each poll, since the document may come later
  // than the play.
  const written = async () => storedText(page, (await stored(page, playOf(page))).audio)
  await expect.poll(written, { timeout: 10_000 }).toContain('#7030a0')

  await button(page, '下一步').tap()
  await page.getByText('跳到第三方').waitFor()
  await button(page, '下一步').tap()
  await button(page, '转一转').tap()
  const mascot = page.getByAltText('抽到的吉祥物')
  await mascot.waitFor()
  await page.reload()
  // The mascot is drawn by chance, so it has to be stored to be on the page again after a reload.
  await mascot.waitFor()

  await button(page, '下一步').tap()
  await page.locator('.level').nth(1).tap()
  await expect.poll(written, { timeout: 10_000 }).toContain('#78206e')

  // A phone that slept meanwhile grades the end again, and the start stays as it is by now.
  const other = await phone(people.first, page.url())
  await other.locator('.level').first().waitFor()
  // The real tab never sleeps, so the page is told that it does: the hidden flag is overridden and
  // the event sent by hand. The property is made configurable because it is defined a second time
  // on waking.
  const sleep = (hidden: boolean) =>
    other.evaluate((value) => {
      Object.defineProperty(document, 'hidden', { configurable: true, value })
      document.dispatchEvent(new Event('visibilitychange'))
    }, hidden)
  await sleep(true)
  const tags = async () => (await stored(page, playOf(page))).tags
  await button(page, '返回').tap()
  await button(page, '先评级').tap()
  await page.locator('.level').nth(3).tap()
  // The tapped level is stored by its index from 0, so the fourth one gives 3. The start changes
  // while the other phone sleeps and still holds the earlier grade.
  await expect.poll(tags).toMatch(/^\d+\|3,/)
  // Listening starts before the phone wakes, so the response can't slip past. The next grade waits
  // for it, because a phone still holding the old state would write the old start back.
  const isRead = other.waitForResponse(/news\/detail/)
  await sleep(false)
  await isRead
  await other.locator('.level').nth(2).tap()
  // The end is now 2, from the third level on the phone that woke up, and the start is still 3. A
  // phone that saved its old state whole would have put the first grade back.
  await expect.poll(tags).toMatch(/^\d+\|3,.*\|2$/)
})

walk('a play that took its time opens nothing over another page', async ({ phone }) => {
  const page = await phone(people.first, '/pages/game/scene/cardsSet')
  await button(page, '掌心故事').first().tap()
  // The promise hands out its own resolver: the function given to it runs at once, so goOn already
  // releases the request when it is called further down. The empty function is a first value until
  // then.
  let goOn = () => {}
  const isHeld = new Promise<void>((done) => (goOn = done))
  const made = page.waitForResponse(/news\/put/)
  // The request that makes the play is held here for as long as the walk needs, so the page is
  // surely left before the answer comes.
  await page.route(/news\/put/, async (route) => {
    await isHeld
    await route.continue()
  })
  await button(page, '开始游戏').tap()
  await button(page, '正在准备…').waitFor()
  await page.goBack()
  await page.waitForURL(/cardsSet/)
  goOn()
  // Waits for the whole answer and then a moment longer, so the page has had its chance to open
  // the play wrongly before the address is checked.
  await (await made).finished()
  await page.evaluate(() => new Promise((done) => setTimeout(done, 100)))
  expect(page.url()).toMatch(/cardsSet/)
})

walk('every kind of game starts from its own link', async ({ phone }) => {
  const page = await phone(people.first)
  // For each name in the address, some words that its first page shows after the start. A new game
  // is covered by adding one line here.
  const firstWords: Record<string, string> = {
    relax: '四条路，都通向松一口气',
    radar: '心里有哪几件事？',
    life: '选择人生周期',
    hope: '说近一点，今天就能动手',
    fields: '子主题1',
    stairs: '福田',
    findway: '2. 能量指向',
    wanxiang: '2.原初粒子',
    manifest: '边画边呼吸冶炼',
    forward: '纳元合一',
    mycreate: '七张牌，照见一路走来',
    mymuseum: '今天想看哪一件？',
    newenergy: '抽吉祥物',
    ronghua: '哪里好用',
  }
  for (const [game, words] of Object.entries(firstWords)) {
    // The same page goes on to the next game with a full navigation, so no game starts from the
    // state of the one before.
    await start(page, game)
    await page.getByText(words).first().waitFor()
  }
})

walk('a play in two acts is written in their documents', async ({ phone }) => {
  const page = await phone(people.first)
  await start(page, 'myfilm')
  await page.getByRole('button', { name: '第一季 已经播出的日子' }).tap()
  // The exact name is needed, since the button tapped just before begins with the same words.
  await page.getByRole('button', { name: '第一季', exact: true }).tap()
  await page.getByLabel('剧名').fill('外婆的面馆')
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByRole('button', { name: '开始', exact: true }).tap()
  await page.getByText('AI正在写').waitFor()
  // Going back while the text is being written brings a question. Refusing to leave keeps the
  // page, and the writing goes on to its end.
  await page.getByRole('button', { name: '返回' }).first().tap()
  await page.getByText('AI还在生成中').waitFor()
  await page.getByRole('button', { name: '取消' }).tap()
  await page.getByText('AI写好了').waitFor()
  await page.reload()
  // The name of the play is on the page again after the reload, so it was stored along with the
  // finished text.
  await page.getByText('外婆的面馆').first().waitFor()

  await start(page, 'mycreate')
  await page.getByRole('button', { name: '继往' }).tap()
  // Waits for the first cell of a sheet: the button leads into a document that can be written in.
  await page.locator('[data-k]').first().waitFor()
})
