/*
 * Plays through leaving the page while the microphone is still being opened. The recorder is a
 * mock whose promise the test resolves by hand, and a second `useVoice` then shows that the sample
 * was kept.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { recordFile } from '@/platform/recorder'
import { useVoice } from './useVoice'

vi.mock('@/platform/recorder')
vi.mock('@/session/session', () => ({ requireLogin: () => Promise.resolve(true) }))
vi.mock('@/creation/useCreation', async () => {
  const { ref } = await import('vue')
  return { hasPoints: () => Promise.resolve(true), useCreation: () => ({ points: ref(20) }) }
})

test('a microphone that opens after the person has left is closed again; what it heard stays', async () => {
  const soFar = () => new File(['一二三'], 'voice.webm')
  const stop = vi.fn(() => Promise.resolve(soFar()))
  let allow = () => {}
  vi.mocked(recordFile).mockReturnValue(
    new Promise((resolve) => (allow = () => resolve({ stop, soFar }))),
  )
  const page = effectScope()
  const { toggle } = page.run(useVoice)!
  const begun = toggle()
  // `start` awaits the login and the points first; stopping the scope before `recordFile` is
  // called would test a different moment.
  await vi.waitFor(() => expect(recordFile).toHaveBeenCalled())
  page.stop()
  allow()
  await begun
  expect(stop).toHaveBeenCalledOnce()
  const { sample } = effectScope().run(useVoice)!
  expect(sample.value?.file.name).toBe('voice.webm')
  expect(await sample.value?.file.text()).toBe('一二三')
})
