/*
 * Drives accounts through a browser by their visible texts: registration, refused logins,
 * sign-out, profile edit, password reset and deletion. A walk gets a phone with a signed-in person
 * or none, acts on the pages, and then looks at the stored session, the fields or the server. The
 * session ties these together, for its token opens the organisation query and its groupId is what
 * the answer is compared with. Waits for an address or a text separate the steps, since a later
 * step builds on what an earlier one has stored.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callServer, demoPassword, people, sessionOf, type Stand } from './stand'
import { codeFor, fillRegistration } from './parts/accounts'
import { walk } from './walk'

/** The organisations of the signed-in user, as the server holds them. */
async function organisations(page: Page, stand: Stand) {
  const { token } = await sessionOf(page)
  // String turns a missing token into the text "undefined", so the request is still sent and the
  // refusal comes from the server. One page of 100 entries is read; a user with more organisations
  // would see the list cut.
  const fields = { token: String(token), page: 1, pageSize: 100, type: 0 }
  const path = '/kestweb/organizeInfo/myOrganizeInfo'
  return (await callServer<{ result: { id: number; name: string }[] }>(stand.url, path, fields))
    .data.result
}

walk('a newcomer registers, is at home, and stays signed in', async ({ phone, stand }) => {
  const page = await phone(undefined, '/pages/login/reg')
  await fillRegistration(page, stand, 'newcomer@example.com', '小新')
  await page.getByRole('button', { name: '立即注册' }).click()
  // The first tap is made with the box still empty, so the page must ask for consent; the same tap
  // goes through once the box is ticked.
  await page.getByText('请阅读并同意使用协议').waitFor()
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '立即注册' }).click()
  await page.waitForURL('**/pages/index/index')

  const { uid, groupId } = await sessionOf(page)
  const own = await organisations(page, stand)
  // Comparing the whole list demands exactly one organisation, named with the uid as text and
  // bearing the id that the session holds as groupId.
  expect(own.map(({ id, name }) => [name, id])).toEqual([[String(uid), groupId]])

  await page.goto('/pages/my/index')
  await page.getByText('小新').waitFor()
})

walk('refusals say why and keep what was typed', async ({ phone }) => {
  const page = await phone(undefined, '/pages/login/login')
  const number = page.getByPlaceholder('输入手机号码')
  await number.fill('+86 138 0013 8001') // as it stands among the contacts
  await page.getByPlaceholder('输入密码').fill('wrong')
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByText(/密码/).last().waitFor()
  // The field is compared with people.first and not with the typed text, so the country code and
  // the blanks must be gone, and the refusal must not have emptied it.
  expect(await number.inputValue()).toBe(people.first)

  // The page is loaded already, so cutting the line affects just the second attempt, which needs a
  // message of its own.
  await page.context().setOffline(true)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByText('网络不通，请稍后再试').waitFor()
  expect(await number.inputValue()).toBe(people.first)
})

walk('the next person on the phone finds nothing of the former one', async ({ phone, stand }) => {
  const page = await phone(people.first, '/pages/my/index')
  // Both windows belong to one browser context and share its storage; signing out in the first
  // must show in the second without a reload.
  const otherWindow = await page.context().newPage()
  await otherWindow.goto('/pages/my/index')
  await page.bringToFront() // a window behind another one draws slowly
  await page.getByText('退出登录').click()
  await page.getByText('确定', { exact: true }).click()
  await page.getByText('立即登录').waitFor()
  await otherWindow.getByText('立即登录').waitFor()
  const left = await sessionOf(page)
  for (const name of ['token', 'uid', 'mobile', 'groupId', 'groupKey', 'accessToken']) {
    // Absent and empty values count alike, and the name given to expect tells which key was left
    // behind.
    expect(left[name] || '', name).toBe('')
  }

  await page.goto('/pages/login/reg')
  await fillRegistration(page, stand, 'second@example.com', '后来的人')
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '立即注册' }).click()
  await page.waitForURL('**/pages/index/index')
  // The actual value is read anew at each attempt, the expected uid once, because accessTokenUid
  // may be written only after the home page has opened.
  await expect
    .poll(async () => (await sessionOf(page)).accessTokenUid)
    .toBe((await sessionOf(page)).uid)
  const own = await organisations(page, stand)
  expect(own.map(({ id }) => id)).toEqual([(await sessionOf(page)).groupId])
  // This window was not reloaded since the former person signed out, so it has to follow the new
  // login by itself.
  await otherWindow.getByText('后来的人').waitFor()
})

walk('a profile is edited, a password reset, an account deleted', async ({ phone, stand }) => {
  const address = 'third@example.com'
  const page = await phone(undefined, '/pages/login/reg')
  await fillRegistration(page, stand, address, '旧名字')
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '立即注册' }).click()
  await page.waitForURL('**/pages/index/index')

  await page.goto('/pages/my/index')
  await page.getByText('修改资料').click()
  const nick = page.getByPlaceholder('请输入昵称')
  // The stored nickname arrives after the field is drawn, and text filled in before that could be
  // overwritten.
  await expect.poll(() => nick.inputValue()).toBe('旧名字')
  await nick.fill('新名字')
  await page.getByPlaceholder('不超过120字').fill('喜欢把事情想明白')
  // Nothing is saved yet at this reload, so the new name can come back only from a kept draft.
  await page.reload()
  await expect.poll(() => nick.inputValue()).toBe('新名字')
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByText('知道了').click()
  await page.getByText('新名字').waitFor()
  await page.waitForURL('**/pages/my/index') // the step back is done

  await page.goto('/pages/login/resetpwd')
  await page.getByText('邮箱重置').click()
  // The placeholder of the code field begins with the same words, so a loose match could find two
  // fields.
  await page.getByPlaceholder('输入邮箱', { exact: true }).fill(address)
  await page.getByText('获取验证码').click()
  await page.getByText('验证码已发送至邮箱').waitFor()
  // The code is fetched after the notice that it was sent; asked for earlier, there might be none.
  await page.getByPlaceholder('输入邮箱收到的验证码').fill(await codeFor(stand, address))
  await page.getByPlaceholder('新的登录密码').fill(demoPassword)
  await page.getByRole('button', { name: '立即重置密码' }).click()
  await page.getByText('密码已重置').waitFor()
  await page.getByText('知道了').click()

  // A new password ends the logins made with the old one.
  await page.getByText('已有账号？直接登录').click()
  await page.getByText('邮箱登录').click()
  await page.getByPlaceholder('输入邮箱').fill(address)
  await page.getByPlaceholder('输入密码').fill(demoPassword)
  await page.getByPlaceholder('输入密码').press('Enter')
  await page.waitForURL('**/pages/index/index')

  await page.goto('/pages/my/info')
  await page.getByText('注销帐号').click()
  await page.getByText('确定', { exact: true }).click()
  // Both questions have a button with the same text, and this wait keeps the second tap from
  // landing on the first question.
  await page.getByText('再次确认').waitFor()
  await page.getByText('确定', { exact: true }).click()
  await page.waitForURL('**/pages/index/index')
  // Address and password are the pair that signed in a moment ago, so a refusal can only come from
  // the deletion.
  const login = { email: address, pwd: demoPassword, expireSeconds: 60 }
  expect((await callServer(stand.url, '/kestweb/user/email/login', login)).code).not.toBe(0)
})
