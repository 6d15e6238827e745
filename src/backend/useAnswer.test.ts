import { expect, it, vi } from 'vitest'
import { dataOf, noRight, rowsOf, silence, type ApiResponse } from './answers'
import { useAnswer } from './useAnswer'

const toast = vi.hoisted(() => vi.fn())
vi.mock('@/platform/dialogs', () => ({ toast }))

const list = (...result: string[]) => ({ code: 0, msg: '', data: { result } })
const none = { code: 700, msg: '暂无数据', data: null as never }
const busy = { code: 500, msg: '太忙了', data: null as never }

/** Reads one answer after the other; an undefined one is a line that broke. */
function reading(...answers: (ApiResponse<{ result: string[] }> | undefined)[]) {
  const next = () => {
    const answer = answers.shift()
    return answer ? Promise.resolve(answer) : Promise.reject(new Error('no answer'))
  }
  return useAnswer(() => rowsOf(next()))
}

it.each([
  ['what is there', list('a'), ['a'], undefined],
  ['nothing yet', none, [], undefined],
  ['a silent line', undefined, undefined, { msg: silence.msg, icon: 'offline' }],
  ['a refusal', busy, undefined, { msg: '太忙了', icon: 'warning' }],
  ['a missing right', noRight, undefined, { msg: '无权限', icon: 'lock' }],
])('keeps apart: %s', async (_, answer, value, problem) => {
  const shown = reading(answer)
  await shown.load()
  expect([shown.value.value, shown.problem.value]).toEqual([value, problem])
})

it('leaves what it shows when a later reading fails, and says so to who asked for it', async () => {
  const shown = reading(list('a'), undefined, busy, undefined)
  await shown.load()
  await shown.load()
  expect(toast).not.toHaveBeenCalled()
  await shown.refresh()
  expect(toast).toHaveBeenCalledExactlyOnceWith('太忙了')
  expect(shown.value.value).toEqual(['a'])
  await shown.restart()
  expect(shown.value.value).toBeUndefined()
})

it('drops what comes after a newer question', async () => {
  const waiting: ((value: string) => void)[] = []
  const shown = useAnswer(() =>
    dataOf(
      new Promise<string>((done) => waiting.push(done)).then((data) => ({
        code: 0,
        msg: '',
        data,
      })),
    ),
  )
  const both = Promise.all([shown.load(), shown.restart()])
  waiting[1]!('new')
  waiting[0]!('old')
  await both
  expect(shown.value.value).toBe('new')
})
