/*
 * Plays buyers, the shop and authors through whole purchases: choosing goods, paying from the
 * balance or through WeChat, shipping, returns and rewards. Where two people take part, each has a
 * page of their own, and what one does must show up on the other's. The helpers carry a buyer to
 * the order page, read the balance and pass WeChat's consent. Sums at the end of a walk rest on
 * the payments made earlier in it, so its steps cannot be reordered. Several forms are first saved
 * incomplete to see them refuse.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { purseOf } from './parts/accounts'
import { people } from './stand'
import { plainWalk, walk } from './walk'

const balanceOf = async (page: Page) => (await purseOf(page)).balance

/** Opens an item, chooses of it and comes to the order page. */
async function choose(page: Page, name: string, choice?: string) {
  await page.getByRole('button', { name }).first().click()
  await page.getByRole('button', { name: '立即购买' }).click()
  // The item page and the panel both have a button with this name. The first press opens the
  // panel, and the second has to be looked up inside it to confirm the choice.
  const panel = page.getByRole('dialog')
  if (choice) await panel.getByRole('button', { name: choice }).click()
  await panel.getByRole('button', { name: '立即购买' }).click()
  await page.waitForURL('**/pages/pay/order*')
}

walk(
  'from the shop window to a paid order, with an address chosen on the way',
  async ({ phone }) => {
    const page = await phone(people.admin, '/pages/goods/index')
    await choose(page, '思考手账', '松绿')
    await page.getByText('新增收货地址').click()
    await page.getByPlaceholder('请输入收货人').fill('站长')
    await page.getByPlaceholder('请输入手机号码').fill('13800138000')
    // Saved too early on purpose: region and street are still empty, so the form has to refuse and
    // keep what was typed.
    await page.getByRole('button', { name: '保存' }).click()
    await page.getByText('表单请填写完整').waitFor()
    await page.getByPlaceholder('省市区县、乡镇信息').click()
    // The regions are pressed from the largest to the smallest, and the saved address later shows
    // the three joined in this order, followed by the street.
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
    // The order cost 37.9 and was paid from the balance alone: 100 − 37.9 = 62.1.
    expect(await balanceOf(page)).toBe(62.1)

    await page.goto('/pages/order/index?status=1')
    await page.getByText('颜色:松绿').waitFor()
  },
)

walk('what the balance lacks is paid by WeChat, now or later, and once', async ({ phone }) => {
  const page = await phone(people.first, '/pages/goods/index')
  await choose(page, '思考手账', '雾蓝')
  await page.getByText('¥37.9').waitFor()
  await page.getByRole('button', { name: '提交订单' }).click()
  // The balance covers 20 of the 37.9, so 17.90 is left for WeChat.
  await page.getByText('¥17.90').waitFor()
  // Closing the payment must not lose the order; it stays unpaid in the list and can be paid from
  // there.
  await page.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '去“我的订单”付款' }).click()

  const order = page.locator('article', { hasText: '颜色:雾蓝' })
  await order.getByRole('button', { name: '立即支付' }).click()
  const link = page.getByRole('link', { name: '在这部手机上支付' })
  const address = await link.getAttribute('href')
  // The payment is reported by posting to the link's address directly, and twice, because such a
  // report can arrive more than once. Counting the second one too could leave money over, so the
  // final balance has to be exactly 0.
  for (let report = 0; report < 2; report++) await fetch(address!, { method: 'POST' })
  await page.getByText('支付成功').waitFor()
  await order.getByText('待发货').waitFor()
  // Read after the new state has appeared, since a count does not wait and could still see the old
  // button.
  expect(await order.getByRole('button', { name: '立即支付' }).count()).toBe(0)
  expect(await balanceOf(page)).toBe(0)
})

