/*
 * In these walks one person makes something and another, logged in on a separate phone, opens it
 * by the link that linkTo, newTalk or handedOut gives. Several of them also try the bare page
 * address, which ends at the lapsed notice unless the reader is a colleague. Order matters: the
 * author's page moves on with a new document, so an address is read off before the next one is
 * made, and a document's bare address is refused before its link is opened.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { saved, write } from './parts/cells'
import { handedOut, linkTo, newDocument, newSpiral, newTalk } from './parts/documents'
import { callServer, logIn, people } from './stand'
import { walk } from './walk'

const lapsed = '链接已过期，请联系创建者重新分享'
/** 自己排的路线 */
const OWN_ROUTE = 199051
/** 心事流水 */
const DIARY = 107005

walk('a friend opens what a link leads to, and no diary beside it', async ({ phone, stand }) => {
  const mine = await phone(people.first)
  await newDocument(mine, DIARY, '只给自己')
  // Read now, because the next newDocument takes this page elsewhere. The friend tries this
  // address at the end of the walk.
  const diary = new URL(mine.url())
  await newDocument(mine, DIARY, '说给你听')
  await write(mine, mine.locator('.flows .cell').first(), '今天想家')
  await saved(mine, '今天想家')
  await mine.getByRole('button', { name: '分享', exact: true }).first().tap()
  await mine.getByText('收到链接的人能打开并修改这份文档，以及里面公开的文档').waitFor()
  await mine.getByRole('button', { name: '取消' }).tap()
  const link = await linkTo(mine)

  const theirs = await phone(people.second, link)
  await theirs.getByText('今天想家').waitFor()
  // nth counts from zero, so this is the second cell. The first holds the author's words.
  await write(theirs, theirs.locator('.flows .cell').nth(1), '我也是')
  await saved(theirs, '我也是')
  // The reload makes the author's page fetch the document again, so the friend's words must have
  // been stored.
  await mine.reload()
  await mine.getByText('我也是').waitFor()

  await newDocument(mine, OWN_ROUTE, '一起走')
  // The bare address comes first, while no link to this document has been made. The link to the
  // earlier document must not open this one.
  await theirs.goto(mine.url())
  await theirs.getByText(lapsed).waitFor()
  await theirs.goto(await linkTo(mine))
  await theirs.locator('[data-k]').first().waitFor()

  await theirs.goto(diary.pathname + diary.search)
  await theirs.getByText(lapsed).waitFor()
  const { token } = await logIn(stand.url, people.second)
  const { token: own } = await logIn(stand.url, people.first)
  // fields is spread after token, so a call may bring its own. Without one it asks as the friend.
  const ask = (path: string, fields = {}) =>
    callServer<{ info: { organizeId: number } }>(stand.url, `/kestweb/${path}`, {
      token,
      ...fields,
    })
  const id = diary.searchParams.get('id')!
  // The author's token replaces the friend's here, since the friend was just refused this
  // document. The two calls below then use the id with the friend's token, and both must be turned
  // down.
  const { organizeId } = (await ask('cms/news/detail/v2', { token: own, id })).data.info
  expect((await ask('organizeInfo/members', { organizeId })).code).toBe(50000)
  expect((await ask('cms/news/list/v2', { organizeId })).code).toBe(700)
})

walk('what one wrote for oneself opens to others before its link goes out', async ({ phone }) => {
  const mine = await phone(people.first, '/pages/private/index')
  await mine.getByLabel('思考主题').fill('写给自己')
  await mine.getByRole('button', { name: '流水说', exact: true }).tap()
  await mine.locator('[data-k]').first().waitFor()
  await mine.getByRole('button', { name: '分享', exact: true }).first().tap()
  await mine.getByRole('switch').tap()
  await mine.getByText('表格已设为公开').waitFor()
  // The dialog has a button of the same name as the page behind it, so the search is kept inside
  // the dialog.
  await mine.getByRole('dialog').getByRole('button', { name: '分享', exact: true }).tap()
  const theirs = await phone(people.second, await handedOut(mine))
  await theirs.getByText('写给自己').first().waitFor()
})

