/*
 * Walks through what people do with each other's writing: likes, comments, tips, feedback, sparks
 * and following. Where two people are involved, each has a page from `phone`, and the second one
 * is opened after the first has acted, so that it loads with the result already there. What a page
 * shows is mostly checked on the page itself, but likes are also read from the server and the tip
 * from the purse. Several walks reload or go back on purpose, to see that drafts, likes and lists
 * outlast it.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { callServer, people, sessionOf } from './stand'
import { purseOf } from './parts/accounts'
import { plainWalk, walk } from './walk'

/**
 * The title is matched as a part of the card's text, so it must be found in one card only, or a
 * tap on it fails.
 */
const card = (page: Page, title: string) => page.locator('.grid article', { hasText: title })
const heart = (page: Page, title: string) => card(page, title).getByRole('button', { name: '点赞' })

interface User {
  ext: Record<string, unknown>
}

plainWalk(
  'likes given on several pages all stay, and so do the other settings',
  async ({ phone, stand }) => {
    const page = await phone(people.first, '/pages/square/energy')
    const { token = '' } = await sessionOf(page)
    // Asks the server with the page's own token, so the check rests on what was stored and not on
    // what the page draws.
    const read = async () =>
      (await callServer<User>(stand.url, '/kestweb/user/detail', { token })).data.ext
    const before = await read()

    await heart(page, '慢三分钟的表').tap()
    await card(page, '慢三分钟的表').getByRole('button', { name: '老周修表' }).tap()
    // The list stays in the document below the person's page, so the last visible page is the one
    // just opened.
    const mine = page.locator('.page:visible').last()
    await mine.locator('article', { hasText: '不会走的钟' }).getByLabel('点赞').tap()
    await page.goBack()
    await heart(page, '七个学生的运动会').tap()
    // Counts the runs of digits, so a value like "12,34,56" gives 3. Before anything is stored
    // there is no match and the result is undefined, which keeps the poll going. A like that
    // overwrote an earlier one would leave fewer than 3.
    await expect.poll(async () => String((await read()).myzanstr).match(/\d+/g)?.length).toBe(3)
    // What was there before must still be there with the same values; new keys beside it are
    // allowed.
    expect(await read()).toMatchObject(before)

    await page.reload()
    for (const title of ['慢三分钟的表', '七个学生的运动会'])
      await expect.poll(() => heart(page, title).getAttribute('aria-pressed')).toBe('true')
    // A second tap takes it back.
    const count = Number(await heart(page, '慢三分钟的表').innerText())
    // The number was read with the heart pressed, so taking the like back lowers it by one: 8
    // would become 7.
    await heart(page, '慢三分钟的表').tap()
    await expect.poll(() => heart(page, '慢三分钟的表').innerText()).toBe(String(count - 1))
  },
)

walk('a comment is refused, said better, and found by the author', async ({ phone }) => {
  const reader = await phone(people.second, '/pages/square/energy')
  await card(reader, '我妈说“你忙你的”').locator('.open').tap()
  await reader.getByRole('button', { name: '发表回复' }).tap()
  const field = reader.getByRole('textbox', { name: '回复内容' })
  await field.fill('去算命吧')
  await reader.getByRole('button', { name: '发布' }).tap()
  await reader.getByText('含有宗教词汇：算命').waitFor()
  // What was typed outlives a closed page.
  await reader.reload()
  await reader.getByRole('button', { name: '发表回复' }).tap()
  expect(await field.inputValue()).toBe('去算命吧')
  // The leading 匿 asks for a comment without a name: the author finds it below under 微信用户. The
  // word that was refused is gone, so this one passes.
  await field.fill('匿 我妈也是这样挂电话的')
  await reader.getByRole('button', { name: '发布' }).tap()
  await reader.getByText('我妈也是这样挂电话的').waitFor()

  const author = await phone(people.first, '/pages/message/index')
  await author.locator('.new', { hasText: '你的反馈有新回复' }).tap()
  await author.waitForURL('**/pages/wenDetail/index?**bottom=1')
  const comment = author.locator('article article', { hasText: '我妈也是这样挂电话的' })
  await comment.getByText('微信用户').waitFor()
  // Runs inside the page, so it can't use anything from the walk. The upper edge must lie more
  // than 100 pixels above the lower end of the window: in one 844 high, above 744. It is polled
  // because scrolling there takes a moment.
  const isInSight = (one: Element) => one.getBoundingClientRect().top < innerHeight - 100
  await expect.poll(() => comment.evaluate(isInSight)).toBe(true)
  expect(await comment.innerText()).not.toContain('周一鸣')

  // An answer that turns out to be meant for everybody.
  await comment.getByRole('button', { name: '回复' }).tap()
  await author.getByRole('button', { name: '改为新的评论' }).tap()
  await author.getByRole('textbox', { name: '回复内容' }).fill('谢谢大家')
  await author.getByRole('button', { name: '发布' }).tap()
  // A comment of its own doesn't carry the class `reply`; an answer below the other comment would
  // not be found here.
  await author.locator('article article:not(.reply)', { hasText: '谢谢大家' }).waitFor()
})

