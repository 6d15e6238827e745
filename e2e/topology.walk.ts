/*
 * Walks through routes: lists of steps, each holding tools, links or further routes. The helpers
 * work on a step by its visible name: `addTool` and `addLink` put something in, `press` uses the
 * menu of an entry, and `itemsOf` reads what the step holds, numbers included. Since these numbers
 * are part of the names, a change of order changes what a later line has to look for. With two
 * phones, the walks wait until both show the same list, as changes travel between them.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { key, saved, write } from './parts/cells'
import { linkTo, newDocument } from './parts/documents'
import { callServer, people, sessionOf } from './stand'
import { plainWalk, walk } from './walk'

/** 自己排的路线 */
const OWN_ROUTE = 199051

const column = (page: Page, step: string) => page.getByRole('region', { name: step, exact: true })
/**
 * Reads the list as it is at this moment, without waiting; an empty step gives an empty list.
 * After a change that is still on its way it has to be polled.
 */
const itemsOf = (page: Page, step: string) =>
  column(page, step)
    .locator('li')
    .evaluateAll((items) => items.map((item) => item.textContent.trim()))

/**
 * The menu opens with the right button. The name must include the current number, as in `3. 第三步`,
 * so it is another one once something has moved.
 */
async function press(page: Page, name: string, entry: string) {
  await page.getByRole('button', { name, exact: true }).first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: entry, exact: true }).click()
}

/**
 * A new item goes to the top of its step, so it is awaited with number 1. It bears the topic if
 * there is one, otherwise the name of the tool: 情绪日记 with the topic 现在的心情 becomes `1. 现在的心情`.
 */
async function addTool(page: Page, step: string, tool: string, topic = '') {
  await column(page, step).getByRole('button', { name: '添加' }).tap()
  if (topic) await page.getByLabel('输入主题').fill(topic)
  await page.getByLabel('搜索模型').fill(tool)
  await page.getByRole('button', { name: tool, exact: true }).tap()
  await page.getByRole('button', { name: `1. ${topic || tool}`, exact: true }).waitFor()
}

/**
 * Returns without waiting for a result, because that differs from link to link: an item, a refusal
 * or a question. The first confirmation is for the link, the second for the whole item.
 */
async function addLink(page: Page, step: string, title: string, link: string) {
  await column(page, step).getByRole('button', { name: '添加' }).tap()
  await page.getByLabel('输入主题').fill(title)
  await page.getByRole('button', { name: '关联链接' }).tap()
  await page.getByPlaceholder('请输入链接').fill(link)
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
}

plainWalk(
  'a route of several tools: each opens below the steps and can be moved',
  async ({ phone }) => {
    const page = await phone(people.first)
    await newDocument(page, OWN_ROUTE, '换工作')
    expect(await itemsOf(page, '第一步')).toEqual(['1. 九步梳理'])

    await addTool(page, '第一步', '情绪日记', '现在的心情')
    await page.getByText('情绪日记').first().waitFor()
    expect(await itemsOf(page, '第一步')).toEqual(['1. 现在的心情', '2. 九步梳理'])
    await press(page, '1. 现在的心情', '移至')
    // The step also has a button of that name in the route itself; the last one is the choice that
    // was just opened.
    await page.getByRole('button', { name: '2. 第二步' }).last().tap()
    // Puts the third step before the second. From here on 第三步 has the number 2, which is checked
    // after the reload.
    await press(page, '3. 第三步', '前移')
    await expect.poll(() => itemsOf(page, '第二步')).toEqual(['1. 现在的心情'])
    await page.reload()
    await expect.poll(() => itemsOf(page, '第二步')).toEqual(['1. 现在的心情'])
    await page.getByRole('button', { name: '2. 第三步', exact: true }).waitFor()

    // When another step goes, the document that shows stays the marked one.
    await page.getByRole('button', { name: '1. 现在的心情', exact: true }).tap()
    await press(page, '1. 第一步', '删除')
    await page.getByRole('button', { name: '确定' }).tap()
    await page.getByText('已删除').waitFor()
    // The deleted step stood before the shown document, so everything behind it moved up; the mark
    // must follow the document and not its old place.
    await page.locator('[aria-current]', { hasText: '现在的心情' }).waitFor()
  },
)

