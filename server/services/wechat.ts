/*
 * Shows a page of test identities and turns the chosen one into a short-lived login code. The GET
 * route checks the return address, gives the browser its phone cookie and draws the form. The POST
 * route checks the address again, since the form's fields come from the browser, stores the code
 * with its openid and expiry, and redirects back with it.
 */
import { createHash, randomBytes } from 'node:crypto'
import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { getCookie, setCookie } from 'hono/cookie'
import { html } from 'hono/html'
import { sql, type Server } from '../db.ts'
import { servicePage } from './servicePage.ts'

/** The WeChat users of one phone; another phone has others, so nobody signs in as somebody else. */
const identities = ['微信用户甲', '微信用户乙', '微信用户丙']
/**
 * Milliseconds, to be added to `Date.now()`: 300,000.
 */
const GOOD_FOR = 5 * 60_000

/**
 * Reads the phone's cookie or makes a new one. The value goes into every openid, so a browser that
 * loses it comes back as different WeChat users.
 */
function phoneOf(c: Context): string {
  const known = getCookie(c, 'wechat_phone')
  if (known) return known
  const phone = randomBytes(24).toString('hex')
  const maxAge = 365 * 24 * 3600
  setCookie(c, 'wechat_phone', phone, { httpOnly: true, sameSite: 'Lax', path: '/wechat', maxAge })
  return phone
}

/** Where to return with the code: only to this very site, so that no code leaves it. */
function returnAddress(c: Context, text: string): URL | undefined {
  const here = new URL(c.req.url)
  if (!URL.canParse(text, here)) return undefined
  const address = new URL(text, here)
  // The host includes the port, so another port on the same machine is refused as well. Relative
  // addresses have been resolved against this site by now.
  return address.host === here.host && /^https?:$/.test(address.protocol) ? address : undefined
}

/**
 * Stands in for WeChat's authorisation page: /wechat/authorize?redirect_uri=…&state=… asks who is
 * signing in and returns there with `code` and `state`.
 */
export function mountWechat(app: Hono, { db }: Server): void {
  app.get('/wechat/authorize', (c) => {
    const target = returnAddress(c, c.req.query('redirect_uri') ?? '')
    if (!target) return c.text('回调地址不正确。', 400)
    // Called for its cookie alone: the browser then sends the same phone along with the form.
    phoneOf(c)
    const choices = identities.map(
      (name, at) => html`<button name="identity" value="${at}">${name}</button>`,
    )
    const note = '本地服务没有连接真实的微信。请选择以哪位测试用户的身份授权登录 Moravel。'
    return c.html(
      servicePage(
        { title: '模拟微信', note },
        html`<form method="post">
          <input type="hidden" name="redirect_uri" value="${target.href}" />
          <input type="hidden" name="state" value="${c.req.query('state') ?? ''}" />
          ${choices}
        </form>`,
      ),
    )
  })

  app.post('/wechat/authorize', bodyLimit({ maxSize: 100_000 }), async (c) => {
    const form = new URLSearchParams(await c.req.text())
    const target = returnAddress(c, form.get('redirect_uri') ?? '')
    const identity = Number(form.get('identity') ?? Number.NaN)
    // A missing identity becomes NaN, which finds no entry, just like a number outside the list.
    if (!target || !identities[identity]) return c.text('授权请求不正确。', 400)
    // The same phone and identity hash to the same openid each time, so no table of WeChat users
    // is needed here.
    const openid = createHash('sha256')
      .update(`${phoneOf(c)} ${identity}`)
      .digest('hex')
    const code = randomBytes(16).toString('hex')
    // Expired codes are swept out whenever a new one is issued.
    sql(db, 'DELETE FROM wechatCode WHERE expires < ?').run(Date.now())
    const keep = sql(db, 'INSERT INTO wechatCode (code, openid, expires) VALUES (?, ?, ?)')
    keep.run(code, openid, Date.now() + GOOD_FOR)
    // `set` replaces a `code` that the return address already carried.
    target.searchParams.set('code', code)
    if (form.get('state')) target.searchParams.set('state', form.get('state')!)
    // 303 makes the browser fetch the target with GET instead of posting the form again.
    return c.redirect(target.href, 303)
  })
}
