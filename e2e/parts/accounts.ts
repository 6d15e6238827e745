import type { Page } from 'playwright-core'
import { callServer, demoPassword, sessionOf, type Stand } from '../stand'

/** The newest code that the local server "sent" to an address. */
export async function codeFor(stand: Stand, address: string): Promise<string> {
  const page = await (await fetch(`${stand.url}/outbox`)).text()
  const letter = page.slice(page.indexOf(`<b>${address}</b>`))
  return /\b\d{4}\b/.exec(letter.slice(address.length + 7))![0]
}

/** Fills the form of a new account with an address of mail. */
export async function fillRegistration(page: Page, stand: Stand, address: string, nick: string) {
  await page.getByText('邮箱注册').click()
  await page.getByPlaceholder('输入邮箱', { exact: true }).fill(address)
  await page.getByText('获取验证码').click()
  await page.getByText('验证码已发送至邮箱').waitFor()
  await page.reload() // a phone may have dropped the page while the letter was read
  await page.getByPlaceholder('输入邮箱收到的验证码').fill(await codeFor(stand, address))
  await page.getByPlaceholder('输入用户名').fill(nick)
  await page.getByPlaceholder('输入登录密码').fill('secret-of-mine')
}

/** Fills in the login page, wherever it came up. */
export async function signIn(page: Page, mobile: string) {
  await page.getByPlaceholder('输入手机号码').fill(mobile)
  await page.getByPlaceholder('输入密码').fill(demoPassword)
  await page.getByRole('button', { name: '登录', exact: true }).click()
}

/** Asks the back end as the person on this phone. */
export async function callAs<T>(
  page: Page,
  path: string,
  fields: Record<string, string | number> = {},
) {
  const { token = '', uid = '' } = await sessionOf(page)
  return (await callServer<T>(new URL(page.url()).origin, path, { token, uid, ...fields })).data
}

/** The points and the money that this person has. */
export const purseOf = (page: Page) =>
  callAs<{ score: number; balance: number }>(page, '/kestweb/user/amount')

/** Leaves the person on this phone with so many points. */
export async function spendTo(page: Page, left: number) {
  const goodsJsonStr = JSON.stringify([
    { goodsId: 1402864, number: (await purseOf(page)).score - left },
  ])
  await callAs(page, '/kestweb/order/create', { goodsJsonStr, autoDeliver: 'true' })
}