walk('the item that shows stays the marked one where somebody drags it', async ({ phone }) => {
  const page = await phone(people.first)
  // Wide enough for a mouse; the item and its goal are both measured before anything moves.
  await page.setViewportSize({ width: 1280, height: 800 })
  await newDocument(page, OWN_ROUTE, '换工作')
  const from = (await column(page, '第一步').locator('li').boundingBox())!
  const to = (await column(page, '第二步').locator('ol').boundingBox())!
  await page.mouse.move(from.x + 40, from.y + 20)
  await page.mouse.down()
  // Moved in twenty small steps, so that the page sees a drag on its way and not a jump to its
  // end.
  await page.mouse.move(to.x + 40, to.y + 20, { steps: 20 })
  await page.mouse.up()
  await expect.poll(() => itemsOf(page, '第二步')).toEqual(['1. 九步梳理'])
  await page.locator('li [aria-current]', { hasText: '九步梳理' }).waitFor()
})

walk(
  'links stand in a route: documents of ours open in it, sites only after a question',
  async ({ phone, stand }) => {
    const page = await phone(people.first)
    await newDocument(page, 300113, '为什么')
    await write(page, page.locator('[data-k]').first(), '到底')
    await saved(page, '到底')
    // Both addresses are kept: this one is linked below, the later one is the route that must
    // refuse itself.
    const document = page.url()
    await newDocument(page, OWN_ROUTE, '换工作')
    const own = page.url()
    const area = page.locator('[data-k]').first()

    // The link takes it for another kind, which would keep other words.
    await addLink(page, '第二步', '问题', document.replace('/project', '/zuhe'))
    await page.getByRole('button', { name: '1. 问题', exact: true }).waitFor()
    await area.getByText('到底').waitFor()
    await addLink(page, '第二步', '它自己', own)
    await page.getByText('拓扑不能放进它自己').waitFor()
    await addLink(page, '第二步', '外面', 'https://example.com/a%20b?x=1')
    await page.getByText('安全提示').waitFor()
    // The address is shown as it was entered, with `%20` left as it is.
    await page.getByText('离开Moravel，去往：https://example.com/a%20b?x=1。').waitFor()
    await page.getByRole('button', { name: '取消' }).tap()
    // The newest stands on top. The refused link to the route itself still has its item; what is
    // refused is opening it.
    expect(await itemsOf(page, '第二步')).toEqual(['1. 外面', '2. 它自己', '3. 问题'])
    // Whoever cancels the question stays in the route.
    expect(page.url()).toBe(own)

    // Published with it: only what others can't read yet is asked about.
    const { token = '' } = await sessionOf(page)
    const id = new URL(document).searchParams.get('id')!
    const hidden = { token, id, isDraft: 'true' }
    // Hides the linked document directly at the back end, without the page knowing, hence the
    // reload after it.
    await callServer(stand.url, '/kestweb/cms/news/put', hidden)
    await page.reload()
    await page.getByRole('button', { name: '分享', exact: true }).tap()
    // The route is public at first, so this tap makes it private, and the next one public again.
    // The question comes with the second.
    await page.getByRole('switch').tap()
    await page.getByText('表格已设为私密').waitFor()
    await page.getByRole('switch').click() // a second tap so soon wouldn't turn it back
    // Three items stand in the route, but one of them is a document that others can't read, so the
    // number is 1.
    await page.getByText('这里还关联了1份别的文档，也一起公开吗？').waitFor()
    await page.getByRole('button', { name: '确定' }).tap()
    await page.getByText('表格已设为公开').waitFor()
    await page.getByRole('button', { name: '取消' }).tap()
    const friend = await phone(people.second, await linkTo(page))
    await friend.getByRole('button', { name: '1. 外面', exact: true }).waitFor()
    await friend.getByRole('button', { name: '3. 问题', exact: true }).tap()
    await friend.locator('[data-k]').first().waitFor()
  },
)