walk(
  'a company’s document is open to colleagues, and by its link to one more',
  async ({ phone }) => {
    const mine = await phone(people.first, '/pages/home/index')
    const company = mine.locator('.companies li', { hasText: '晨光读书会' })
    await company.getByText('切换').tap()
    // Wait until the switch shows before making the document, which is meant to belong to this
    // company.
    await company.getByText('当前').waitFor()
    await newDocument(mine, DIARY, '书单')
    const { pathname, search } = new URL(mine.url())
    const colleague = await phone(people.second, pathname + search)
    await colleague.locator('[data-k]').first().waitFor()
    // Colleagues hand it on with a link of their own.
    const link = await linkTo(colleague)
    expect(link).not.toBe(await linkTo(mine))
    // The same address that opened for the colleague is refused to somebody outside the company.
    const outsider = await phone(people.admin, pathname + search)
    await outsider.getByText(lapsed).waitFor()
    await outsider.goto(link)
    await outsider.locator('[data-k]').first().waitFor()
    await outsider.goto('/pages/home/index')
    await outsider.getByText('加入公司（邀请码）').first().tap()
    // The key from a link such as ?groupKey=ab12&id=5 is ab12. Entered as an invitation code it
    // must fail: a document's link does not admit anyone to the company.
    await outsider.getByPlaceholder('请输入公司邀请码').fill(/groupKey=(\w+)/.exec(link)![1]!)
    await outsider.getByText('确定', { exact: true }).tap()
    await outsider.getByText('邀请码不正确').waitFor()
  },
)

walk('a talk is for those who got its link', async ({ phone }) => {
  const mine = await phone(people.first)
  const link = await newTalk(mine, '周末去哪')
  // Turns ?groupKey=ab12&id=5 into ?id=5. The pattern needs a parameter after the key; with the
  // key last nothing would be cut.
  const stranger = await phone(people.admin, link.replace(/groupKey=\w+&/, ''))
  await stranger.getByText(lapsed).waitFor()
  const friend = await phone(people.second, link)
  await write(friend, friend.locator('.flows .cell').first(), '去看海')
  // No reload here: the words have to reach the author's open page by themselves.
  await mine.getByText('去看海').waitFor()
})

walk(
  'a spiral that was sent opens its talk, also where the friend begins it',
  async ({ phone }) => {
    const mine = await phone(people.first)
    await newSpiral(mine, 179706, '一起早睡')
    const theirs = await phone(people.second, await linkTo(mine))
    const talk = (page: Page) => page.getByRole('button', { name: '流水说', exact: true }).tap()
    const word = (page: Page, at: number) => page.locator(`[data-k="100000_0_td1_${at}"]`)
    await talk(theirs)
    // The friend writes before the author has opened the talk, so it must come into being from
    // either side and still be one and the same.
    await write(theirs, word(theirs, 1), '十一点才睡')
    await talk(mine)
    await word(mine, 1).getByText('十一点才睡').waitFor()
    await write(mine, word(mine, 2), '我也是')
    await word(theirs, 2).getByText('我也是').waitFor()
  },
)

walk(
  'an album that was sent opens with what was filed in it, and nothing beside it',
  async ({ phone }) => {
    const mine = await phone(people.first)
    await newDocument(mine, DIARY, '只给自己')
    const { pathname, search } = new URL(mine.url())
    await newDocument(mine, 300111, '春天种什么')
    await mine.getByRole('button', { name: '添加到专辑' }).click()
    await mine.getByRole('dialog').getByRole('button', { name: '确定' }).click()
    await mine.getByText('已添加至专辑').waitFor()
    await mine.goto('/pages/private/index')
    await mine.getByRole('tab', { name: '专辑' }).tap()
    await mine.locator('.record', { hasText: '想回头再看的' }).locator('.open').tap()
    await mine.getByText('春天种什么').waitFor()
    // Of a private one others read the list, which says what is closed to them.
    const list = await phone(people.second, await linkTo(mine))
    const entry = list.locator('.cell', { hasText: '春天种什么' })
    await entry.getByText('该内容未公开').waitFor()
    // count does not wait, so it is only meaningful after the notice above has shown that the
    // entry is drawn.
    expect(await entry.getByLabel('打开关联的思考').count()).toBe(0)
    await mine.getByRole('button', { name: '分享', exact: true }).first().tap()
    await mine.getByRole('switch').tap()
    await mine.getByText('表格已设为公开').waitFor()
    await mine.getByRole('button', { name: '取消' }).tap()

    const theirs = await phone(people.second, await linkTo(mine))
    const filed = theirs.locator('.cell', { hasText: '春天种什么' })
    await filed.getByLabel('打开关联的思考').click()
    await theirs.waitForURL('**/pages/think/project*')
    // Nobody is led to write where nothing would be accepted.
    await theirs.getByRole('button', { name: '下载全部表格' }).waitFor()
    expect(await theirs.getByRole('button', { name: '增加表格' }).count()).toBe(0)
    // The diary from the start of the walk stays closed, although the friend has just opened the
    // album and what is filed in it.
    await theirs.goto(pathname + search)
    await theirs.getByText(lapsed).waitFor()
  },
)