walk('a tip reaches the author with its message', async ({ phone }) => {
  const reader = await phone(people.first, '/pages/square/energy')
  await card(reader, '把书变薄以后').locator('.open').tap()
  await reader.getByRole('button', { name: '打赏' }).tap()
  await reader.getByLabel('其它金额').fill('-5')
  await reader.getByRole('button', { name: '确认' }).tap()
  await reader.getByText('请输入合法数字').waitFor()
  // Without `exact`, 5元 would also match a longer sum that ends in it, such as 15元.
  await reader.getByRole('radio', { name: '5元', exact: true }).tap()
  await reader.getByLabel('留言').fill('请小方喝茶')
  // The button's name carries the sum, so finding it shows that the choice has replaced the
  // refused -5.
  await reader.getByRole('button', { name: '打赏 5 元' }).tap()
  await reader.getByText('支付成功').waitFor()

  const author = await phone(people.second, '/pages/message/index')
  await author.getByText('林小满 打赏了你的文章【把书变薄以后】并留言：请小方喝茶').tap()
  await author.waitForURL('**/pages/my/fenxiao')
  // This counts on a purse that was empty before and receives the whole 5.
  expect((await purseOf(author)).balance).toBe(5)
})

walk('feedback longer than the page goes out at the first tap', async ({ phone }) => {
  const page = await phone(people.first, '/pages/post/add')
  // Sixty lines of seven characters, line break included, make 420 characters and push the button
  // far down. It is tapped once, so a tap that got lost would leave the message below missing.
  await page.getByRole('textbox', { name: '反馈内容' }).fill('图片不见了。\n'.repeat(60))
  await page.getByRole('button', { name: '提交反馈' }).tap()
  await page.getByText('反馈提交成功！').waitFor()
})

