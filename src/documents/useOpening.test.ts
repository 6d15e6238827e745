/*
 * Checks how a page opens a document when answers come late, out of order, as refusals or not at
 * all. Each test opens documents through a helper that hands back the means to answer, so the test
 * decides when the back end speaks. The calls that the page gets are written to one list, whose
 * order the tests compare. Timers are fake, so waiting for the phone's copy takes no real time.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { silence, type ApiResponse } from '@/backend/answers'
import type { ArticleDetail } from '@/backend/operations'
import { confirmed } from '@/platform/dialogs'
import { setStoreValue } from '@/session/store'
import { useOpening } from './useOpening'

/**
 * Hoisted because the mock factories run before the imports, earlier than an ordinary constant
 * would exist.
 */
const { redirectPage } = vi.hoisted(() => ({ redirectPage: vi.fn() }))
vi.mock('idb-keyval')
vi.mock('@/platform/pages', async (load) => ({
  ...(await load<object>()),
  onPageHide: vi.fn(),
  usePage: () => ({ path: 'pages/think/project' }),
  usePageTitle: () => vi.fn(),
  useWaysOn: () => ({ redirectPage }),
}))
vi.mock('@/platform/dialogs', () => ({ confirmed: vi.fn(async () => true), toast: vi.fn() }))
// The composable is called here outside a component, where Vue's own hook would only warn.
vi.mock('vue', async (load) => ({ ...(await load<object>()), onBeforeUnmount: vi.fn() }))

const ME = '7'
const modeData = JSON.stringify({ info: { id: 5, name: '模式', type: 'zuhe' } })
/**
 * Holds only the fields these tests need, hence the cast; `uid` decides whether the document is
 * this person's.
 */
const article = (id: number, title: string, uid: string) =>
  ({
    code: 0,
    msg: '',
    data: { info: { id, uid, title, audio: '', revision: 1, content: '' }, extJson: { modeData } },
  }) as unknown as ApiResponse<ArticleDetail>
const refusal = { code: 50000, msg: '不公开', data: undefined as never }
const fallen = { code: 500, msg: '服务器出错，请稍后再试', data: undefined as never }

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.stubGlobal('document', { title: '' })
  setStoreValue('uid', ME)
})

function openPage(prepare?: () => Promise<boolean | ApiResponse>) {
  const heard: string[] = []
  const page = useOpening(
    { isEmbedded: false },
    {
      close: () => heard.push('close'),
      prepare,
      begin: ({ article: { title } }) => heard.push(`begin ${title}`),
      learn: ({ info }) => heard.push(`learn ${info.title}`),
    },
  )
  /** Opens a document whose answer comes when it is given. */
  function open(id: number, isCopy = false) {
    // The promise's executor runs at once, so `answer` already resolves it when this function
    // returns.
    let answer: (given: ApiResponse<ArticleDetail>) => void = () => {}
    const asked = new Promise<ApiResponse<ArticleDetail>>((resolve) => (answer = resolve))
    return { answer, opening: page.open({ id, isCopy }, () => asked) }
  }
  // `open` comes after the spread, so that it replaces the page's own.
  return { ...page, open, heard }
}

it('opens what was asked for last, whichever answer comes first', async () => {
  const page = openPage()
  const [first, second] = [page.open(1), page.open(2)]
  second.answer(article(2, '乙', ME))
  expect((await second.opening)?.article.title).toBe('乙')
  first.answer(article(1, '甲', ME))
  expect(await first.opening).toBeUndefined()
  expect(page.opened.value?.article.title).toBe('乙')
  // Each opening closes what was there before, so two closes come first; the late answer for 甲
  // adds nothing.
  expect(page.heard).toEqual(['close', 'close', 'begin 乙'])
})

it('tells why a document stays closed, but not that nobody answers', async () => {
  const page = openPage()
  const silent = page.open(3)
  silent.answer(silence)
  await silent.opening
  expect([page.state.value, vi.mocked(confirmed).mock.calls.length]).toEqual(['unheard', 0])

  // False closes it silently, as when a password isn't given; a refusal is told once. The mock
  // isn't cleared between the rounds, so the counts add up.
  for (const [unready, told] of [
    [false, 0],
    [refusal, 1],
  ] as const) {
    const closed = openPage(async () => unready)
    const asked = closed.open(3)
    asked.answer(article(3, '丙', ME))
    expect(await asked.opening).toBeUndefined()
    expect([closed.state.value, closed.opened.value]).toEqual(['failed', undefined])
    expect(confirmed).toHaveBeenCalledTimes(told)
  }
})

// Both answers are errors for a shared copy, and only the code differs: 700 gives "lapsed", 500
// gives "failed".
it('only a shared copy that is gone has lapsed: a server that is busy has it', async () => {
  const page = openPage()
  for (const [answer, state] of [
    [{ ...refusal, code: 700 }, 'lapsed'],
    [fallen, 'failed'],
  ] as const) {
    const asked = page.open(6, true)
    asked.answer(answer)
    await asked.opening
    expect(page.state.value).toBe(state)
  }
})

it('shows no document of another kind, in whose place it would write', async () => {
  const page = openPage()
  const asked = page.open(5)
  const talk = article(5, '谈话', ME)
  // The record now names the kind "flow", whose route isn't the mocked page path, so the page
  // redirects before anything begins.
  talk.data.info.audio = 'flow,7,7,0'
  asked.answer(talk)
  expect(await asked.opening).toBeUndefined()
  expect(redirectPage).toHaveBeenCalledWith('pages/flow/flow', { id: 5, cateId: '7' })
  expect(page.heard).toEqual(['close'])
})

it("on a bad line the phone's copy shows, and learns what was answered after all", async () => {
  // An own document learns the late answer, since words may have been written in it; somebody
  // else's begins again. Silence and a server error decide nothing and leave the old copy showing,
  // while a refusal closes it.
  for (const [late, expected] of [
    [article(4, '新', ME), 'learn 新'],
    [article(4, '新', '8'), 'begin 新'],
    [silence, 'begin 旧'],
    [fallen, 'begin 旧'],
    [refusal, 'close'],
  ] as const) {
    // A first visit leaves 旧 as the phone's copy, which the second page falls back on.
    const before = openPage().open(4)
    before.answer(article(4, '旧', '8'))
    await before.opening

    const page = openPage()
    const asked = page.open(4)
    // No answer has come after two seconds, so the opening resolves with the kept copy.
    await vi.advanceTimersByTimeAsync(2000)
    expect((await asked.opening)?.article.title).toBe('旧')
    asked.answer(late)
    // Lets the pending promises run, so that the late answer has been dealt with.
    await vi.advanceTimersByTimeAsync(0)
    expect(page.heard.at(-1)).toBe(expected)
    expect(page.state.value).toBe(late === refusal ? 'failed' : 'shown')
  }
})
