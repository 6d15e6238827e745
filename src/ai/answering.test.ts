/*
 * Puts whole questions through `answering` with services that share one object, `town`, which both
 * steers them and records what they were asked. A test sets `relay`, `refuse` or `kept` on it,
 * then calls `put`, which asks and runs the fake clock until no timer is left. Each `world` starts
 * with its own state, but two calls of `put` in the same world share it, and that is how a test
 * sees whether an order is used again or a second one is paid.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { answering, type Question } from './answering'
import { RelayRefusal, StreamedResponse } from './relay'

const PIECES = ['先', '写下', '一件', '小事']

/** A back end with points, and a relay that a test makes fail where it likes. */
function world({ score = 3, balance = 0 } = {}) {
  const town = {
    score,
    orders: 0,
    requests: [] as number[],
    told: [] as string[],
    asked: [] as string[],
    recharged: 0,
    kept: { toldPrice: 1, openOrder: 0 },
    /** What the relay does with one request. */
    relay: (response: StreamedResponse) => {
      // The pieces and the finish come in one go with no frame between them, so the reader of the
      // answer has to hand them on as a single text.
      for (const message of PIECES) response.sending({ message })
      response.finish({})
    },
    refuse: undefined as Error | undefined,
  }
  const ok = <T>(data: T) => Promise.resolve({ code: 0, msg: '', data })
  const { ask, checkPoints } = answering({
    requireLogin: () => Promise.resolve(true),
    // The score is read anew at each call because `order` lowers it.
    readPurse: () => ok({ score: town.score, balance }),
    readPrice: () => Promise.resolve(1),
    order() {
      town.score -= 1
      // Ids begin at 1, since 0 in `kept.openOrder` means that no order is open.
      return ok({ id: ++town.orders })
    },
    confirmed({ content }) {
      town.asked.push(content)
      return Promise.resolve(true)
    },
    recharge: (type) => (town.recharged = type),
    tell: (message) => town.told.push(message),
    showRefusal: ({ msg }) => town.told.push(msg),
    stream(_, { orderId }) {
      // Noted before a refusal is looked at, so that refused requests are in the list too.
      town.requests.push(orderId!)
      const { refuse } = town
      // A refusal counts for one request only; the attempt that follows it reaches the relay.
      town.refuse = undefined
      if (refuse) return Promise.reject(refuse)
      const response = new StreamedResponse()
      // The relay speaks after the response has been handed over, which gives `receive` time to
      // attach its handlers.
      setTimeout(() => town.relay(response), 10)
      return Promise.resolve(response)
    },
    nextFrame: (run) => setTimeout(run, 16),
    kept: town.kept,
  })
  const put = async (question: Partial<Question> = {}) => {
    const answer = ask({ messages: '怎么开始？', busyTime: 15_000, ...question })
    // The clock has to run before the answer is awaited: the answer depends on these timers, and
    // awaiting it first would never end.
    await vi.runAllTimersAsync()
    return answer
  }
  return { town, put, checkPoints }
}

beforeEach(() => void vi.useFakeTimers())

test('an answer arrives in order, at most one step a frame, and costs one order', async () => {
  const { town, put } = world()
  const steps: string[] = []
  const onText = (added: string) => void steps.push(added)
  expect(await put({ onText })).toEqual({ ending: 'done', text: '先写下一件小事' })
  expect(steps).toEqual(['先写下一件小事'])
  expect(town).toMatchObject({ orders: 1, requests: [1], told: [] })
})

test('wherever the line is cut or falls silent, what arrived stays, and its order gives the rest', async () => {
  for (const isCut of [true, false]) {
    // Runs up to and including all four pieces: even the full text counts as failed as long as the
    // relay hasn't said that it is finished.
    for (let count = 0; count <= PIECES.length; count += 1) {
      const { town, put } = world()
      const whole = town.relay
      town.relay = (response) => {
        for (const message of PIECES.slice(0, count)) response.sending({ message })
        // Without this call the relay just falls silent. Then the wait ends by patience: after
        // `busyTime` when no piece came, after a minute's pause when some did.
        if (isCut) response.fail('链接已断开')
      }
      const answer = await put()
      expect(answer).toMatchObject({ ending: 'failed', text: PIECES.slice(0, count).join('') })
      expect(town.told).toHaveLength(1)

      // It is still paid for: the relay tells it again, or refuses the order.
      town.relay = whole
      expect((await put()).ending).toBe('done')
      // Two questions but one payment: 3 points less 1 leaves 2.
      expect(town.score).toBe(2)
    }
  }
})

