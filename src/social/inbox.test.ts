/*
 * Drives the inbox against a stubbed fetch that records which conversations are asked for. Pages
 * are drawn until an empty one comes, and joined they must equal the times of all talks, newest
 * first.
 */
import { expect, it, vi } from 'vitest'
import { setStoreValue } from '@/session/store'
import { openInbox } from './inbox'

interface Talk {
  uids: number
  times: string[]
}
const time = (minute: number) => `2026-12-30 09:${String(minute).padStart(2, '0')}:00`

/** A back end with these conversations; only some say when a friend last wrote. */
function backEnd(talks: Talk[], saysWhen: boolean) {
  const asked: string[] = []
  const answer = (path: string, form: URLSearchParams) => {
    if (path === 'friend/list') {
      const result = talks.map(({ uids, times }) =>
        saysWhen ? { uids, lastWrote: times.at(-1) ?? null } : { uids },
      )
      return { code: 0, data: { result } }
    }
    asked.push(`${path} ${form.get('uid')}`)
    const talk = talks.find(({ uids }) => String(uids) === form.get('uid'))!
    const result = talk.times.map((dateAdd) => ({ uidReceive: 7, txt: `${talk.uids}|`, dateAdd }))
    // The user's own message, at 09:59, is newer than what any friend wrote and must be dropped.
    // It also keeps friend 15's conversation from being empty, which would set off a deletion.
    return { code: 0, data: { result: [...result, { uidReceive: 1, txt: '', dateAdd: time(59) }] } }
  }
  vi.stubGlobal('fetch', (url: string, { body }: { body: string }) =>
    Promise.resolve(
      Response.json(answer(url.split('/').slice(-2).join('/'), new URLSearchParams(String(body)))),
    ),
  )
  return asked
}

const minutes = (from: number, count: number) =>
  Array.from({ length: count }, (_, at) => time(from + at))
/**
 * Friend 1 wrote from 09:15 to 09:54, friends 2 to 14 once each from 09:13 down to 09:01.
 */
const talks: Talk[] = [
  { uids: 1, times: minutes(15, 40) },
  ...minutes(1, 13)
    .toReversed()
    .map((one, at) => ({ uids: at + 2, times: [one] })),
  { uids: 15, times: [] },
]

// With times known, twelve conversations give 51 messages newer than 09:02, when friend 13 wrote,
// so a page is ready. Without them nothing is ready until all fifteen are read.
it.each([
  { saysWhen: true, asked: 12 },
  { saysWhen: false, asked: 15 },
])('reads whoever wrote last first, and the rest when wanted: %o', async (expected) => {
  setStoreValue('uid', '7')
  const asked = backEnd(talks, expected.saysWhen)
  const next = openInbox()
  const pages = [await next()]
  expect(asked).toEqual(talks.slice(0, expected.asked).map(({ uids }) => `userIm/list ${uids}`))
  for (;;) {
    const page = await next()
    if (!page.length) break
    pages.push(page)
  }
  const times = pages.flat().map(({ dateAdd }) => dateAdd)
  expect(times).toEqual(
    talks
      .flatMap((talk) => talk.times)
      .toSorted()
      .toReversed(),
  )
})
