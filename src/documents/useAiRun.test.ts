import { beforeEach, expect, it, vi } from 'vitest'
import { stepModes } from '@/ai/prompts/stepModes'
import type { Sheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import type { SheetStore } from '@/sheets/store/sheetStore'
import { aiSteps } from './aiSteps'
import { useAiRun } from './useAiRun'

const fill = vi.hoisted(() => vi.fn())
vi.mock('@/sheets/fill/useFill', () => ({ useFill: () => ({ fill, stop: vi.fn() }) }))
vi.mock('@/sheets/fill/useSheetAi', () => ({ mayOverwrite: () => Promise.resolve(true) }))
vi.mock('@/ai/paidAnswer', () => ({ checkPoints: () => Promise.resolve(true) }))
vi.mock('@/ai/promptLibrary', () => ({ generatePrompt: () => Promise.resolve('问') }))
vi.mock('@/backend/utility', () => ({ saveKaiweiRecord: vi.fn() }))
vi.mock('@/platform/dialogs', () => ({
  showLoading: vi.fn(),
  hideLoading: vi.fn(),
  toast: vi.fn(),
}))

beforeEach(() => fill.mockReset())

it.each(['full', 'failed'])('a step that ended as %s is asked again, not left out', async (end) => {
  const sheet: Sheet = newSheet({}, 'liushui')!
  const modeId = stepModes.structure[0]!
  const run = useAiRun({
    modeId: () => modeId,
    store: () => ({}) as SheetStore,
    groups: () => aiSteps(modeId).map(() => [sheet]),
    owner: () => '',
    about: () => ({}) as never,
    follows: () => false,
    show: vi.fn(),
  })
  fill.mockResolvedValueOnce('done').mockResolvedValueOnce(end).mockResolvedValue('done')
  await run.start(0, 2)
  expect([run.state.value, run.nowStepIndex.value]).toEqual(['halted', 1])
  await run.resume()
  expect([run.state.value, fill.mock.calls.length]).toEqual(['finished', 4])
})
