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

test('a microphone that opens after the person has left is closed again', async () => {
  const stop = vi.fn(() => Promise.resolve(new File([], 'voice')))
  let allow = () => {}
  vi.mocked(recordFile).mockReturnValue(
    new Promise((resolve) => (allow = () => resolve({ stop }))),
  )
  const page = effectScope()
  const { toggle } = page.run(useVoice)!
  const begun = toggle()
  await vi.waitFor(() => expect(recordFile).toHaveBeenCalled())
  page.stop()
  allow()
  await begun
  expect(stop).toHaveBeenCalledOnce()
})