plainWalk(
  'a parcel is shipped, received and sent back, and the money returns',
  async ({ phone }) => {
    const buyer = await phone(people.first, '/pages/order/index?status=1')
    // The locator is bound to the buyer's page but not to a tab, so it finds the same order again
    // as it moves from list to list.
    const order = buyer.locator('article', { hasText: '六十问卡片' })
    await order.getByRole('button', { name: '退换货' }).click()
    // No reason has been chosen yet, so this first attempt must be turned down.
    await buyer.getByRole('button', { name: '保存' }).click()
    await buyer.getByText('表单请填写完整').waitFor()
    await buyer.getByText('不喜欢/不想要').click()
    await buyer.getByRole('button', { name: '保存' }).click()
    await buyer.getByText('提交成功，请耐心等待客服处理').waitFor()

    // With an open case it waits for the shop's word; withdrawn, it waits for shipment again.
    const seller = await phone(people.admin, '/pages/goods/index')
    await seller.getByRole('button', { name: '发货管理' }).click()
    await seller.getByText('无记录').waitFor()
    await seller.getByRole('tab', { name: '待退款' }).click()
    const toShip = seller.locator('article', { hasText: '六十问卡片' })
    await toShip.waitFor()
    await order.getByRole('button', { name: '撤销售后' }).click()
    await buyer.getByText('确定', { exact: true }).click()
    // The button for a new request returns once the withdrawal has gone through. The seller's next
    // step depends on that, because the order must be ready for shipment again.
    await order.getByRole('button', { name: '退换货' }).waitFor()

    await seller.getByRole('tab', { name: '待发货' }).click()
    await toShip.click()
    await seller.getByRole('button', { name: '发货', exact: true }).click()
    await seller.getByPlaceholder('请选择快递公司').click()
    await seller.getByRole('button', { name: '顺丰速运' }).click()
    await seller.getByPlaceholder('请填写快递单号').fill('SF1000')
    await seller.getByRole('button', { name: '确定' }).click()
    await seller.getByText('发货成功').waitFor()
    // It was the one order waiting, so the list is empty after shipping.
    await seller.getByText('无记录').waitFor()

    await buyer.getByRole('tab', { name: '待收货' }).click()
    await order.getByRole('button', { name: '查看物流' }).click()
    await buyer.getByText('SF1000').waitFor()
    // The reload makes the page fetch the parcel anew, so confirming cannot lean on what the list
    // handed over.
    await buyer.reload()
    await buyer.getByRole('button', { name: '确认收货' }).click()
    await buyer.getByText('确定', { exact: true }).click()
    await buyer.getByText('已收到货').waitFor()
    // Confirming happened on the parcel's own page; the tabs needed next are on the list before
    // it.
    await buyer.goBack()

    await buyer.getByRole('tab', { name: '已收货' }).click()
    await order.getByRole('button', { name: '退换货' }).click()
    await buyer.getByText('退款退货').click()
    // Goods that are to be sent back need an address, so it must appear as soon as this kind of
    // return is chosen.
    await buyer.getByText('寄回地址').waitFor()
    await buyer.getByText('质量问题').click()
    await buyer.getByRole('button', { name: '保存' }).click()
    await buyer.getByText('提交成功').waitFor()
    await seller.goto('/backoffice')
    const waiting = seller.locator('li', { hasText: '六十问卡片' })
    await waiting.getByRole('button', { name: '同意退款退货' }).click()
    // The case leaves the list when the refund is agreed. Reading the balance before that could
    // still give the old sum.
    await waiting.waitFor({ state: 'detached' })

    // The refund of 59 comes on top of the 20 held before, which makes 79, and the ledger must
    // show the same 59 as an entry.
    expect(await balanceOf(buyer)).toBe(79)
    await buyer.goto('/pages/my/fenxiao')
    await buyer.locator('li', { hasText: '退款' }).getByText('+ 59').waitFor()
  },
)

