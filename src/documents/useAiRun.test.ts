/*
 * Runs the real step logic of `useAiRun` with the AI, the points check, the dialogs and the prompt
 * library replaced by mocks. `openRun` builds a run over one sheet, and what `fill` resolves to
 * decides whether the run goes on or halts. The mocks are shared by the tests, so they are reset
 * before each one.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { stepModes } from '@/ai/prompts/stepModes'
import { store as session } from '@/session/store'
import type { Sheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import type { SheetStore } from '@/sheets/store/sheetStore'
import { aiSteps } from './aiSteps'
import { useAiRun } from './useAiRun'

/**
 * `vi.mock` calls are lifted above the imports, so the mocks their factories use must be created
 * in `vi.hoisted`.
 */
const [fill, generatePrompt] = vi.hoisted(() => [vi.fn(), vi.fn()])
vi.mock('@/sheets/fill/useFill', () => ({ useFill: () => ({ fill, stop: vi.fn() }) }))
vi.mock('@/sheets/fill/useSheetAi', () => ({ mayOverwrite: () => Promise.resolve(true) }))
vi.mock('@/ai/paidAnswer', () => ({ checkPoints: () => Promise.resolve(true) }))
vi.mock('@/ai/promptLibrary', () => ({ generatePrompt }))
vi.mock('@/backend/utility', () => ({ saveKaiweiRecord: vi.fn() }))
vi.mock('@/platform/dialogs', () => ({
  showLoading: vi.fn(),
  hideLoading: vi.fn(),
  toast: vi.fn(),
}))

beforeEach(() => {
  fill.mockReset()
  // The reset also drops the resolved value; with no prompt a step ends as "unasked" and `fill` is
  // never called.
  generatePrompt.mockReset().mockResolvedValue('问')
})

function openRun(sheet: Sheet) {
  const modeId = stepModes.structure[0]!
  return useAiRun({
    modeId: () => modeId,
    store: () => ({}) as SheetStore,
    // One group per step, all holding the same sheet, so that a step finds something to fill.
    groups: () => aiSteps(modeId).map(() => [sheet]),
    owner: () => '7',
    about: () => ({}) as never,
    follows: () => false,
    show: vi.fn(),
  })
}

it('what everybody reads is not told from the private words of who asks', async () => {
  Object.assign(session, { uid: '7' })
  const sheet = newSheet({}, 'liushui')!
  // Asker and owner are both "7", yet the marked words must stay out of the prompt.
  const summary = { ...sheet.summary, html: '<p>早起<s data-author="7">去见她</s></p>' }
  fill.mockResolvedValue('done')
  await openRun({ ...sheet, summary }).start(0)
  const asked = JSON.stringify(generatePrompt.mock.calls)
  expect([asked.includes('早起'), asked.includes('去见她')]).toEqual([true, false])
})

it.each(['full', 'failed'])('a step that ended as %s is asked again, not left out', async (end) => {
  const run = openRun(newSheet({}, 'liushui')!)
  // Steps 0 and 1 use up the first two answers; resuming asks 1 again and then 2, four calls in
  // all.
  fill.mockResolvedValueOnce('done').mockResolvedValueOnce(end).mockResolvedValue('done')
  await run.start(0, 2)
  expect([run.state.value, run.nowStepIndex.value]).toEqual(['halted', 1])
  await run.resume()
  expect([run.state.value, fill.mock.calls.length]).toEqual(['finished', 4])
})

it('a run that was under way when the page was loaded anew goes on from its step', async () => {
  const run = openRun(newSheet({}, 'liushui')!)
  fill.mockResolvedValue('done')
  run.showLeft({ at: 1, first: 0, last: 2, asked: '问过的' })
  expect(run.state.value).toBe('halted')
  await run.resume()
  expect([run.state.value, fill.mock.calls.length]).toEqual(['finished', 2])
  expect(run.span.value).toEqual({ first: 0, last: 2 })
  // In other words it would be another question, and paid for again.
  expect(fill.mock.calls.map(([{ prompt }]) => prompt)).toEqual(['问过的', '问'])
})
