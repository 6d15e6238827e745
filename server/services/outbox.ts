/*
 * Shows the messages stored in the `outbox` table as a web page, since codes are not really sent.
 * Whoever can read it can use the codes, so it answers only local requests unless the environment
 * opens it.
 */
import type { Hono } from 'hono'
import { html } from 'hono/html'
import { isLocalRequest } from '../bounds/origin.ts'
import { sql, type Server } from '../db.ts'
import { servicePage } from './servicePage.ts'

interface Letter {
  target: string
  text: string
  dateAdd: string
}

/** The page that stands in for phones and mailboxes: what was sent, newest first. */
export function mountOutbox(app: Hono, { db }: Server): void {
  app.get('/outbox', (c) => {
    // Read at each request, so a change of the variable counts at once.
    if (process.env.OUTBOX !== 'open' && !isLocalRequest(c)) {
      return c.text('发件箱只能在运行服务的电脑上打开。', 403)
    }
    const letters = sql<Letter>(
      db,
      'SELECT target, text, dateAdd FROM outbox ORDER BY id DESC',
    ).all()
    // The `html` tag escapes what is put in, so an address like "a<b>" stays text.
    const rows = letters.map(
      ({ target, text, dateAdd }) =>
        html`<li><b>${target}</b><span>${text}</span><time>${dateAdd}</time></li>`,
    )
    c.header('Cache-Control', 'no-store')
    const note = '本地服务不发送真实的短信和邮件，验证码显示在这里。页面每五秒刷新。'
    const empty = html`<li>还没有发送任何内容。</li>`
    return c.html(
      servicePage(
        { title: '发件箱', note, refresh: true },
        html`<ul>
          ${rows.length ? rows : empty}
        </ul>`,
      ),
    )
  })
}