walk('who shares goods earns a reward when a friend buys', async ({ phone }) => {
  const sharer = await phone(people.second, '/pages/goods/detail2?id=1403041')
  await sharer.getByRole('button', { name: '分享' }).click()
  const link = await sharer
    .getByText(/inviter_id=/)
    .first()
    .textContent()
  // Takes the part from `/pages` up to the next blank, so the host before it and any words after
  // it fall away. The inviter's id stays in the query, and it is what ties the friend's purchase
  // to the sharer.
  const friend = await phone(people.first, /\/pages\S+/.exec(link!)![0])
  await friend.getByRole('button', { name: '立即购买' }).click()
  await friend.getByRole('dialog').getByRole('button', { name: '立即购买' }).click()
  await friend.getByRole('button', { name: '提交订单' }).click()
  await friend.getByText('支付成功').waitFor()

  // Loaded after the friend has paid, so the ledger is fetched with the reward already in it.
  await sharer.goto('/pages/my/fenxiao')
  await sharer.locator('li', { hasText: '商品邀请奖励' }).getByText('+ 3').waitFor()
})

walk('suppliers ask for more: the line, the way back, a photo', async ({ phone }) => {
  const page = await phone(people.second, '/pages/order/index')
  // Opens the form for one order and saves it untouched, so the first complaint tells what that
  // order requires: the lamp's asks for the item, the cup's goes straight to the reason.
  const apply = async (name: string) => {
    await page.locator('article', { hasText: name }).getByRole('button', { name: '退换货' }).click()
    await page.getByRole('button', { name: '保存' }).click()
  }
  await apply('读书灯')
  await page.getByText('请选择售后商品').last().waitFor()
  await page.getByPlaceholder('请选择售后商品').click()
  await page.getByRole('dialog').getByRole('button', { name: '读书灯' }).click()
  await page.getByText('上门取件').waitFor()
  await page.getByText('包装/商品破损').click()
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByText('提交成功').waitFor()

  await apply('还热着保温杯')
  await page.getByText('请选择售后原因').waitFor()
  await page.getByText('功能/效果不符').click()
  await page.getByPlaceholder('请输入备注信息').fill('盖子漏水')
  // The request for the lamp went through without a photo, whereas this one is held back until
  // there are some.
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByText('请拍照并上传照片').waitFor()
  // Waiting for the chooser starts before the press that opens it and is awaited afterwards;
  // started later, it could miss the event.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加' }).click()
  await page.getByText('从手机相册选择').click()
  // Ten files are offered, one above the limit. The notice appears, nine are kept and the tenth is
  // dropped, which the count below confirms.
  await (await chooser).setFiles(Array<string>(10).fill('public/static/image/logo.png'))
  await page.getByText('一次最多添加9张').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await expect.poll(() => page.getByRole('button', { name: '查看' }).count()).toBe(9)
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByText('提交成功').waitFor()
  await page.locator('article', { hasText: '还热着保温杯' }).click()
  await page.getByText('已收到申请').waitFor()
})

/** The phone's page runs in WeChat's own browser, which pays by itself. */
const openInWechat = (page: Page) =>
  page.addInitScript(() => {
    // The original value is read before the property is replaced. A getter that asked
    // navigator.userAgent itself would call itself without end.
    const userAgent = `${navigator.userAgent} MicroMessenger/8.0`
    Object.defineProperty(navigator, 'userAgent', { get: () => userAgent })
    Object.assign(window, {
      WeixinJSBridge: {
        async invoke(_: string, order: { package: string }, done: (result: object) => void) {
          // Strips the prefix to get the id, so `prepay_id=abc` is posted to `/pay/abc`. The post
          // is awaited before the result is handed over, so that the order is already reported
          // when the app goes on.
          await fetch(`/pay/${order.package.replace('prepay_id=', '')}`, { method: 'POST' })
          done({ err_msg: 'get_brand_wcpay_request:ok' })
        },
      },
    })
  })

async function authorise(page: Page, times = 1) {
  for (let asked = 0; asked < times; asked++) {
    await page.waitForURL('**/wechat/authorize*')
    await page.getByRole('button', { name: '微信用户甲' }).click()
    // Each round has to be back in the app before the next one begins. Otherwise the next wait
    // would match the consent page that is still open, and the button would be pressed twice for
    // one request.
    await page.waitForURL('**/pages/**')
  }
}

