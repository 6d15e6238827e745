import { sql } from '../db.ts'
import type { Hono } from 'hono'
import { html } from 'hono/html'
import { isLocalRequest, type Server } from '../app.ts'

interface Letter {
  target: string
  text: string
  dateAdd: string
}

/** The page that stands in for phones and mailboxes: what was sent, newest first. */
export function mountOutbox(app: Hono, { db }: Server): void {
  app.get('/outbox', (c) => {
    if (process.env.OUTBOX !== 'open' && !isLocalRequest(c)) {
      return c.text('发件箱只能在运行服务的电脑上打开。', 403)
    }
    const letters = sql<Letter>(
      db,
      'SELECT target, text, dateAdd FROM outbox ORDER BY id DESC',
    ).all()
    const rows = letters.map(
      ({ target, text, dateAdd }) =>
        html`<li><b>${target}</b><span>${text}</span><time>${dateAdd}</time></li>`,
    )
    c.header('Cache-Control', 'no-store')
    return c.html(
      html`<!doctype html>
        <html lang="zh-CN">
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width, initial-scale=1" />
          <meta http-equiv="refresh" content="5" />
          <title>发件箱</title>
          <style>
            body {
              margin: 0 auto;
              max-width: 560px;
              padding: 16px;
              background: #f8f8f8;
              color: #303133;
              font:
                16px/1.5 system-ui,
                sans-serif;
            }
            h1 {
              font-size: 20px;
            }
            p,
            time {
              color: #909399;
              font-size: 14px;
            }
            ul {
              padding: 0;
            }
            li {
              display: grid;
              gap: 4px;
              margin: 8px 0;
              padding: 16px;
              border-radius: 12px;
              background: #fff;
              list-style: none;
              overflow-wrap: anywhere;
            }
          </style>
          <h1>发件箱</h1>
          <p>本地服务不发送真实的短信和邮件，验证码显示在这里。页面每五秒刷新。</p>
          <ul>
            ${rows.length ? rows : html`<li>还没有发送任何内容。</li>`}
          </ul>
        </html>`,
    )
  })
}
