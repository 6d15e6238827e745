/*
 * Runs the payment code over a fake back end, so that an order passes through purse, balance and
 * WeChat code. Each test sets the balance and the coming answers in `bank`, lets fake time run
 * through the pauses, then looks at the result, the recorded calls and the codes shown. Only calls
 * and codes are cleared between tests.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { readFeeLines } from '@/text/feeLines'
import { payOrder } from './payOrder'

/**
 * Hoisted, because vitest moves `vi.mock` above the imports, where an ordinary constant wouldn't
 * exist yet.
 */
const bank = vi.hoisted(() => ({
  balance: 0,
  /** What each query for the payment answers; undefined: nobody does. */
  status: (_query: number): 0 | 1 | 'proxy' | undefined => 0,
  /** How the next payments from the balance end. */
  payments: [] as ('lost' | 20011)[],
  isDown: false,
  calls: [] as [string, Record<string, string>][],
}))

vi.mock('@/platform/http', () => ({
  async http(url: string, { form = {} }: { form?: Record<string, string> }) {
    await Promise.resolve()
    const path = url.replace(/^.*\/kestweb/, '')
    bank.calls.push([path, form])
    const ok = (data?: object) => ({ data: { code: 0, msg: '', data } })
    if (path === '/user/amount') return ok({ balance: bank.balance, score: 0 })
    if (path === '/pay/wx/qrcode' && bank.isDown) throw new Error('no answer')
    if (path === '/pay/wx/qrcode') return ok({ codeUrl: 'weixin://pay', outTradeId: 'trade' })
    if (path === '/order/pay') {
      // An empty queue gives undefined, which ends as a plain success.
      const end = bank.payments.shift()
      if (end === 'lost') throw new Error('no answer')
      return end ? { data: { code: end, msg: '订单已支付' } } : ok()
    }
    if (path !== '/pay/query') return ok()
    // This call is already recorded above, so the first query is number 1.
    const status = bank.status(queries())
    if (status === undefined) throw new Error('no answer')
    return status === 'proxy' ? { data: '<h1>502 Bad Gateway</h1>' } : ok({ status })
  },
}))

const callsOf = (path: string) => bank.calls.filter(([called]) => called === path)
const queries = () => callsOf('/pay/query').length
const shown: string[] = []

async function pay(amountReal: number, signal?: AbortSignal) {
  const showCode = (url: string) => void shown.push(url)
  // Awaiting it here would hang: the pauses between queries end only when the fake clock runs.
  const payment = payOrder({ id: 9, amountReal }, { payName: '积分', showCode, signal })
  await vi.runAllTimersAsync()
  return payment
}

const screen = Object.assign(new EventTarget(), { hidden: false })

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('document', screen)
  bank.calls.length = shown.length = 0
})

test('the balance pays first, WeChat only the rest', async () => {
  bank.balance = 30
  expect(await pay(25.5)).toBe('paid')
  expect(callsOf('/order/pay')).toHaveLength(1)
  expect(shown).toEqual([])

  // 10 - 3.2 leaves 6.80 for WeChat, and the tenth query finds it paid.
  bank.balance = 3.2
  bank.status = (query) => (query < 10 ? 0 : 1)
  expect(await pay(10)).toBe('paid')
  const [[, form]] = callsOf('/pay/wx/qrcode') as [[string, Record<string, string>]]
  expect(form).toMatchObject({ money: '6.80', nextAction: '{"type":0,"id":9}' })
  expect(shown).toEqual(['weixin://pay'])
})

test('a payment whose answer got lost is no failure', async () => {
  bank.balance = 30
  bank.payments = ['lost', 20011]
  expect(await pay(25.5)).toBe('paid')
  bank.payments = ['lost', 'lost']
  expect(await pay(25.5)).toBe('unpaid')
  // It may have gone through: then the balance no longer reaches for another one.
  bank.balance = 4.5
  // 21.00 yuan seem due, but the order is in doubt, so the balance is asked first and 20011
  // settles it without a code.
  bank.payments = [20011]
  expect(await pay(25.5)).toBe('paid')
})

test('a line that breaks before the code is there leaves the order unpaid', async () => {
  bank.balance = 3.2
  bank.isDown = true
  expect(await pay(10)).toBe('unpaid')
  expect(shown).toEqual([])
  // `beforeEach` doesn't reset this, and later tests need the code.
  bank.isDown = false
})

test('waiting ends after 22 queries, and with the page; lost answers count as unpaid', async () => {
  bank.balance = 3.2
  bank.status = (query) => (query % 2 ? undefined : 0)
  expect(await pay(10)).toBe('timeout')
  // One query at once and 21 repeats, each after a pause of 3 seconds.
  expect(queries()).toBe(22)

  // Nor does a proxy that speaks for the back end end the waiting of who is just paying.
  bank.calls.length = 0
  bank.status = (query) => (query < 3 ? 'proxy' : 1)
  expect(await pay(10)).toBe('paid')

  bank.calls.length = 0
  const page = new AbortController()
  // The page goes during the third query, whose answer is then no longer looked at.
  bank.status = (query) => (query === 3 ? (page.abort(), 0) : 0)
  expect(await pay(10, page.signal)).toBe('unpaid')
  expect(queries()).toBe(3)
})

test('who pays on this phone is awaited however long that takes, and asked for at once', async () => {
  bank.balance = 3.2
  screen.hidden = true
  let isPaid = false
  bank.status = () => (isPaid ? 1 : 0)
  const payment = pay(10)
  await vi.advanceTimersByTimeAsync(600_000)
  // The pause's timer ran out while the page was hidden and did nothing, so no second query
  // followed.
  expect(queries()).toBe(1)
  isPaid = true
  // Set before the event, because the listener reads it to decide whether the pause is over.
  screen.hidden = false
  screen.dispatchEvent(new Event('visibilitychange'))
  expect(await payment).toBe('paid')
  expect(queries()).toBe(2)
})

test('a price list keeps its lines in place', () => {
  // The blank line stays as an empty entry, so the second price keeps index 2; the full-width
  // comma separates like the plain one.
  expect(readFeeLines('100积分 3元,3,11\r\n\r\n400积分 10元，10，12')).toEqual([
    { title: '100积分 3元', fee: '3', id: '11' },
    { title: '', fee: '', id: '' },
    { title: '400积分 10元', fee: '10', id: '12' },
  ])
})