walk('the link of a single item opens its document to a friend', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, OWN_ROUTE, '换工作')
  await press(page, '1. 九步梳理', '复制链接')
  await page.getByText('链接已复制').waitFor()
  const link = new URL(await page.evaluate(() => navigator.clipboard.readText()))
  // The host is cut off; path and query have to be enough to find the single item.
  const friend = await phone(people.second, link.pathname + link.search)
  await friend.locator('[data-k]').first().waitFor()
})

walk(
  'what a friend stored, and no text can be made of, closes no route',
  async ({ phone, stand }) => {
    const page = await phone(people.first)
    const { token = '' } = await sessionOf(page)
    // The second title is an object whose `toString` is a number. Turning it into text throws a
    // TypeError in JavaScript, and the first step must show in spite of that.
    const content = JSON.stringify({ steps: [{ title: '第一步' }, { title: { toString: 1 } }] })
    const audio = `tuopu,${OWN_ROUTE},0,0`
    const route = { token, title: '换工作', audio, content, isDraft: 'true' }
    const made = await callServer<{ id: number }>(stand.url, '/10001/cms/news/put', route)
    await page.goto(`/pages/think/tuopu?id=${made.data.id}&cateId=${OWN_ROUTE}`)
    await column(page, '第一步').waitFor()
  },
)

walk('two people add, move and delete steps at once, and see the same list', async ({ phone }) => {
  const mine = await phone(people.first)
  await newDocument(mine, OWN_ROUTE, '一起走')
  const theirs = await phone(people.second, await linkTo(mine))
  await theirs.locator('[data-k]').first().waitFor()

  // Without a connection the author's changes pile up while the friend changes the same list, so
  // both sides start from the same old state.
  await mine.context().setOffline(true)
  await press(mine, '3. 第三步', '前移')
  await press(mine, '1. 第一步', '插入')
  await mine.getByPlaceholder('请输入主题').fill('我加的')
  await mine.getByRole('button', { name: '确定' }).tap()
  await press(theirs, '2. 第二步', '编辑')
  await theirs.getByPlaceholder('请输入主题').fill('改过的')
  await theirs.getByRole('button', { name: '确定' }).tap()
  await addTool(theirs, '第三步', '五问到底')
  // Now the two sets of changes meet, and neither may undo the other.
  await mine.context().setOffline(false)

  const steps = (page: Page) => page.locator('[data-key] > button.step').allTextContents()
  // The author moves 第三步 before 第二步 and inserts a step after the first; the friend renames 第二步.
  // Taken together: 第一步, 我加的, 第三步, 改过的.
  const all = ['1. 第一步', '2. 我加的', '3. 第三步', '4. 改过的']
  for (const page of [mine, theirs]) {
    await expect.poll(() => steps(page)).toEqual(all)
    // The tool was put into the third step while that was being moved elsewhere; it has to go
    // along.
    expect(await itemsOf(page, '第三步')).toEqual(['1. 五问到底'])
  }
})

