/*
 * Checks how address text is taken apart, put together and judged. The first group parses
 * addresses and sends a built one back through the parser. The second gives `resolveTarget` its
 * own origin and page test, so that neither the browser's location nor the table of pages plays a
 * part. The third picks a link out of pasted words, or gets the trimmed text back.
 */
import { describe, expect, it } from 'vitest'
import { addressIn, buildAddress, parseAddress, resolveTarget } from './address'

describe('addresses of pages', () => {
  it.each([
    ['/pages/pay/order?id=5&name=%E5%A4%A9', 'pages/pay/order', { id: '5', name: '天' }],
    ['pages/my/index/', 'pages/my/index', {}],
    ['/pages/a/b?rate=50%&x=%E5%A4', 'pages/a/b', { rate: '50%', x: '%E5%A4' }],
    ['/pages/a/b?twice=%2526&plus=a+b', 'pages/a/b', { twice: '%26', plus: 'a+b' }],
    ['/pages/a/b?key=a=b==&&flag#part', 'pages/a/b', { key: 'a=b==', flag: '' }],
  ])('reads %s', (address, path, query) => {
    // `%2526` becomes `%26` because values are decoded once, `a=b==` survives because a pair is
    // cut at its first equals sign, and the empty pair in `&&` is skipped.
    expect(parseAddress(address)).toEqual({ path, query })
  })

  it('gives back what went in, whatever the text', () => {
    const query = { text: '50% & 天 = "a+b"?#', empty: '', n: 3, yes: false, not: undefined }
    // The undefined value is left out, while 3 and false come back as text.
    expect(parseAddress(buildAddress('pages/a/b?first=1', query)).query).toEqual({
      first: '1',
      text: '50% & 天 = "a+b"?#',
      empty: '',
      n: '3',
      yes: 'false',
    })
  })

  it('keeps names that objects know apart from the query', () => {
    const { query } = parseAddress('/pages/a/b?__proto__=x')
    // A plain assignment of a string to `__proto__` would be ignored and leave no key here.
    expect(Object.keys(query)).toEqual(['__proto__'])
    expect(({} as Record<string, string>).x).toBeUndefined()
  })
})

describe('addresses that came from data', () => {
  const origin = 'https://app.example'
  // The path arrives without outer slashes but otherwise as written: in `/pages/my/../my/info` the
  // dots remain, so it doesn't match.
  const isPage = (path: string) => path === 'pages/my/info'

  it.each([
    ['/pages/my/info?id=1', { page: '/pages/my/info?id=1' }],
    ['pages/my/info', { page: '/pages/my/info' }],
    [' https://app.example/pages/my/info?id=1 ', { page: '/pages/my/info?id=1' }],
    ['https://app.example/files/a.pdf', { url: 'https://app.example/files/a.pdf' }],
    ['HTTP://example.org/a b', { url: 'http://example.org/a%20b' }],
    [
      'https://app.example.evil.org/pages/my/info',
      { url: 'https://app.example.evil.org/pages/my/info' },
    ],
    ['www.example.org/a?b=1', { url: 'https://www.example.org/a?b=1' }],
    ['app.example/pages/my/info', { page: '/pages/my/info' }],
    ['javascript.x:alert(1)', undefined],
    ['pages/my/unknown', undefined],
    ['/pages/my/../my/info', undefined],
    ['/pages/my/info/../../x', undefined],
    ['javascript:alert(1)', undefined],
    ['java\tscript:alert(1)', undefined],
    ['javascript:alert(1)//https://example.org', undefined],
    ['data:text/html,<script>1</script>', undefined],
    ['file:///etc/passwd', undefined],
    ['//example.org/pages/my/info', undefined],
    ['\\\\example.org', undefined],
    ['https://', undefined],
    ['intent://x#Intent;end', undefined],
    ['', undefined],
  ])('%s', (address, target) => {
    expect(resolveTarget(address, origin, isPage)).toEqual(target)
  })
})

describe('an address among pasted words', () => {
  it.each([
    [
      '搬家清单 https://app.example/pages/think/zuhe?id=1',
      'https://app.example/pages/think/zuhe?id=1',
    ],
    ['复制打开【老王】https://v.example.org/iJk2/，看红烧肉', 'https://v.example.org/iJk2/'],
    ['https://example.org/a?b=1&amp;c=2', 'https://example.org/a?b=1&c=2'],
    ['/pages/a/b?from=https://example.org', '/pages/a/b?from=https://example.org'],
    [' www.example.org/a ', 'www.example.org/a'],
  ])('%s', (text, address) => {
    expect(addressIn(text)).toBe(address)
  })
})
