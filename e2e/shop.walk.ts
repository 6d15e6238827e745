import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callServer, people, sessionOf, type Stand } from './stand'
import { walk } from './walk'

const balanceOf = async (page: Page, stand: Stand) => {
  const { token } = await sessionOf(page)
  const path = '/kestweb/user/amount'
  return (await callServer<{ balance: number }>(stand.url, path, { token: token! })).data.balance
}

/** Opens an item, chooses of it and comes to the order page. */
async function choose(page: Page, name: string, choice?: string) {
  await page.getByRole('button', { name }).first().click()
  await page.getByRole('button', { name: '立即购买' }).click()
  const panel = page.getByRole('dialog')
  if (choice) await panel.getByRole('button', { name: choice }).click()
  await panel.getByRole('button', { name: '立即购买' }).click()
  await page.waitForURL('**/pages/pay/order*')
}

walk(
  'from the shop window to a paid order, with an address chosen on the way',
  async ({ phone, stand }) => {
    const page = await phone(people.admin, '/pages/goods/index')
    await choose(page, '思考手账', '松绿')
    await page.getByText('新增收货地址').click()
    await page.getByPlaceholder('请输入收货人').fill('站长')
    await page.getByPlaceholder('请输入手机号码').fill('13800138000')
    await page.getByRole('button', { name: '保存' }).click()
    await page.getByText('表单请填写完整').waitFor()
    await page.getByPlaceholder('省市区县、乡镇信息').click()
    for (const region of ['浙江省', '杭州市', '西湖区']) {
      await page.getByRole('button', { name: region }).click()
    }
    await page.getByPlaceholder('请输入详细地址').fill('文三路 90 号')
    await page.getByRole('button', { name: '保存' }).click()
    await page.getByText('浙江省杭州市西湖区文三路 90 号').waitFor()

    await page.getByText('¥37.9').waitFor()
    await page.getByRole('button', { name: '提交订单' }).click()
    await page.getByText('支付成功').waitFor()
    await page.waitForURL('**/pages/goods/index')
    expect(await balanceOf(page, stand)).toBe(62.1)

    await page.goto('/pages/order/index?status=1')
    await page.getByText('颜色:松绿').waitFor()
  },
)

walk(
  'what the balance lacks is paid by WeChat, now or later, and once',
  async ({ phone, stand }) => {
    const page = await phone(people.first, '/pages/goods/index')
    await choose(page, '思考手账', '雾蓝')
    await page.getByText('¥37.9').waitFor()
    await page.getByRole('button', { name: '提交订单' }).click()
    await page.getByText('¥17.90').waitFor()
    await page.getByRole('button', { name: '关闭' }).click()
    await page.getByRole('button', { name: '去“我的订单”付款' }).click()

    const order = page.locator('article', { hasText: '颜色:雾蓝' })
    await order.getByRole('button', { name: '立即支付' }).click()
    const link = page.getByRole('link', { name: '在这部手机上支付' })
    const address = await link.getAttribute('href')
    for (let report = 0; report < 2; report++) await fetch(address!, { method: 'POST' })
    await page.getByText('支付成功').waitFor()
    await page.getByRole('tab', { name: '待发货' }).click()
    await order.getByText('待发货').waitFor()
    expect(await order.getByRole('button', { name: '立即支付' }).count()).toBe(0)
    expect(await balanceOf(page, stand)).toBe(0)
  },
)
