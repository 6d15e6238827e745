import { expect, test, vi } from 'vitest'
import { tenantArticle, tenantCategory } from './tenants'

test('no name of a tenant leads to another address', async () => {
  const ask = vi.fn((_url: string) => Promise.resolve(Response.json({ code: 0 })))
  vi.stubGlobal('fetch', ask)
  await tenantCategory('/evil.example', 1)
  await tenantArticle('../files/a.txt?', 1)
  const paths = ask.mock.calls.map(([url]) => new URL(url, 'http://own.example'))
  for (const { host, pathname } of paths) {
    expect(host).not.toBe('evil.example')
    expect(pathname).toMatch(/\/cms\/\w+\//)
  }
})