test('the special pieces end an answer and never become part of it', async () => {
  for (const [piece, ending] of [
    ['ReachMaxLen', 'full'],
    ['ReachMaxOutput', 'failed'],
    ['otherError', 'failed'],
  ]) {
    const { town, put } = world()
    town.relay = (response) => {
      response.sending({ message: '开头' })
      response.sending({ message: piece })
      // Comes after the answer has ended and must be dropped, so the text stays at the first
      // piece.
      response.sending({ message: '还有' })
    }
    expect(await put()).toEqual({ ending, text: '开头' })
    expect(town.told).toHaveLength(1)
  }
})

test('without points the panel opens and nothing is ordered; an empty question asks nothing', async () => {
  const { town, put } = world({ score: 0, balance: 5 })
  expect((await put()).ending).toBe('unasked')
  // The dialog is answered with yes, and a balance of 5 is at least 1, so `recharge` gets 2 rather
  // than 1. The question stays unasked even then.
  expect(town).toMatchObject({
    asked: ['当前可用积分为0。是否充值？'],
    recharged: 2,
    orders: 0,
    requests: [],
  })
  const rich = world()
  // Only blanks are left after trimming, so this ends before points or price are looked at.
  expect((await rich.put({ messages: ' \n' })).ending).toBe('unasked')
  expect(rich.town.orders).toBe(0)
})

test('the price is said before it is first taken', async () => {
  const { town, put } = world()
  // The price is 1, so 0 makes it look new. The first question stores 1 once the user agrees, and
  // the second finds it unchanged and doesn't ask.
  town.kept.toldPrice = 0
  await put()
  await put()
  expect(town.asked).toEqual(['AI每回答一次使用1积分。'])
})

test('an earlier order that turns out to be used up makes way for a new one', async () => {
  const { town, put } = world()
  town.kept.openOrder = 77
  town.refuse = new RelayRefusal('订单无效或已使用')
  expect((await put()).ending).toBe('done')
  // Order 77 goes first because it is already paid. Its refusal clears it, and the same question
  // goes out again with the new order 1.
  expect(town.requests).toEqual([77, 1])
})

test('a model that thinks aloud is heard when it answers, however long that takes', async () => {
  const { town, put } = world()
  town.relay = (response) => {
    // Pieces come 14 s apart, just within the 15 s of `busyTime` and well within the minute's
    // pause, though the whole takes 112 s. Empty pieces must count as signs of life, and the
    // opening tag is split over two pieces to show that it is still recognised.
    const pieces = ['', '', '<thi', 'nk>先想一想', '', '</think>\n\n早', '起']
    pieces.forEach((message, at) => setTimeout(() => response.sending({ message }), at * 14_000))
    setTimeout(() => response.finish({}), pieces.length * 14_000)
  }
  expect(await put()).toEqual({ ending: 'done', text: '早起' })
})

test('who has patience is told of a slow answer and still gets it; only a broken line is one', async () => {
  const { town, put } = world()
  const whole = town.relay
  // 40 s is longer than the 15 s of `busyTime` but shorter than the pause that ends an answer.
  town.relay = (response) => void setTimeout(() => whole(response), 40_000)
  expect(await put({ isPatient: true })).toEqual({ ending: 'done', text: PIECES.join('') })
  expect(town.told).toEqual(['服务器繁忙，请重试'])
  // This question has no patience and fails after 15 s, yet a slow answer carries no error and so
  // isn't marked as broken.
  expect((await put()).isBroken).toBeUndefined()
  town.relay = (response) => response.fail('链接已断开')
  expect((await put()).isBroken).toBe(true)
})

test('stopping keeps what arrived and says nothing', async () => {
  const { town, put } = world()
  const page = new AbortController()
  town.relay = (response) => {
    response.sending({ message: '开头' })
    // Aborts before any frame has run: the piece still waiting to be shown has to be flushed into
    // the text.
    page.abort()
  }
  expect(await put({ signal: page.signal })).toEqual({ ending: 'stopped', text: '开头' })
  expect(town.told).toEqual([])
})
