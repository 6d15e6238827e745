/*
 * Serves a page of open after-sale cases and takes the decision on each. One middleware stands
 * before both the list and the form, so it has to be registered ahead of them. A decision that
 * goes through leads back to the list by a redirect; a refused one draws the list again with the
 * reason above it.
 */
import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { html } from 'hono/html'
import { isLocalRequest } from '../bounds/origin.ts'
import { sql, type Server } from '../db.ts'
import { Refusal } from '../operation.ts'
import { linesOf, type Order } from '../shop/orders.ts'
import { decideRefund, refundsOf } from '../shop/refunds.ts'
import { servicePage } from './servicePage.ts'

/** Stands in for the shop's back office: who runs the server decides after-sale cases here. */
export function mountBackOffice(app: Hono, { db }: Server): void {
  // It gives money back, so neither another machine nor a foreign page may reach it.
  app.use('/backoffice', async (c, next) => {
    // Reading needs no Origin. Any other method must name this page's own scheme, host and port,
    // and a missing header fails the comparison.
    const isOwnPage = c.req.method === 'GET' || c.req.header('origin') === new URL(c.req.url).origin
    if (isLocalRequest(c) && isOwnPage) return next()
    return c.text('后台只能在运行服务的电脑上打开。', 403)
  })

  function showCases(c: Context, problem = '') {
    const waiting = sql<Order>(
      db,
      `SELECT * FROM shopOrder WHERE id IN (SELECT orderId FROM refundCase WHERE state = 'open')
         ORDER BY dateAdd DESC LIMIT 200`,
    ).all()
    const cases = waiting.map((order) => {
      // The cast relies on the query above: an order is listed only if it has a refund case, so a
      // first entry is expected.
      const [{ baseInfo, pics }] = refundsOf(db, order) as [ReturnType<typeof refundsOf>[number]]
      const goods = linesOf(db, order.id).map(({ name, number }) => `${name} x${number}`)
      // 6000 cents and 5 points read "¥60.00 5积分"; a score of zero is left out.
      const paid = `¥${(order.cents / 100).toFixed(2)}${order.score ? ` ${order.score}积分` : ''}`
      return html`<li>
        <b>${baseInfo.typeStr}：${baseInfo.reason}</b>
        <span>${goods.join('、')}，${paid}</span>
        <span>${baseInfo.remark}</span>
        ${pics.map(({ pic }, at) => html`<a href="${pic}">照片 ${at + 1}</a>`)}
        <time>订单 ${order.id}，${baseInfo.dateAdd}</time>
        <form method="post">
          <input type="hidden" name="id" value="${order.id}" />
          <button name="agree" value="1">同意${baseInfo.typeStr}</button>
          <button name="agree" value="0">拒绝</button>
        </form>
      </li>`
    })
    c.header('Cache-Control', 'no-store')
    const note =
      '本地服务没有真实的商城后台。买家的售后申请在这里处理，同意后钱、积分和库存一起退回。'
    const empty = html`<li>没有待处理的售后申请。</li>`
    return c.html(
      servicePage(
        { title: '模拟后台', note },
        html`${problem && html`<p role="alert">${problem}</p>`}
          <ul>
            ${cases.length ? cases : empty}
          </ul>`,
      ),
    )
  }
  app.get('/backoffice', (c) => showCases(c))

  app.post('/backoffice', bodyLimit({ maxSize: 10_000 }), async (c) => {
    const form = new URLSearchParams(await c.req.text())
    try {
      // A missing id becomes 0, since Number(null) is 0, and anything but agree=1 counts as a no.
      decideRefund(db, Number(form.get('id')), form.get('agree') === '1')
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return showCases(c, error.message)
    }
    // With 303 the browser fetches the list by GET, so reloading it doesn't send the decision
    // again.
    return c.redirect('/backoffice', 303)
  })
}
