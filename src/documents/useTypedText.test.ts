/*
 * Checks that typed text survives a killed app, a change of document and writing from another
 * phone. The first two tests use a fake record and a fake clock, so that the delayed save can be
 * stopped, let through or caught halfway. The last one saves through the real `textParts` savers
 * and the backend operations, because there the merging of two people's lines is what counts.
 */
import { effectScope, nextTick, ref, type Ref } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { isOk } from '@/backend/answers'
import * as api from '@/backend/operations'
import type { ExtJson } from '@/backend/operations'
import { signedIn } from '@/session/signedIn.fixture'
import { textParts } from './panelParts'
import type { useRecord } from './useRecord'
import { useTypedText } from './useTypedText'

vi.mock('@/platform/pages', () => ({ onPageHide: vi.fn() }))
// The composable runs in a bare effect scope here, where no component exists that could take an
// unmount hook.
vi.mock('vue', async (load) => ({ ...(await load<object>()), onBeforeUnmount: vi.fn() }))

beforeEach(() => void vi.useFakeTimers())

/** A page that shows a document; `saved` are the texts that it sent. */
function openPage(extJson: Ref<ExtJson>, saved: string[], line = () => Promise.resolve()) {
  let shown = 'document-1'
  const record = {
    extJson,
    typedKey: () => shown,
    textSaver: () => async (text: string) => {
      // Noted before the wait, so `saved` lists what was sent, even while `extJson` still holds
      // the older text.
      saved.push(text)
      await line()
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
  // Drops the delayed save together with the page, so only what the phone kept can bring the text
  // back.
  vi.clearAllTimers()

  const second = openPage(extJson, saved)
  expect(second.text.value).toBe('早睡早起')
  await vi.runAllTimersAsync()
  expect(saved).toEqual(['早睡早起'])

  second.text.value = '早睡早起，跑步'
  // The page turns before the delay is over, so the save that falls due must not send this text
  // under the other document. It goes out once `document-1` is opened again.
  second.turnTo('document-2')
  await vi.runAllTimersAsync()
  expect(saved).toHaveLength(1)
  const third = openPage(extJson, saved)
  await vi.runAllTimersAsync()
  expect(saved.at(-1)).toBe('早睡早起，跑步')

  third.kill()
  // The text has been stored by now, so the kept copy no longer covers what was written elsewhere.
  expect(openPage(ref({ biaoti: '别处写的' }), saved).text.value).toBe('别处写的')
})

it('what is taken out again while the text is on its way stays out', async () => {
  const extJson = ref<ExtJson>({ biaoti: '早睡' })
  const saved: string[] = []
  const { text } = openPage(extJson, saved, () => new Promise((done) => setTimeout(done, 300)))
  text.value = '早睡吗'
  // The first text must be on its way by now, with its 300 ms answer still out, so that the next
  // change falls in between.
  await vi.advanceTimersByTimeAsync(1100)
  text.value = '早睡'
  await vi.runAllTimersAsync()
  expect([text.value, saved]).toEqual(['早睡', ['早睡吗', '早睡']])
})

it('what another phone wrote into a text stays while one types on in it', async () => {
  vi.useRealTimers()
  const { token } = signedIn()
  const postJsonString = JSON.stringify({ liushui: '早睡' })
  const { data } = await api.cmsArticleCreateV2({ token, title: '文档', postJsonString })
  const stored = async () => (await api.cmsArticleDetail(data.id, token)).data.extJson!

  const extJson = ref(await stored())
  const record = {
    extJson,
    typedKey: () => 'liushui',
    textSaver: (name: 'liushui') => {
      const save = textParts[name].saver()
      return async (text: string, given: string) => {
        const answer = await save(data.id, text, given)
        extJson.value = await stored()
        return isOk(answer)
      }
    },
  } as unknown as ReturnType<typeof useRecord>
  const text = effectScope().run(() => useTypedText(record, 'liushui'))!

  // Plays the other phone: it saves past the page, whose `extJson` still says '早睡'. The page's
  // next save therefore starts from the older text and has to bring both added lines together.
  await textParts.liushui.saver()(data.id, '早睡\n跑步', '早睡')
  text.value = '早睡\n读书'
  await text.save()
  await nextTick()
  // Sorted, since only the presence of all three lines matters and not the order that merging
  // gives them.
  expect(text.value.split('\n').sort()).toEqual(['早睡', '读书', '跑步'].sort())
  // A second save must build on the merged text; starting from the older one could lose the other
  // phone's line.
  text.value = text.value.replace('读书', '读两页书')
  await text.save()
  expect((await stored()).liushui).toContain('跑步')
  expect((await stored()).liushui).toContain('读两页书')
})
