import type { Hono } from 'hono'
import { html } from 'hono/html'
import type { Server } from '../app.ts'
import { readPayment, settlePayment } from '../payments.ts'

/** Stands in for WeChat's payment page: /pay/<id>, the address in the payment's QR code. */
export function mountPayPage(app: Hono, { db }: Server): void {
  app.get('/pay/:id', (c) => {
    const payment = readPayment(db, c.req.param('id'))
    if (!payment) return c.text('没有这笔支付。', 404)
    c.header('Cache-Control', 'no-store')
    const action = payment.status
      ? html`<p class="done">支付成功，可以回到 Moravel 了。</p>`
      : html`<form method="post"><button>确认支付</button></form>`
    return c.html(
      html`<!doctype html>
        <html lang="zh-CN">
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width, initial-scale=1" />
          <title>模拟支付</title>
          <style>
            body {
              margin: 0 auto;
              max-width: 420px;
              padding: 48px 24px;
              background: #f8f8f8;
              color: #303133;
              font:
                16px/1.5 system-ui,
                sans-serif;
              text-align: center;
            }
            h1 {
              font-size: 20px;
            }
            small {
              color: #909399;
              font-size: 14px;
            }
            strong {
              display: block;
              margin: 8px 0 32px;
              font-size: 40px;
            }
            section {
              margin-top: 24px;
              padding: 32px 24px;
              border-radius: 12px;
              background: #fff;
              overflow-wrap: anywhere;
            }
            button {
              width: 100%;
              min-height: 48px;
              border: 0;
              border-radius: 12px;
              background: #07c160;
              color: #fff;
              font: inherit;
              cursor: pointer;
            }
            .done {
              color: #07c160;
            }
          </style>
          <h1>模拟支付</h1>
          <small>本地服务没有连接真实的微信支付，不会扣除真实的钱。</small>
          <section>
            ${payment.name}<strong>¥${(payment.cents / 100).toFixed(2)}</strong>${action}
          </section>
        </html>`,
    )
  })

  app.post('/pay/:id', (c) => {
    settlePayment(db, c.req.param('id'))
    return c.redirect(c.req.path, 303)
  })
}
