/*
 * Takes one person from the application for a base to the verified state, with a second phone in
 * the hands of the administrator. The applicant fills the form from a table of answers and adds a
 * picture, the reviewer accepts while answers get lost, and the server is then asked whether the
 * work was done once. The applicant's token and uid, not the reviewer's, serve these questions.
 */
import { expect } from 'vitest'
import { callServer, loseAnswers, people, sessionOf } from './stand'
import { walk } from './walk'

/**
 * The keys are the placeholders of the form, which the walk uses to find the fields, so both must
 * change together.
 */
const answers = {
  基地名称: '满月小院',
  申请人姓名: '林小满',
  身份证号码: '11010519491231002X',
  具体到县区: '杭州市西湖区',
  经度纬度用逗号间隔: '120.1,30.2',
  '微信号，不是微信名': 'xiaoman',
  联系电话: '13800138001',
  介绍人: '周一鸣',
  介绍人联系方式: '13800138002',
}

walk('who is verified as a base issues certificates of all kinds', async ({ phone, stand }) => {
  const page = await phone(people.first, '/pages/home/index')
  await page.getByText('开设教练基地（个人）').click()
  for (const [placeholder, answer] of Object.entries(answers)) {
    await page.getByPlaceholder(placeholder, { exact: true }).fill(answer)
  }
  await page.getByText('提交认证', { exact: true }).click()
  // Every text is filled in but no picture is there, and that alone must hold back the
  // application.
  await page.getByText('请上传活动现场图片').waitFor()
  await page.getByRole('button', { name: '添加', exact: true }).click()
  // Listening starts before the tap that opens the chooser, and is awaited after it; a later
  // listener could miss the event.
  const choosing = page.waitForEvent('filechooser')
  await page.getByText('从手机相册选择').click()
  await (await choosing).setFiles('public/static/logo.png')
  await page.getByRole('button', { name: '查看', exact: true }).waitFor()
  await page.reload()
  await expect
    .poll(() => page.getByPlaceholder('基地名称', { exact: true }).inputValue())
    .toBe('满月小院')
  await page.getByRole('button', { name: '查看', exact: true }).waitFor()
  await page.getByText('提交认证', { exact: true }).click()
  await page.getByText('请添加管理员微信，申请开通').waitFor()
  await page.getByText('确定', { exact: true }).click()

  const reviewer = await phone(people.admin, '/pages/renzheng/manage')
  await reviewer.getByText('满月小院').click()
  await reviewer.getByText('11010519491231002X').waitFor()
  // Wherever the line breaks, accepting again finishes the work and does nothing twice.
  for (const step of ['apiExtNews/save', 'apiExtUser/modify', 'admin/save', 'yuyueJoin/servered']) {
    // While answers to one path are lost, accepting must end in the network notice. Four passes
    // break the line at four different requests, and the fifth press goes through.
    await loseAnswers(reviewer, `**/user/${step}`, async () => {
      await reviewer.getByRole('button', { name: '通过' }).click()
      await reviewer.getByText('网络不通，请稍后再试').waitFor()
    })
    // A notice left over from this pass would satisfy the next pass's wait at once.
    await reviewer.getByText('网络不通，请稍后再试').waitFor({ state: 'hidden' })
  }
  await reviewer.getByRole('button', { name: '通过' }).click()
  await reviewer.getByText('已通过', { exact: true }).waitFor()

  const { token, uid } = await sessionOf(page)
  const filter = { token: String(token), categoryId: 107904, keywords: String(uid) }
  const list = await callServer<{ totalRow: number }>(stand.url, '/7/cms/news/list/v2', filter)
  // Accepting was pressed five times in all, so a repeated entry would make this count larger than
  // one.
  expect(list.data.totalRow).toBe(1)
  const user = await callServer<{ base: { grade: number } }>(stand.url, '/kestweb/user/detail', {
    token: String(token),
  })
  expect(user.data.base.grade).toBe(2)

  await page.goto('/pages/cert/index')
  for (const kind of ['vuva', '健步教练', '学习教练', '咨询教练', '心理教练', '创新教练']) {
    await page.getByRole('tab', { name: kind, exact: true }).waitFor()
  }
  // Where the back end names no rights, a base is shown the applications that were made to it: none.
  await page.goto('/pages/renzheng/manage')
  await page.getByText(/无权限|这里没有申请/).waitFor()
})
