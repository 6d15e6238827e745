import { randomBytes } from 'node:crypto'
import type { Hono } from 'hono'
import { html } from 'hono/html'
import type { Server } from '../db.ts'
import { readPayment, settlePayment } from '../shop/payments.ts'
import { servicePage } from './servicePage.ts'

/** Stands in for WeChat's payment page: /pay/<id>, the address in the payment's QR code. */
export function mountPayPage(app: Hono, { db }: Server): void {
  app.get('/pay/:id', (c) => {
    const payment = readPayment(db, c.req.param('id'))
    if (!payment) return c.text('没有这笔支付。', 404)
    c.header('Cache-Control', 'no-store')
    // The app waits in the tab that opened this one. Where a browser closes no tab, the link opens it anew.
    const nonce = randomBytes(16).toString('base64')
    c.header(
      'Content-Security-Policy',
      `default-src 'none'; style-src 'unsafe-inline'; script-src 'nonce-${nonce}'; form-action 'self'`,
    )
    const action = payment.status
      ? html`<p>支付成功</p>
          <a class="button" href="/">回到 Moravel</a>
          <script nonce="${nonce}">
            document.querySelector('a').onclick = () => close()
          </script>`
      : html`<form method="post"><button>确认支付</button></form>`
    const sum = html`<strong>¥${(payment.cents / 100).toFixed(2)}</strong>`
    return c.html(
      servicePage(
        { title: '模拟支付', note: '没有连接真实的微信支付，不会真的扣钱。' },
        html`<section class="sum">${payment.name}${sum}${action}</section>`,
      ),
    )
  })

  app.post('/pay/:id', (c) => {
    settlePayment(db, c.req.param('id'))
    return c.redirect(c.req.path, 303)
  })
}
