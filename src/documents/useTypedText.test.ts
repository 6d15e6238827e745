import { effectScope, ref, type Ref } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import type { ExtJson } from '@/backend/operations'
import type { useRecord } from './useRecord'
import { useTypedText } from './useTypedText'

vi.mock('@/platform/pages', () => ({ onPageHide: vi.fn() }))
vi.mock('vue', async (load) => ({ ...(await load<object>()), onBeforeUnmount: vi.fn() }))

beforeEach(() => void vi.useFakeTimers())

/** A page that shows a document; `saved` are the texts that it sent. */
function openPage(extJson: Ref<ExtJson>, saved: string[]) {
  let shown = 'document-1'
  const record = {
    extJson,
    typedKey: () => shown,
    textSaver: () => async (text: string) => {
      saved.push(text)
      extJson.value = { biaoti: text }
      return true
    },
  } as unknown as ReturnType<typeof useRecord>
  const scope = effectScope()
  const text = scope.run(() => useTypedText(record, 'biaoti'))!
  return { text, turnTo: (other: string) => (shown = other), kill: () => scope.stop() }
}

it('a text outlives an app that is killed, and a page that went on to another document', async () => {
  const [extJson, saved] = [ref<ExtJson>({ biaoti: '早睡' }), [] as string[]]
  const first = openPage(extJson, saved)
  first.text.value = '早睡早起'
  first.kill()
  vi.clearAllTimers()

  const second = openPage(extJson, saved)
  expect(second.text.value).toBe('早睡早起')
  await vi.runAllTimersAsync()
  expect(saved).toEqual(['早睡早起'])

  second.text.value = '早睡早起，跑步'
  second.turnTo('document-2')
  await vi.runAllTimersAsync()
  expect(saved).toHaveLength(1)
  const third = openPage(extJson, saved)
  await vi.runAllTimersAsync()
  expect(saved.at(-1)).toBe('早睡早起，跑步')

  third.kill()
  expect(openPage(ref({ biaoti: '别处写的' }), saved).text.value).toBe('别处写的')
})
