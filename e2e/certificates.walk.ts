/*
 * Follows certificates from the application through the review to the public search, with
 * applicant and administrator on separate phones. The helpers apply and review carry the shared
 * route: apply starts on the list of kinds and ends with the filed application, and review opens
 * what apply has filed and looks for its words. The last walk replaces these by five documents
 * made directly on the server, because its kind of certificate asks for cases.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callServer, loseAnswers, people, sessionOf } from './stand'
import { plainWalk, walk } from './walk'

const kind = (page: Page, title: string) => page.locator('li', { hasText: title })

/** The session once the phone knows where its user works. */
async function settled(page: Page) {
  // groupId is stored some time after the page opens, and reading the session at once could give a
  // request without an organisation.
  await expect.poll(async () => (await sessionOf(page)).groupId).toBeTruthy()
  const { token = '', groupId = '' } = await sessionOf(page)
  return { token, groupId }
}

async function introduce(page: Page, idCard = '11010519491231002X') {
  await page.getByPlaceholder('申请人姓名').fill('林小满')
  await page.getByPlaceholder('申请人身份证号码').fill(idCard)
  await page.getByPlaceholder('微信号，不是微信名').fill('xiaoman')
  await page.getByPlaceholder('联系电话').fill('13800138001')
  await page.getByText('下一步').click()
}

/** From the list of kinds to the filed application; the words typed on the way outlive a reload. */
async function apply(page: Page) {
  await kind(page, '健步教练认证').getByRole('button').click()
  await page.getByText('同意并申请认证').click()
  await page.getByText('校验成功，点确定进行下一步').waitFor()
  await page.getByText('确定', { exact: true }).click()
  // This differs from the default in its last place alone. The weighted sum of the first 17 digits
  // is 167, which leaves 2 when divided by 11, and the standard writes that as X, so a final 1 is
  // wrong.
  await introduce(page, '110105194912310021')
  await page.getByText('身份证号错误').waitFor()
  await page.getByPlaceholder('申请人身份证号码').fill('11010519491231002X')
  await page.reload()
  await expect
    .poll(() => page.getByPlaceholder('申请人身份证号码').inputValue())
    .toBe('11010519491231002X')
  await page.getByText('下一步').click()
  const experience = page.getByPlaceholder('心得')
  await experience.fill('每天走三公里，也叫上邻居。')
  // The typed identity number must not travel in the address, where the browser's history would
  // keep it; its first six digits are enough to detect that.
  expect(page.url()).not.toContain('110105')
  await page.reload()
  await expect.poll(() => experience.inputValue()).toBe('每天走三公里，也叫上邻居。')
  await page.getByText('提交', { exact: true }).click()
  await page.getByText('申请已提交').waitFor()
  await page.getByText('确定', { exact: true }).click()
  await kind(page, '健步教练认证').getByText('审核中').waitFor()
}

async function review(page: Page) {
  // The application must have been filed by apply before, for the text awaited next is the
  // experience typed there.
  await page.getByText('健步教练申请').click()
  await page.getByText('每天走三公里，也叫上邻居。').waitFor()
}

plainWalk('an application becomes a certificate that anybody can check', async ({ phone }) => {
  const page = await phone(people.first, '/pages/apply/list')
  await apply(page)

  const teacher = await phone(people.admin, '/pages/apply/manage')
  await review(teacher)
  // Wherever the line breaks, accepting again issues no second certificate.
  for (const step of ['makerCertificate/add', 'yuyueJoin/servered']) {
    await loseAnswers(teacher, `**/user/${step}`, async () => {
      await teacher.getByRole('button', { name: '通过' }).click()
      await teacher.getByText('网络不通，请稍后再试').waitFor()
    })
    // The old notice has to go first, or the next pass would take it for its own.
    await teacher.getByText('网络不通，请稍后再试').waitFor({ state: 'hidden' })
  }
  await teacher.getByRole('button', { name: '通过' }).click()
  await teacher.getByText('已通过，证书已添加').waitFor()
  await teacher.goto('/pages/cert/index?name=健步教练')
  await teacher.getByText('林小满').waitFor()
  // Three presses on accept have been made by now, and they must have left a single certificate.
  expect(await teacher.getByText('林小满').count()).toBe(1)

  await page.reload()
  await kind(page, '健步教练认证').getByText('查看证书').click()
  // The page shows the beginning and end of the identity number with stars between.
  await page.getByText('1101************02X').waitFor()
  // The number is issued by the server, so it is read off the page and used for the search below.
  const certNo = await page.getByText(/^BCGJ\d{10}$/).innerText()
  await page.getByText('预览证书').click()
  await page.getByText('证书已生成').waitFor()
  await page.getByText('确定', { exact: true }).click()
  await page.getByAltText('证书', { exact: true }).waitFor()

  const anybody = await phone(undefined, '/pages/cert/searchcert')
  // A genuine certificate number with another person's name must find nothing; afterwards only the
  // name is changed and the same number succeeds.
  await anybody.getByPlaceholder('请输入姓名').fill('周一鸣')
  await anybody.getByPlaceholder('请输入证书编号').fill(certNo)
  await anybody.getByText('查询', { exact: true }).click()
  await anybody.getByText('未查到相关证书').waitFor()
  await anybody.getByPlaceholder('请输入姓名').fill('林小满')
  await anybody.getByText('查询', { exact: true }).click()
  await anybody.getByText('晨光教练基地').waitFor()
})

