import { computed, proxyRefs, ref, watch } from 'vue'
import type { AiChatMessage } from '@/ai/chatTurns'
import type { Id } from '@/backend/operations'
import { introCell, introGroup, isDoubleBrain, isReading } from './aiSteps'
import { useAiRun, type LeftRun } from './useAiRun'
import { toast } from '@/platform/dialogs'
import { overReload } from '@/platform/overReload'
import { getStorage, setStorage } from '@/platform/storage'
import { isGrid } from '@/sheets/core/cells'
import { askBeforeLeaving } from '@/ai/paidAnswer'
import { isCellOpen } from '@/sheets/ui/useOpenCell'
import { modeIds } from '@/settings/catalogue'
import type { SheetDocument } from './sheetDocument'

const studyLabels: Readonly<Record<string, string>> = {
  [modeIds.knowledge]: '添加读书内容',
  [modeIds.bookStructure]: 'AI全自动解构',
}

/** The AI at work on a document: its steps, the texts it starts from, and the talk beside them. */
export function useAssistant(
  { opened, template, record, cells, place, isHeyi }: SheetDocument,
  scrollTo: (id: string) => void,
) {
  const modeId = computed(() => opened.value?.modeId ?? '')
  const modeName = computed(() => opened.value?.mode.info.name ?? '')
  const ext = (name: string) => String(record.extJson.value[name] ?? '')
  const autoScroll = ref(getStorage('userAgreementStatus') !== 'no')
  const showInput = ref(false)
  const showAddStudyDialog = ref(false)
  const showChat = ref(false)
  /** The chat stays alive once it was opened. */
  const hasChat = ref(false)
  const aiMode = ref<'' | 'auto' | 'hand'>('')

  const run = useAiRun({
    modeId: () => modeId.value,
    store: () => cells.store.value,
    groups: () => cells.groups.value,
    owner: () => String(opened.value?.article.uid ?? ''),
    about: () => ({
      tuopuID: place?.().tuopuID,
      parentCateId: place?.().parentCateId,
      thinkTitle: record.title.value,
      thinkIntro: ext('thinkIntro'),
      extJson: { thinkIntro: ext('thinkIntro'), studyCon: ext('studyCon') },
    }),
    follows: () => autoScroll.value,
    // Nobody is taken away from the line they are writing.
    show: ({ group }) => isCellOpen.value || scrollTo(`title-${group}`),
  })

  // A phone that throws the page away in the middle of a run shows afterwards where it stands.
  const underWay = overReload<LeftRun & { id?: Id }>('run')
  const documentId = () => opened.value?.article.id
  watch(
    documentId,
    (id) => {
      const left = underWay.read()
      if (id && left?.id === id) run.showLeft(left)
    },
    { immediate: true },
  )
  watch([run.state, run.nowStepIndex, run.question], ([state, at, asked]) => {
    const { first, last } = run.span.value
    if (first < last && ['running', 'halted'].includes(state))
      underWay.keep({ id: documentId(), at, first, last, asked })
    else underWay.forget()
  })

  // Who writes before the run goes on asks about that, too.
  watch(isCellOpen, (isOpen) => {
    if (isOpen && run.state.value === 'halted') run.question.value = ''
  })

  // Also between two answers.
  askBeforeLeaving(() => run.state.value === 'running')

  const stepName = (index: number) => {
    const step = run.allAiSteps.value[index]
    return step ? (step.name ?? template.value?.entries[step.group]?.title ?? '') : ''
  }
  const stepList = computed(() => run.allAiSteps.value.map((_, index) => stepName(index)))

  function aiAuto() {
    aiMode.value = 'auto'
    showInput.value = true
  }

  /** The AI button of a group fills its sheet; the first one asks for the topic before. */
  async function useAi(group: number) {
    const index = run.allAiSteps.value.findIndex((step) => step.group === group)
    if (index < 0) return toast('这张表由你自己写')
    aiMode.value = 'hand'
    if (group === 0) showInput.value = true
    else await run.start(index)
  }

  /** The description also stands in the sheet that the later steps read, beside what somebody wrote there. */
  function writeIntro(intro: string, before: string) {
    const sheet = cells.groups.value[introGroup(modeId.value) ?? -1]?.[0]
    const cell = sheet && !isGrid(sheet) ? sheet.columns[0]?.flow : undefined
    if (cell) cells.store.value?.edit(cell.key, { html: introCell(cell.html, intro, before) })
  }

  async function inputConfirm(topic: { title: string; intro: string; first: number }) {
    if (topic.title !== record.title.value) {
      record.rename(topic.title)
      record.endRename()
    }
    const before = ext('thinkIntro')
    if (!(await record.saveExt(() => ({ thinkIntro: topic.intro })))) return false
    if (aiMode.value === 'hand') writeIntro(topic.intro, before)
    const last = aiMode.value === 'hand' ? 0 : run.allAiSteps.value.length - 1
    void run.start(aiMode.value === 'hand' ? 0 : topic.first, last)
    return true
  }

  async function saveStudy(studyCon: string) {
    if (!(await record.saveExt(() => ({ studyCon })))) return false
    if (isReading(modeId.value)) void run.start(0, run.allAiSteps.value.length - 1)
    return true
  }

  return proxyRefs({
    run,
    stepName,
    stepList: computed(() => (aiMode.value === 'auto' ? stepList.value : [])),
    modeName,
    title: record.title,
    thinkIntro: computed(() => ext('thinkIntro')),
    studyCon: computed(() => ext('studyCon')),
    messages: computed(() => record.extJson.value.messages as AiChatMessage[] | undefined),
    autoScroll: computed({
      get: () => autoScroll.value,
      set(value) {
        autoScroll.value = value
        setStorage('userAgreementStatus', value ? 'ok' : 'no')
      },
    }),
    showInput,
    showAddStudyDialog,
    showChat,
    hasChat,
    openChat: () => (hasChat.value = showChat.value = true),
    /** What the AI button of a group says. */
    stepButton(group: number) {
      const own = run.allAiSteps.value.find((step) => step.group === group)?.button
      const name = own ?? template.value?.entries[group]?.button
      return isHeyi?.value ? name?.replace('AI分步双脑', 'AI合一分步双脑') : name
    },
    canRunAll: computed(() => isDoubleBrain(modeId.value) && !isHeyi?.value),
    /** What the button for study content says; none where the template wants no such content. */
    studyLabel: computed(() =>
      template.value?.hasStudy && opened.value?.isMine
        ? (studyLabels[modeId.value] ?? '添加学习内容')
        : '',
    ),
    studySteps: computed(() => (isReading(modeId.value) ? run.allAiSteps.value.length : 0)),
    aiAuto,
    useAi,
    inputConfirm,
    saveStudy,
    aiWriteData: computed(() => ext('aiWriteData')),
    saveAIWriteData: record.saveWriting,
    saveMessages: record.saveMessages,
  })
}

export type Assistant = ReturnType<typeof useAssistant>
