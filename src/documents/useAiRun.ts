import { computed, ref, shallowRef } from 'vue'
import type { PromptPage } from '@/ai/prompts/page'
import { checkPoints } from '@/ai/paidAnswer'
import { saveKaiweiRecord } from '@/backend/utility'
import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { store as session } from '@/session/store'
import { maskSheet } from '@/sheets/core/cellHtml'
import type { Sheet } from '@/sheets/core/model'
import { scriptReader } from '@/sheets/fill/cellAnswer'
import { fillBase, reachedCells } from '@/sheets/fill/sheetFill'
import { useFill } from '@/sheets/fill/useFill'
import { mayOverwrite } from '@/sheets/fill/useSheetAi'
import type { SheetStore } from '@/sheets/store/sheetStore'
import { closeOpenCell } from '@/sheets/ui/useOpenCell'
import { aiSteps, promptSheet, type AiStep } from './aiSteps'

export interface RunDocument {
  modeId: () => number | string
  store: () => SheetStore | undefined
  groups: () => readonly (readonly Sheet[])[]
  /** Whose document it is. */
  owner: () => string
  /** What the prompts are told of the document beside its sheets. */
  about: () => Pick<
    PromptPage,
    'thinkTitle' | 'thinkIntro' | 'extJson' | 'tuopuID' | 'parentCateId'
  >
  /** Whether the page goes along with the AI; `show` brings the sheet of a step into view. */
  follows: () => boolean
  show: (step: AiStep) => void
}

/** Where a run was when its page was thrown away. */
export interface LeftRun {
  at: number
  first: number
  last: number
  asked: string
}

/** The AI works through a document: the sheet of one step after the other. Leaving the page ends it. */
export function useAiRun(document: RunDocument) {
  const { fill, stop: stopFill } = useFill()
  const allAiSteps = computed(() => aiSteps(document.modeId()))
  const nowStepIndex = ref(0)
  /** The steps of the run: where it began and which comes last. */
  const span = shallowRef({ first: 0, last: 0 })
  const state = ref<'idle' | 'running' | 'halted' | 'finished'>('idle')
  const step = computed(() => allAiSteps.value[nowStepIndex.value])
  /** What people write after the run began isn't replaced. */
  let base = fillBase([])
  let isStopped = false
  let isStarting = false
  /** Begun on a page that the phone then threw away. */
  let isLeft = false
  /** What the step under way asks. Asked in the same words after a reload, the AI's answer is there and paid for. */
  const question = shallowRef('')

  /** The first sheet of its group; of several compositions the newest. */
  const sheetOf = ({ group }: AiStep) => {
    const sheets = document.groups()[group]
    return sheets?.findLast(({ kind }) => kind === 'write') ?? sheets?.[0]
  }

  /** Everybody reads what the AI writes: it learns nobody's private words, not even those of who asks. */
  const readable = (sheet: Sheet) => promptSheet(maskSheet(sheet, '', document.owner()))

  /** The prompt of a step, from the sheets as they are by now. */
  async function getPromptTip({ id }: AiStep): Promise<string> {
    // A step may learn from the library first.
    showLoading('')
    try {
      const { generatePrompt } = await import('@/ai/promptLibrary')
      return await generatePrompt({
        ...document.about(),
        cateId: document.modeId(),
        stepIdNoGoto: id,
        tablesData: document.groups().map((sheets) => sheets.map(readable)),
      })
    } finally {
      hideLoading()
    }
  }

  /** Fills the sheet of a step; the run goes on by itself when that is done. */
  async function runStep(now: AiStep): ReturnType<typeof fill> {
    const sheet = sheetOf(now)
    const store = document.store()
    if (!sheet || !store) {
      toast('这一步的表格不在了')
      return 'unasked'
    }
    const follows = document.follows()
    if (follows) document.show(now)
    const prompt = question.value || (await getPromptTip(now).catch(() => undefined))
    if (isStopped) return 'unasked'
    if (!prompt) {
      toast(prompt === '' ? '这一步没有可以问AI的内容' : '这一步的资料没有取到，请重试')
      return 'unasked'
    }
    question.value = prompt
    const { model, chain } = now
    saveKaiweiRecord(prompt, model ?? '', session.uid)
    const owner = document.owner()
    const isStep = span.value.last > span.value.first
    const read = sheet.kind === 'write' ? scriptReader(sheet) : undefined
    return fill({ store, sheet, prompt, owner, model, chain, base, isStep, follows, read })
  }

  async function getAllAIanswer() {
    isStopped = false
    state.value = 'running'
    for (;;) {
      const ending = await runStep(step.value!)
      question.value = ''
      if (ending !== 'done') return void (state.value = 'halted')
      if (nowStepIndex.value >= span.value.last) return void (state.value = 'finished')
      nowStepIndex.value++
      if (isStopped) return void (state.value = 'halted')
    }
  }

  /** Runs the steps from one to another, after asking whether old texts may go. */
  async function start(first: number, last = first, from = first, asked = '') {
    const steps = allAiSteps.value.slice(from, last + 1)
    if (isStarting || state.value === 'running' || !steps.length) return
    const sheets = steps.map(sheetOf).filter((sheet) => !!sheet)
    isStarting = true
    const mayStart =
      (await mayOverwrite(sheets.flatMap(reachedCells))) && (await checkPoints().catch(() => false))
    isStarting = false
    if (!mayStart) return
    closeOpenCell()
    span.value = { first, last: from + steps.length - 1 }
    nowStepIndex.value = from
    base = fillBase(sheets)
    isLeft = false
    question.value = asked
    await getAllAIanswer()
  }

  return {
    allAiSteps,
    nowStepIndex,
    span,
    state,
    step,
    question,
    start,
    /** Takes a halted run up at the step where it ended. */
    resume() {
      const { first, last } = span.value
      if (state.value !== 'halted') return undefined
      return isLeft ? start(first, last, nowStepIndex.value, question.value) : getAllAIanswer()
    },
    /** Shows a run that was under way when the page was loaded anew. */
    showLeft({ at, first, last, asked }: LeftRun) {
      if (state.value !== 'idle' || !allAiSteps.value[last]) return
      isLeft = true
      span.value = { first, last }
      nowStepIndex.value = at
      question.value = asked
      state.value = 'halted'
    },
    stop() {
      isStopped = true
      stopFill()
    },
    close: () => (state.value = 'idle'),
  }
}

export type AiRun = ReturnType<typeof useAiRun>