plainWalk('feedback with a picture reaches the makers, and nobody else', async ({ phone }) => {
  const page = await phone(people.first, '/pages/my/index')
  await page.getByText('帮助反馈').tap()
  await page.getByRole('button', { name: '意见反馈' }).tap()
  await page.getByRole('textbox', { name: '反馈内容' }).fill('保存以后图片不见了')
  // Listening starts before the tap that opens the chooser, as the event could otherwise pass
  // unseen; it is awaited further down.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加', exact: true }).tap()
  await page.getByText('添加截图').tap()
  await page.getByText('从手机相册选择').tap()
  // A relative path is looked up from the folder the walks are run in, so that has to be the
  // project's root.
  await (await chooser).setFiles('public/static/image/logo.png')
  // The picture must have its tile before the form is sent, or the feedback could go out without
  // it.
  await page.locator('.tile img').first().waitFor()
  await page.getByRole('button', { name: '提交反馈' }).tap()
  await page.getByText('反馈提交成功！').waitFor()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.locator('.columns').getByText('保存以后图片不见了').waitFor()

  const stranger = await phone(people.second, '/pages/post/index')
  await stranger.getByText('还没有留言').waitFor()
  const maker = await phone(people.admin, '/pages/post/index')
  await maker.locator('.columns').getByText('保存以后图片不见了').tap()
  await maker.getByRole('button', { name: '发表回复' }).tap()
  await maker.getByRole('textbox', { name: '回复内容' }).fill('收到，这周修好')
  const told = maker.waitForResponse('**/userIm/sendmessage')
  await maker.getByRole('button', { name: '发布' }).tap()
  // The notice has been sent once this answer is in; going to the messages earlier could find
  // none.
  await told
  await maker.getByText('共 1 条回复').waitFor()

  await page.goto('/pages/message/index')
  const notice = page.locator('.new', { hasText: '你的反馈有新回复' })
  await notice.tap()
  await page.getByText('收到，这周修好').waitFor()
  await page.goBack()
  // Reading the notice and coming back leaves it in the list, still marked as new, until the list
  // is cleared.
  expect(await notice.count()).toBe(1)
  await page.getByRole('button', { name: '清空' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('已清空').waitFor()
  await page.reload()
  await page.getByText('无消息').waitFor()
})

walk('a spark is struck, and the thought goes on as a document', async ({ phone }) => {
  const page = await phone(people.first, '/pages/huohua/index')
  await page.getByRole('button', { name: '碰一碰' }).tap()
  await page.getByText('新的火花碰撞').waitFor()
  const prompts = page.locator('.prompt')
  // A set drops repeated texts, so two equal prompts among the four would leave 3.
  expect(new Set(await prompts.allTextContents()).size).toBe(4)
  // Starts on ring 1 and taps eight times, which ends on ring 9, where the button is disabled.
  for (let ring = 1; ring < 9; ring += 1) await page.getByRole('button', { name: '下一圈' }).tap()
  await page.getByText('第 9 圈').waitFor()
  expect(await page.getByRole('button', { name: '下一圈' }).isDisabled()).toBe(true)
  const before = await prompts.first().textContent()
  await prompts.first().tap()
  await page.getByText('换一个').tap()
  await expect.poll(() => prompts.first().textContent()).not.toBe(before)
  const own = page.getByRole('textbox', { name: '自定义维度' })
  await prompts.first().tap()
  await page.getByText('手动输入').tap()
  await own.fill('钱\n路程\n睡眠')
  await page.goBack() // a slip of the finger
  await prompts.first().tap()
  await page.getByText('手动输入').tap()
  expect(await own.inputValue()).toBe('钱\n路程\n睡眠')
  // Closes the input without using the draft, so the board remembered below isn't changed by it.
  await page.getByRole('button', { name: '取消' }).tap()
  await page.getByRole('textbox', { name: '记录灵感' }).fill('把会议桌撤了\n站着说')
  const board = await prompts.allTextContents()
  await page.reload()
  await expect.poll(() => prompts.allTextContents()).toEqual(board)
  await page.getByRole('button', { name: 'Moravel' }).tap()
  await page.waitForURL('**/pages/think/zuhe?**')
  const thought = page.locator('.study').first()
  await thought.getByText('把会议桌撤了').waitFor()

  // A sentence that is added joins it.
  await page.getByRole('button', { name: '添加学习内容' }).tap()
  // The caret must stand behind the last words first, so that what is typed continues 站着说 and
  // doesn't land elsewhere.
  await page.getByRole('dialog', { name: '添加' }).locator('.ql-editor').press('End')
  await page.keyboard.type('，一次十五分钟')
  await page.getByRole('button', { name: '确定' }).tap()
  await thought.getByText('站着说，一次十五分钟').waitFor()
  await thought.getByText('把会议桌撤了').waitFor()
})

walk('back from somebody’s page, lists show what was done there', async ({ phone }) => {
  const page = await phone(people.first, '/pages/square/energy')
  // Looked up anew at each use, so the same name means the person's page at one step and the list
  // at the next.
  const front = page.locator('.page.shown')
  await card(page, '慢三分钟的表').getByRole('button', { name: '老周修表' }).tap()
  // `exact` is needed, because 关注 is also a part of 已关注, the label it turns into.
  await front.getByRole('button', { name: '关注', exact: true }).tap()
  await front.getByText('已关注').waitFor()
  await page.goto('/pages/daka/groupMembers?from=myfav')
  await front.getByText('老周修表').tap()
  await front.getByText('已关注').tap()
  await front.getByRole('button', { name: '关注', exact: true }).waitFor()
  // The list was loaded while the person was still followed, so it has to notice the change on the
  // way back.
  await page.goBack()
  await front.getByText('还没有关注的人').waitFor()
})
