/*
 * Walks browser pages through buying and reading: a course with its lesson notes, a course in the
 * study catalogue and an e-book. `phone` opens a page for one of `people`, and the steps then run
 * strictly in order, since a purchase decides what later pages show. Waiting for a text or button
 * marks a step as finished. Where the screen alone proves too little, the walks ask the server for
 * stored notes or compare document ids in the address.
 */
import { expect } from 'vitest'
import { handedOut } from './parts/documents'
import { callServer, people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * Only the fields the checks look at. The server's answer is cast to this shape, so nothing
 * verifies it at run time.
 */
interface Stored {
  id: number
  title: string
  categoryId: number
  isDraft: boolean
}

walk(
  'a note beside a book, and one on a lesson of a course that is bought from the balance',
  { timeout: 90_000 },
  async ({ phone, stand }) => {
    const page = await phone(people.admin, '/pages/quality/reader?bkid=1404101&id=880101')
    const { token, uid } = await sessionOf(page)
    // Asks the server directly with the page's own session, so the checks see what is stored and
    // not what the page happens to show. An answer without a result becomes an empty list, which
    // then fails in the comparison.
    const listOf = async (fields: Record<string, string | number>) => {
      const path = '/10001/cms/news/list/v2'
      const query = { token: token!, uid: uid!, ...fields }
      const answer = await callServer<{ result: Stored[] } | null>(stand.url, path, query)
      return answer.data?.result ?? []
    }
    await page.getByText('半夜三点醒过来的人').waitFor()
    await page.getByRole('button', { name: '笔记', exact: true }).click()
    await page.getByRole('button', { name: '新建笔记' }).click()
    await page.getByPlaceholder('请输入笔记名称').fill('小桌子')
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByRole('dialog', { name: '读书笔记' }).getByText('让我停下来的一句').waitFor()
    expect(await listOf({ categoryId: 195231 })).toMatchObject([{ title: '小桌子', isDraft: true }])

    await page.goto('/pages/quality/notelist')
    // The pattern fits the menu of 小桌子 as well as that of 一张小桌子, so the same locator works before
    // and after the renaming.
    await page.getByRole('button', { name: /桌子的菜单/ }).click()
    await page.getByText('编辑').click()
    await page.getByPlaceholder('流水主题，可不填，直接点确定').fill('一张小桌子')
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByText('一张小桌子').waitFor()
    await page.getByRole('button', { name: /桌子的菜单/ }).click()
    await page.getByText('删除').click()
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByText('暂无笔记').waitFor()
    // Deleting clears the page's list, but the note is still expected under category 195232, with
    // the title it was given last.
    expect(await listOf({ categoryId: 195232 })).toMatchObject([{ title: '一张小桌子' }])

    await page.goto('/pages/class/zhou?id=3906100')
    await page.getByRole('button', { name: '把大目标放进一个星期' }).click()
    await page.getByRole('button', { name: '购买', exact: true }).click()
    await page.getByText('直接购买').click()
    await page.getByText('支付成功').waitFor()
    await page.getByRole('button', { name: /第二课/ }).click()
    await page.getByText('人们做计划').waitFor()
    // The note is opened twice on purpose: the second time must find the first note again. The
    // exact list of one title below would fail on a duplicate.
    for (const _ of [1, 2]) {
      await page.getByRole('button', { name: '记笔记' }).click()
      const note = page.getByRole('dialog', { name: '课堂笔记' })
      await note.getByText('最想记住的').waitFor()
      await note.getByRole('button', { name: '关闭' }).first().click()
    }
    const notes = await listOf({ categoryId: 102500, keywords: '3906122' })
    expect(notes.map(({ title }) => title)).toEqual(['第二课：数一数你的星期——Moravel'])

    // A document that belongs to a lesson sells its course, too.
    const study = `/pages/think/zuhe?id=${notes[0]!.id}&cateId=151706&pid=106532&from=edu`
    // `notes[0]!` is sound because the equality above has just proved that there is exactly one
    // note.
    await page.goto(`${study}&lsid=3906132`)
    await page.getByText('购买课程后才能查看，是否购买？').waitFor()
    await page.getByRole('button', { name: '购买', exact: true }).click()
    await page.getByText('支付成功').waitFor()
    await page.getByText('经验写得太大，就用不上').waitFor()
  },
)

walk(
  'a course in the study catalogue: its series is bought, and each lesson has a page of one’s own',
  async ({ phone }) => {
    const page = await phone(people.admin, '/pages/mybooks/index')
    // Limits a search to the page with both classes, as Playwright refuses to act on a locator
    // that matches several elements.
    const shown = page.locator('.page.shown')
    await page.getByRole('button', { name: '创新素养锦囊' }).click()
    await page.getByRole('button', { name: '课程' }).click()
    await page.getByRole('button', { name: /^拆开/ }).click()
    await shown.getByText('数一数你的星期').click()
    await page.getByText('请先购买课程').waitFor()
    await page.getByRole('button', { name: '取消' }).click()
    // Kept so that the very same course can be opened again once it is paid.
    const course = page.url()

    await page.goto('/pages/goods/detail2?id=1404210')
    await page.getByRole('button', { name: '立即购买' }).click()
    const buy = page.getByRole('dialog').getByRole('button', { name: '立即购买' })
    // `count()` does not wait, so without this the check for zero would pass before the dialog is
    // there.
    await buy.waitFor()
    // A second one would be paid for nothing.
    expect(await page.getByText('购买数量').count()).toBe(0)
    await buy.click()
    await page.getByRole('button', { name: '提交订单' }).click()
    await page.getByText('支付成功').waitFor()

    await page.goto(course)
    await shown.getByRole('button', { name: '已购买' }).waitFor()
    await shown.getByText('数一数你的星期').click()
    await shown.getByText('人们做计划').waitFor()
    await shown.getByRole('button', { name: '七彩想象' }).waitFor()
    const study = new URL(page.url()).searchParams.get('id')
    await page.goBack()
    await shown.getByText('数一数你的星期').click()
    await shown.getByText('人们做计划').waitFor()
    // Opening the lesson again must lead to the same document, not to a new one.
    expect(new URL(page.url()).searchParams.get('id')).toBe(study)

    // A friend reads what was written about the lesson, also without buying that.
    await page.getByRole('button', { name: '分享', exact: true }).first().tap()
    await page.getByRole('switch').tap()
    await page.getByText('表格已设为公开').waitFor()
    await page.getByRole('dialog').getByRole('button', { name: '分享', exact: true }).tap()
    const friend = await phone(people.second, '/pages/index/index')
    await friend.goto(await handedOut(page))
    await friend.getByText('购买课程后才能查看，是否购买？').waitFor()
    await friend.getByRole('button', { name: '取消' }).tap()
    await friend.getByText('购买课程后才能查看，是否购买？').waitFor({ state: 'hidden' })
    // Gives a late redirect time to happen, so that the unchanged id below means the friend really
    // stays on the document.
    await friend.waitForTimeout(300)
    expect(new URL(friend.url()).searchParams.get('id')).toBe(study)
  },
)

walk('an e-book: bought, searched, and read across the border of its parts', async ({ phone }) => {
  const page = await phone(people.first, '/pages/mybooks/index')
  const shown = page.locator('.page.shown')
  await page.getByRole('button', { name: '写一本自己的书' }).click()
  await page.getByRole('button', { name: '是', exact: true }).click()
  await page.getByRole('button', { name: '立即购买' }).click()
  await page.getByText('直接购买').click()
  await page.getByText('支付成功').waitFor()

  await page.goto('/pages/mybooks/detail/detail?id=1404103')
  await page.getByText('已更新2章').waitFor()
  await page.getByPlaceholder('搜索').fill('三百字')
  await page.getByRole('button', { name: '每天三百字' }).click()
  await page.getByText('一本小书是三万字').waitFor()
  await page.getByRole('button', { name: '下一节' }).click()
  await shown.getByText('第二篇 写完').waitFor()
  for (const name of ['删掉最得意的那一段', '装订，送人']) {
    // Each heading is awaited before the next click, so a section that is skipped or loaded twice
    // is noticed.
    await page.getByRole('button', { name: '下一节' }).click()
    await shown.getByRole('heading', { name }).waitFor()
  }
  // One step past the end must give a message.
  await page.getByRole('button', { name: '下一节' }).click()
  await page.getByText('已是最后一节').waitFor()
})
