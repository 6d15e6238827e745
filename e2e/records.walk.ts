/*
 * Walks through the list of a person's records: labels, pins, the bin, new and renamed entries,
 * deleting several, and two phones that edit the same thing. Steps are taken on the page through
 * `card`, `choose` and `longPress`, and read back with `titles`. Where the screen alone can't
 * prove a change, `storedRecord` asks the back end with a login of its own. Records are found by
 * their title, so a walk that renames one has to look for the new name afterwards.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { callServer, logIn, people, untilKept } from './stand'
import { walk } from './walk'

interface Listed {
  title: string
  tags: string
  keywords: string
  categoryId: number
  descript: string
}

/** What the back end holds of the person's record of that title. */
async function storedRecord(url: string, title: string): Promise<Listed | undefined> {
  // Logs in anew on each call and as the first person, so it can't be used for records of the
  // second.
  const { token, uid } = await logIn(url, people.first)
  const list = await callServer<{ result: Listed[] }>(url, '/10001/cms/news/list/v2', {
    token,
    uid,
  })
  // The first record with exactly this title, or undefined if there is none; hence the `?.` where
  // it's called.
  return list.data.result.find((record) => record.title === title)
}

const titles = (page: Page) => page.locator('.record .title').allTextContents()
/**
 * Matches a part of the text, unlike `storedRecord`: a title contained in another record would
 * find both, and a tap would then fail.
 */
const card = (page: Page, title: string) => page.locator('.record', { hasText: title })

async function choose(page: Page, title: string, action: string) {
  await card(page, title).getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('menuitem', { name: action, exact: true }).tap()
}

/** A finger that rests on something. */
async function longPress(page: Page, name: string) {
  const tab = page.getByRole('tab', { name, exact: true })
  // The event that a long press ends in is sent directly, so no time has to be spent holding the
  // finger down.
  await tab.dispatchEvent('contextmenu')
}

const moving = '周末搬家怎么安排'

