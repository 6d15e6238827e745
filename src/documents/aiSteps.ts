import { stepModes } from '@/ai/prompts/stepModes'
import type { PromptSheet } from '@/ai/prompts/page'
import { textCell } from '@/sheets/core/cellHtml'
import { isGrid } from '@/sheets/core/cells'
import { keepBoth, mergeTexts } from '@/sheets/core/mergeTexts'
import type { Sheet } from '@/sheets/core/model'
import { isWritten } from '@/sheets/fill/sheetFill'

/** One sheet that the AI fills on its way through a document: the first of its group. */
export interface AiStep {
  /** Tells the prompt library which prompt is meant. */
  id: string
  group: number
  /** How the relay streams the answer. */
  model?: string
  /** What the button of its group says; else its template's word. */
  button?: string
  /** What people know the step by; else its group's title. */
  name?: string
  /** The answer is a chain of stages. */
  chain?: boolean
}

const quick = 'createChatCompletionStreamed_doubao_seed_nothinking'

const doubleBrain: AiStep[] = [
  { id: 'title-0', group: 0, model: quick, name: '全学习' },
  { id: 'title-1', group: 1, model: quick, name: 'Moravel' },
  { id: 'title-2', group: 2, model: quick, name: '三量流水' },
  { id: 'title-3', group: 3, model: quick, name: '思考链', chain: true },
  { id: 'title-4', group: 4, model: quick, name: '分层分类宏观尺子' },
  { id: 'title-5', group: 5, model: quick, name: '微观尺子基础代码编织原理' },
  { id: 'title-6', group: 6, model: quick, name: '重塑创新集成' },
  { id: 'title-8', group: 8, model: quick, name: '落地' },
]
const structure: AiStep[] = [
  { id: 'title-0', group: 0, model: quick, chain: true },
  { id: 'title-1', group: 1, model: quick },
  { id: 'title-2', group: 2, model: quick },
]
/** Out of nine columns of material an outline, and out of that a script. */
const play: AiStep[] = [
  { id: 'outline', group: 3, button: 'AI生成颗粒剧本大纲' },
  { id: 'script', group: 4, button: 'AI生成剧本' },
]
const reading: AiStep[] = [
  { id: 'title-0-0', group: 0, model: 'createChatCompletionStreamed1' },
  { id: 'title-1-0', group: 1, model: 'createChatCompletionStreamed1' },
]

const isOneOf = (modes: readonly number[], modeId: number | string) =>
  modes.includes(Number(modeId))

export const isDoubleBrain = (modeId: number | string) => isOneOf(stepModes.doubleBrain, modeId)
export const isReading = (modeId: number | string) => isOneOf(stepModes.reading, modeId)

/** The steps in which the AI works through documents of a way of thinking; most have none. */
export function aiSteps(modeId: number | string): readonly AiStep[] {
  if (isDoubleBrain(modeId)) return doubleBrain
  if (isReading(modeId)) return reading
  if (isOneOf(stepModes.play, modeId)) return play
  return isOneOf(stepModes.structure, modeId) ? structure : []
}

/** The group whose first column tells the AI what the document is about. */
export const introGroup = (modeId: number | string) => {
  if (isDoubleBrain(modeId)) return 7
  return isOneOf(stepModes.structure, modeId) ? 3 : undefined
}

/** Its cell with another description in the place of the one before; what somebody wrote there stays. */
export function introCell(html: string, intro: string, before: string): string {
  const [was, now] = [textCell(before), textCell(intro)]
  if (!isWritten({ html }) || html === was) return now
  return mergeTexts([was], html, now) ?? keepBoth(html, now, was)
}

/** A sheet as the prompts read it. */
export function promptSheet(sheet: Sheet): PromptSheet {
  const onezong = sheet.summary.html
  if (isGrid(sheet)) {
    const rows = sheet.layers.flatMap((layer) => layer.rows)
    return { onezong, jilu: rows.map((row) => row.map((cell) => cell.html)) }
  }
  return {
    onezong,
    jilu: sheet.columns.map(({ flow, summary }) => [flow.html, summary.html]),
    cateInfo: sheet.columns.map(({ head }) => head.html),
  }
}