walk('who is refused reads why and may apply again', async ({ phone }) => {
  const page = await phone(people.first, '/pages/apply/list')
  await apply(page)
  const teacher = await phone(people.admin, '/pages/apply/manage')
  await review(teacher)
  await teacher.getByRole('button', { name: '驳回' }).click()
  await teacher.getByPlaceholder('驳回原因').fill('请多写一点')
  // The search is limited to the dialog, so a button with the same text elsewhere on the page
  // can't be hit.
  await teacher.locator('dialog').getByText('确定', { exact: true }).click()
  await teacher.getByText('已驳回').waitFor()

  await page.goto('/pages/message/index')
  // The message has to carry both the title of the application and the reason exactly as the
  // reviewer typed it.
  await page.getByText('你的申请【健步教练申请】被驳回。原因是：请多写一点').waitFor()
  await page.goto('/pages/apply/list')
  await kind(page, '健步教练认证').getByText('重新申请').waitFor()
  // The whole route is taken again, which proves that the refused application blocks neither the
  // form nor the filing.
  await apply(page)
})

walk('the proof lies in the documents that somebody made here', async ({ phone, stand }) => {
  const page = await phone(people.first)
  // The documents are filed under groupId, so it has to be known before they are made.
  const { token, groupId } = await settled(page)
  let first = 0
  for (const number of [1, 2, 3, 4, 5]) {
    const made = await callServer<{ id: number }>(stand.url, '/7/cms/news/put', {
      token,
      title: `练习${number}`,
      categoryId: 179246,
      descript: '更新',
      keywords: '思考圈:九步梳理',
      audio: 'project,300111,122322,0',
      organizeId: groupId,
      isDraft: 'true',
    })
    // Starting from 0, the assignment takes effect once, so first keeps the id of 练习1 while later
    // ids are ignored.
    first ||= made.data.id
  }
  // Its author's first look fills a document with its sheets.
  await page.goto(`/pages/think/project?id=${first}&cateId=300111&pid=122322`)
  await page.getByText('练习1').first().waitFor()
  await page.goto('/pages/apply/apply?id=1329&title=vuva认证')
  await introduce(page)
  await page.getByText('选择案例').click()
  // Four cases are one too few and must be refused. The choice survives the refusal, so adding 练习5
  // completes the five.
  for (const number of [1, 2, 3, 4]) await page.getByText(`练习${number}`).click()
  // While the choice of cases is open, its submit button is the last with this text; once it is
  // closed, the form's own is found without last.
  await page.getByText('提交', { exact: true }).last().click()
  await page.getByText('请选择5个案例').waitFor()
  await page.getByText('练习5').click()
  await page.getByText('提交', { exact: true }).last().click()
  await page.getByText('确定', { exact: true }).click()
  await page.getByText('已选择 5 个案例').waitFor()
  await page.getByPlaceholder('心得').fill('先写下来，再说话。')
  await page.getByText('提交', { exact: true }).click()
  await page.getByText('申请已提交').waitFor()

  const teacher = await phone(people.admin, '/pages/apply/manage')
  await teacher.getByText('vuva申请').click()
  // The reviewer must be able to open a document that belongs to somebody else, reached through
  // the application.
  await teacher.getByRole('button', { name: '案例1' }).click()
  await teacher.getByText('练习1').first().waitFor()
})