walk(
  'in WeChat’s own browser the order is paid there, after the account is bound; a tip ends at its writing',
  async ({ phone }) => {
    const page = await phone(people.first)
    // Must come before the next goto, because the script takes effect on later loads and not on
    // the page already open.
    await openInWechat(page)
    await page.goto('/pages/goods/index')
    await choose(page, '思考手账', '雾蓝')
    await page.getByRole('button', { name: '提交订单' }).click()
    // For the payment, to bind the account, and for the payment again.
    await authorise(page, 3)
    await page.waitForURL('**/pages/order/index')
    await page.locator('article', { hasText: '颜色:雾蓝' }).getByText('待发货').waitFor()
    expect(await balanceOf(page)).toBe(0)

    await page.goto('/pages/square/energy')
    await page.getByRole('article').filter({ hasText: '把书变薄以后' }).locator('.open').click()
    await page.getByRole('button', { name: '打赏' }).click()
    await page.getByLabel('留言').fill('请小方喝茶')
    await page.getByRole('radio', { name: '5元', exact: true }).click()
    await page.getByRole('button', { name: '打赏 5 元' }).click()
    // One round is enough this time, as the account was bound during the order above.
    await authorise(page)
    await page.getByText('支付成功').waitFor()
    // The consent page took the reader away from the writing, so seeing its heading again shows
    // that the payment led back to it.
    await page.getByRole('article').getByRole('heading', { name: '把书变薄以后' }).waitFor()
    const author = await phone(people.second, '/pages/message/index')
    await author.getByText('打赏了你的文章【把书变薄以后】并留言：请小方喝茶').waitFor()
  },
)

walk('who binds WeChat is back on the same tab', async ({ phone }) => {
  const page = await phone(people.first, '/pages/my/index')
  await page.getByText('绑定微信').click()
  await authorise(page)
  await page.getByText('绑定成功').waitFor()
  await page.getByText('我的钱包').waitFor()
  // The trip to WeChat must leave nothing behind in the address, where a reload or a shared link
  // would carry it along.
  expect(new URL(page.url()).search).toBe('')
})

walk('a book is bought once, with a card and from the balance', async ({ phone }) => {
  const page = await phone(people.first, '/pages/goods/detail?id=1403041')
  await page.getByRole('button', { name: '立即购买' }).click()
  await page.getByText('用优惠券购买').click()
  await page.getByPlaceholder('输入券号').fill('1234')
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('券号错误').waitFor()
  // A refused card leaves the purchase open: it is cancelled and begun again, this time from the
  // balance.
  await page.getByRole('button', { name: '取消' }).click()
  await page.getByRole('button', { name: '立即购买' }).click()
  await page.getByText('直接购买').click()
  await page.getByText('支付成功').waitFor()
  // After a reload the label has to come from what was stored, not from the state the purchase
  // left in the page.
  await page.reload()
  await page.getByRole('button', { name: '已购买' }).waitFor()
})

walk('who leaves a form while it is saved is taken no further back', async ({ phone }) => {
  const page = await phone(people.first, '/pages/address/index')
  await page.getByText('编辑').first().tap()
  await page.getByPlaceholder('请输入收货人').fill('王小二')
  let goOn = () => {}
  // The function given to a Promise runs at once, so goOn already releases the promise when the
  // next statement is reached; the empty function above is just its starting value.
  const isHeld = new Promise<void>((done) => (goOn = done))
  await page.route(/shipping-address\/update/, async (route) => {
    await isHeld
    await route.continue()
  })
  await page.getByRole('button', { name: '保存' }).tap()
  // The update is still held here, so the form is left while its saving is under way.
  await page.goBack()
  await page.waitForURL(/address\/index/)
  // Released only when the list has been reached. If the form still took its own step back after
  // saving, that step would now leave the list, which the last check would notice.
  goOn()
  await page.getByText('保存成功').waitFor()
  expect(page.url()).toMatch(/address\/index/)
})