walk('a route is closed to its reader, and opened again', async ({ phone }) => {
  const mine = await phone(people.first)
  await newDocument(mine, OWN_ROUTE, '搬家')
  const theirs = await phone(people.second, await linkTo(mine))
  await theirs.locator('[data-k]').first().waitFor()
  // Flips the switch and waits for the notice, so the caller has to name the state that follows.
  // 取消 merely closes the dialog; the change stands.
  const toggle = async (notice: string) => {
    await mine.getByRole('button', { name: '分享', exact: true }).tap()
    await mine.getByRole('switch').tap()
    await mine.getByText(notice, { exact: true }).waitFor()
    await mine.getByRole('button', { name: '取消' }).tap()
  }
  await toggle('表格已设为私密')
  await theirs.getByText('分享已关闭！').waitFor()
  await theirs.getByRole('button', { name: '确定' }).tap()
  await toggle('表格已设为公开')
  await theirs.getByText('分享已恢复！').waitFor()
  await theirs.getByRole('button', { name: '确定' }).tap()

  // Who comes while it is closed sees it as soon as it is open again.
  await addTool(theirs, '第二步', '五问到底')
  // The friend can write again, and not just read, after the route was opened once more.
  await column(mine, '第二步').getByText('五问到底').waitFor()
  await toggle('表格已设为私密')
  // Added while the friend is shut out, so that there is something new to find afterwards.
  await addTool(mine, '第三步', '五问到底')
  await theirs.reload()
  await theirs.getByText('分享已关闭！').waitFor()
  await theirs.getByRole('button', { name: '确定' }).tap()
  await toggle('表格已设为公开')
  await theirs.getByText('分享已恢复！').waitFor()
  await theirs.getByRole('button', { name: '确定' }).tap()
  await theirs.locator('[data-k]').first().waitFor()
  // What its author added meanwhile is open to the same people, to write in.
  await column(theirs, '第三步').getByRole('button', { name: '1. 五问到底' }).tap()
  await theirs.getByLabel('标题').last().waitFor()
  await write(theirs, theirs.locator('[data-k*="_td1_"]').first(), '一起搬')
})

walk('an assembly line is explained, kept and handed on', async ({ phone }) => {
  const page = await phone(people.first)
  await page.goto('/pages/myAssemblyLine/index')
  await page.getByRole('button', { name: '+ 创建定理' }).tap()
  await page.getByPlaceholder('请输入定理名称').fill('先想后做')
  await page.getByRole('button', { name: '确定' }).tap()
  await page.waitForURL('**/pages/think/tuopu*')
  await page.getByRole('button', { name: '保存我的定理' }).tap()
  // Without an explanation it isn't saved; the walk writes one and tries again.
  await page.getByText('请输入教程内容').waitFor()
  await page.getByRole('textbox', { name: '定理教程' }).tap()
  // Bold is switched on before typing, so the words come out as `strong`, which is looked for
  // after the reload and at the friend's.
  await page.getByRole('button', { name: '加粗' }).tap()
  await page.keyboard.type('每步只做一件事')
  await page.getByRole('switch').tap()
  await page.getByRole('button', { name: '保存我的定理' }).tap()
  await page.getByText('保存到我的定理').waitFor()
  await page.reload()
  await page.locator('strong', { hasText: '每步只做一件事' }).waitFor()
  expect(await itemsOf(page, '准备')).toEqual(['1. 九步梳理'])

  await page.getByRole('button', { name: '编辑', exact: true }).tap()
  await page.getByRole('button', { name: '分享我的定理' }).tap()
  await page.getByText('链接已复制').waitFor()
  const link = await page.evaluate(() => navigator.clipboard.readText())
  const theirs = await phone(people.second, link)
  await theirs.locator('strong', { hasText: '每步只做一件事' }).waitFor()
})