walk('records are put under a label, which may be renamed', async ({ phone, stand }) => {
  const page = await phone(people.first, '/pages/myHome/index')
  await card(page, moving).waitFor()
  await page.getByRole('button', { name: '添加标签' }).tap()
  await page.getByRole('textbox', { name: '添加标签' }).fill('工作')
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByRole('tab', { name: '工作' }).waitFor()

  await choose(page, moving, '编辑')
  await page.getByRole('button', { name: '工作' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('已修改').waitFor()
  await page.getByRole('tab', { name: '工作' }).tap()
  await expect.poll(() => titles(page)).toEqual([moving])

  await longPress(page, '工作')
  await page.getByRole('button', { name: '编辑' }).tap()
  await page.getByRole('textbox', { name: '修改标签' }).fill('公事')
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByRole('tab', { name: '公事' }).waitFor()
  expect(await titles(page)).toEqual([moving])
  // Renaming changes what the tab shows, while the record keeps the name it was filed under. The
  // list above still finds it under the new one.
  expect((await storedRecord(stand.url, moving))?.tags).toBe('工作')
})

walk('after an opening without a network the labels come with it', async ({ phone }) => {
  const page = await phone(people.first, '/pages/myHome/index')
  await page.getByRole('button', { name: '添加标签' }).tap()
  await page.getByRole('textbox', { name: '添加标签' }).fill('搬家')
  await page.getByRole('button', { name: '确定' }).tap()
  const label = page.getByRole('tab', { name: '搬家' })
  await label.waitFor()
  // Makes sure there is something kept to open from before the network is cut.
  await untilKept(page)

  await page.context().setOffline(true)
  await page.reload()
  await page.getByText('没有加载成功').waitFor()
  // Without the network the label is missing, and the failed load is admitted; below it returns by
  // itself, with no further reload.
  expect(await label.count()).toBe(0)
  await page.context().setOffline(false)
  await label.waitFor()
})

walk('a pinned record is thrown away and comes back to its place', async ({ phone, stand }) => {
  const page = await phone(people.first, '/pages/myHome/index')
  await card(page, moving).waitFor()
  // Taken before the record is pinned or deleted, to compare with once it's restored.
  const before = await storedRecord(stand.url, moving)
  await choose(page, moving, '置顶')
  await expect.poll(async () => (await titles(page))[0]).toBe(moving)
  await card(page, moving).getByText('置顶').waitFor()
  // The pin is stored in `descript`. Waiting for it here keeps the deletion from overtaking it.
  await expect.poll(async () => (await storedRecord(stand.url, moving))?.descript).toBe('置顶')

  await choose(page, moving, '删除')
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('已删除').waitFor()
  expect(await titles(page)).not.toContain(moving)

  await page.getByRole('button', { name: '回收站' }).tap()
  const bin = page.locator('[data-page="pages/cycle/index"]')
  await bin.getByText(moving).waitFor()
  // In the bin the record carries no sign of its pin, yet after the return it is first in the list
  // again.
  expect(await bin.getByText('置顶').count()).toBe(0)
  await bin.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('menuitem', { name: '恢复' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('已恢复').waitFor()
  await bin.getByRole('button', { name: '返回' }).tap()

  await expect.poll(async () => (await titles(page))[0]).toBe(moving)
  const { categoryId, keywords } = before!
  // Restoring has to bring back the category and the keywords as they were before the deletion.
  expect(await storedRecord(stand.url, moving)).toMatchObject({ categoryId, keywords })
})

walk(
  'a new record is listed with its tool as soon as the person comes home',
  async ({ phone, stand }) => {
    const page = await phone(people.second, '/pages/myHome/index')
    await page.locator('.record').first().waitFor()
    // Leaves the list first, so that the record below is made while the person is elsewhere.
    await page.getByRole('link', { name: '我的', exact: true }).tap()
    const { token } = await logIn(stand.url, people.second)
    // Sent straight to the server, as another device would: this page learns of it only by asking
    // when the list is opened again.
    await callServer(stand.url, '/10001/cms/news/put', {
      token,
      title: '新的心事流水',
      content: ' ',
      categoryId: 102500,
      descript: '更新',
      audio: 'project,107005,106532,0',
      isDraft: 'true',
    })
    await page.getByRole('link', { name: '我的家' }).tap()
    const record = card(page, '新的心事流水')
    await record.getByText('刚刚').waitFor()
    await record.locator('.mode', { hasText: '心事流水' }).waitFor()
  },
)

walk('a title changed in its document is the one in the list', async ({ phone }) => {
  const page = await phone(people.second, '/pages/myHome/index')
  await page.locator('.record .open').first().tap()
  const title = page.locator('.page.shown').getByRole('textbox', { name: '标题', exact: true })
  // The document sends its last change while the list is shown again.
  await page.route('**/cms/news/put', async (route) => {
    await new Promise((done) => setTimeout(done, 500))
    await route.continue()
  })
  // An empty field means the document hasn't loaded; text filled in then could be overwritten by
  // the title that arrives.
  await expect.poll(() => title.inputValue()).not.toBe('')
  // The wait begins before the change, or a quick answer could be missed. It is awaited after
  // going back, so the list is on screen while the request is held for half a second.
  const saved = page.waitForResponse('**/cms/news/put')
  await title.fill('刚改的名字')
  await page.goBack()
  await saved
  await expect.poll(async () => (await titles(page))[0]).toBe('刚改的名字')
  // A list fetched before the change was stored might still arrive and put the old title back, so
  // the title is looked at once more.
  await page.waitForTimeout(300)
  expect((await titles(page))[0]).toBe('刚改的名字')
})

walk('plays are ticked and deleted together', async ({ phone }) => {
  const page = await phone(people.first, '/pages/private/index')
  await page.getByRole('tab', { name: '游戏' }).tap()
  await page.getByRole('button', { name: '批量删' }).tap()
  // With ten titles here, the first eight afterwards must be the third to the tenth.
  const before = await titles(page)
  const boxes = page.locator('.record .open')
  // Ticked from the lower to the upper, so the order of ticking differs from that of the list.
  await boxes.nth(1).tap()
  await boxes.nth(0).tap()
  await page.getByRole('button', { name: '删除（2）' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('已删除').waitFor()
  // The next ones may follow from behind.
  expect((await titles(page)).slice(0, before.length - 2)).toEqual(before.slice(2))
  await page.getByRole('button', { name: '取消' }).tap()
  await page.getByRole('button', { name: '批量删' }).waitFor()
})

walk(
  'saving an older form leaves what another phone changed meanwhile',
  async ({ phone, stand }) => {
    const [page, other] = [
      await phone(people.first, '/pages/myHome/index'),
      await phone(people.first, '/pages/myHome/index'),
    ]
    const agree = (on: Page) => on.getByRole('button', { name: '确定' }).tap()
    await page.getByRole('button', { name: '添加标签' }).tap()
    await page.getByRole('textbox', { name: '添加标签' }).fill('工作')
    await agree(page)
    await page.getByRole('tab', { name: '工作' }).waitFor()
    await choose(page, moving, '编辑')
    // Both forms are open before either is saved, so the first one still holds the old title when
    // it sends its label.
    await choose(other, moving, '编辑')
    await other.getByRole('dialog').getByRole('textbox').fill('搬到河边')
    await agree(other)
    await other.getByText('已修改').waitFor()
    await page.getByRole('button', { name: '工作' }).tap()
    await agree(page)
    await page.getByText('已修改').waitFor()
    // Title from one phone and label from the other: the later save has overwritten neither.
    expect((await storedRecord(stand.url, '搬到河边'))?.tags).toBe('工作')

    const [intro, nick] = ['不超过120字', '请输入昵称']
    for (const one of [page, other]) {
      await one.goto('/pages/my/info')
      await one.getByPlaceholder(intro).waitFor()
    }
    // The same with the profile. The second page loaded before the introduction was changed, and
    // saves only after it.
    for (const [on, field, text] of [
      [other, intro, '下雨天写东西'],
      [page, nick, '小满'],
    ] as const) {
      await on.getByPlaceholder(field).fill(text)
      await on.getByRole('button', { name: '保存' }).tap()
      await on.getByText('编辑成功').waitFor()
    }
    // Opened anew, so the introduction comes from what is stored and not from the old form.
    await page.goto('/pages/my/info')
    await expect.poll(() => page.getByPlaceholder(intro).inputValue()).toBe('下雨天写东西')
  },
)
