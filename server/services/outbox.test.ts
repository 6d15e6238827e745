/*
 * Checks who may open the page of sent codes: the machine itself, or everybody once OUTBOX is
 * 'open'.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { testServer } from '../testing.ts'

// Otherwise the open outbox would outlive its test.
afterEach(() => vi.unstubAllEnvs())

test('codes are shown to this machine only, unless the outbox is open', async () => {
  const { app, call } = testServer()
  await call('/kestweb/verification/mail/get', { mail: 'a<b>@example.com' })
  const text = await (await app.request('/outbox')).text()
  expect(text).toMatch(/验证码 \d{4}/)
  expect(text).toContain('a&lt;b&gt;@example.com')

  // A forwarded address from elsewhere makes the request count as foreign.
  const headers = { 'X-Forwarded-For': '203.0.113.9' }
  expect((await app.request('/outbox', { headers })).status).toBe(403)
  // A foreign page whose name was pointed at this machine.
  for (const name of ['evil.example', '127.evil.example', '127.0.0.1.evil.example'])
    expect((await app.request(`http://${name}:8080/outbox`)).status).toBe(403)
  vi.stubEnv('OUTBOX', 'open')
  expect((await app.request('/outbox', { headers })).status).toBe(200)
})