walk('what a book taught goes along into the next step', async ({ phone }) => {
  const page = await phone(people.admin)
  const asked: string[] = []
  // Listens in on every socket of the page. With a handler of its own, a message is no longer
  // passed on by Playwright, so it has to be sent to the server by hand; what the server answers
  // still goes through. This must be set up before the page opens a connection.
  await page.routeWebSocket(/.*/, (line) => {
    const relay = line.connectToServer()
    line.onMessage((message) => {
      asked.push(String(message))
      relay.send(message)
    })
  })
  await newDocument(page, 198665, '移栽')
  await write(page, page.locator('[data-k="s2-0_td11"]'), '根要带土')
  await key(page, '完成').tap()
  // The next step takes the words from the storage, so they have to be there before it is opened.
  await expect
    .poll(() => page.evaluate(() => JSON.stringify(Object.entries(localStorage))))
    .toContain('我的理解是【根要带土，】')

  await page.getByRole('button', { name: '1. 独自深想', exact: true }).tap()
  await page.getByRole('button', { name: 'AI填写' }).first().tap()
  await page.getByLabel('描述', { exact: true }).fill('想换部门')
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByRole('button', { name: '开始', exact: true }).tap()
  // What counts is what was sent, not what came back: the words of the first step must be in the
  // question.
  await expect.poll(() => asked.join(), { timeout: 15_000 }).toContain('根要带土')
})

walk('a route inside a route shows below each tab what belongs to it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, OWN_ROUTE, '换工作')
  await addTool(page, '第一步', '自己排的路线')
  const heading = (name: string) => page.getByRole('heading', { name, exact: true })
  // The inner route brings a first item of its own, and its document shows at once.
  await heading('九步梳理').waitFor()
  await page.getByText('第二步', { exact: true }).tap()
  await page.getByRole('button', { name: '放进一个工具或链接' }).tap()
  await page.getByLabel('搜索模型').fill('情绪日记')
  await page.getByRole('button', { name: '情绪日记', exact: true }).tap()
  await heading('情绪日记').waitFor()
  // Back to the first tab: the document added under the second must not stay there in its place.
  await page.getByText('第一步', { exact: true }).tap()
  await heading('九步梳理').waitFor()
})

walk('a place for a game is filled by chance', async ({ phone }) => {
  const page = await phone(people.first)
  await page.goto('/pages/modeIndex/index?modeId=300223&cateId=122322')
  await page.getByRole('button', { name: '流水说', exact: true }).tap()
  await page.getByRole('button', { name: '1. 挑一个游戏' }).tap()
  await page.getByRole('button', { name: '随机游戏' }).tap()
  const drawn = page.getByRole('dialog').locator('.draw .button').nth(1)
  // The draw is random, so its name is read before the tap that leaves the page, and compared with
  // the item afterwards.
  const game = await drawn.innerText()
  await drawn.tap()
  await page.waitForURL((url) => !url.pathname.includes('tuopu'))
  // The game opened on a page of its own; going back leads to the route, where it now fills the
  // place.
  await page.goBack()
  expect(await itemsOf(page, '玩一局')).toEqual([`1. ${game}`])
  await press(page, `1. ${game}`, '编辑')
  await page.getByPlaceholder('请输入主题').fill('周五晚上')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect.poll(() => itemsOf(page, '玩一局')).toEqual(['1. 周五晚上'])
})

walk('two people choose a game for the same place, and both games stay', async ({ phone }) => {
  const mine = await phone(people.first, '/pages/modeIndex/index?modeId=300223&cateId=122322')
  await mine.getByRole('button', { name: '流水说', exact: true }).tap()
  await mine.getByRole('button', { name: '1. 挑一个游戏' }).waitFor()
  const theirs = await phone(people.second, await linkTo(mine))
  // Both open the choice while the place is still empty, so neither knows of the other's game.
  for (const page of [mine, theirs]) await page.getByRole('button', { name: '1. 挑一个游戏' }).tap()
  for (const [page, game] of [
    [mine, '一起进化'],
    [theirs, '融化网'],
  ] as const) {
    await page.getByRole('button', { name: game, exact: true }).first().tap()
    await page.waitForURL('**/pages/game/**')
  }
  await mine.goBack()
  // The second game stands behind the first instead of replacing it. It comes from the other
  // phone, hence the poll.
  await expect.poll(() => itemsOf(mine, '玩一局')).toEqual(['1. 一起进化', '2. 融化网'])
  await mine.getByRole('button', { name: '2. 融化网' }).tap()
  await mine.getByText('1.已知的东西').waitFor()
})
