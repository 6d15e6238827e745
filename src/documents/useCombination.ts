import { computed, ref, watch } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { cmsArticleDetail, type ArticleDetail, type Id } from '@/backend/operations'
import { albumLayers } from './albumLayers'
import { askPrivatePassword } from './askPrivatePassword'
import { combinationTemplate, isCombination, kindIn } from './combinationTemplate'
import { firstGroups, firstParts } from './contentSheets'
import { numbered } from './gameSheets'
import { headingOf } from './newSheets'
import type { OpenedDocument } from './openDocument'
import { isDocument, isNewDocument, isNewText, noDocument, readerOf } from './parts'
import { sheetContent } from './sheetContent'
import { sheetParam, type InTopology } from './sheetDocument'
import { startStudy } from './studyLesson'
import { structureText } from './structureText'
import { carriedOn } from './summaryFlow'
import { useFolding } from './useFolding'
import { useKeptCopy } from './useKeptCopy'
import { useOpening, type DocumentLink } from './useOpening'
import { useSheets } from './useSheets'
import { useWholeSheets } from './useWhole'
import { UNTITLED, writingGroups } from './writing'
import { showActionSheet, toast } from '@/platform/dialogs'
import { setStorage } from '@/platform/storage'
import { parseAudio } from '@/records/audioLink'
import { templateOf } from '@/records/modeTemplate'
import { store as session } from '@/session/store'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { isBlankHtml } from '@/text/html'
import { parseStored } from '@/text/storedText'
import { textCell } from '@/sheets/core/cellHtml'

export interface CombinationLink extends DocumentLink, InTopology {
  /** The article whose sheets a new document begins with. */
  lingGanId?: string
  /** "edu" and "study" open it as a course. */
  from?: string
  /** The structure whose chains come together in it. */
  heyiId?: string
  /** The game that shows it. */
  gameEnName?: string
}

/** The sheets that an article hands on; none when it can't be read. */
async function readInspiration(id: Id): Promise<readonly unknown[] | undefined> {
  const answer = await answered(cmsArticleDetail(id, session.token))
  const group = isOk(answer) ? parseStored(answer.data.info.content) : undefined
  return Array.isArray(group) ? group : undefined
}

/** Made in a way of thinking that has a password, whatever the link says. */
const isSecret = ({ article, mode, modeId }: OpenedDocument) =>
  [modeId, parseAudio(article.audio).modeId].some((id) => Number(id) === modeIds.diary) ||
  templateOf(mode, 'zuhe')?.issecret !== undefined

/** One combination document: its record, its template and its sheets, which are kept as a whole. */
export function useCombination(page: {
  isEmbedded: boolean
  /** A game is played on it: its circles have a meaning, and one snapshot a day is enough. */
  isGame?: boolean
}) {
  let inspiration: readonly unknown[] | undefined
  const document = useOpening(page, {
    close: () => whole.close(),
    drawnAs: kindIn,
    async prepare(found) {
      // The steps of somebody else's game may name any document.
      if (!isCombination(found)) return noDocument
      if (isNewText(found.article.content) && !isDocument(found.article)) return noDocument
      if (isSecret(found) && !host.isCopy && !(await askPrivatePassword())) return false
      const { lingGanId } = host
      // What others read begins with nothing that a link names: it may be somebody's diary.
      const isFresh = !found.isOpen && isNewText(found.article.content)
      inspiration = lingGanId && isFresh ? await readInspiration(lingGanId) : undefined
      return true
    },
    begin(found) {
      defaultType.value = found.article.status2 ?? 0
      openSheets(found, inspiration)
    },
    learn: (article) => whole.whole.value?.learn(article),
  })
  const { opened, record: ownRecord, state } = document
  /** Which switch page of the template is in use. */
  const defaultType = ref(0)
  const isUntouched = ref(false)
  const kind = computed(() => (opened.value ? kindIn(opened.value) : ''))
  const template = computed(
    () =>
      opened.value &&
      combinationTemplate(opened.value.mode, kind.value, defaultType.value, page.isGame),
  )
  /** Words for which the last save was refused. */
  const errorArr = ref<string[]>([])
  const refused = (words: string[]) => (errorArr.value = words)
  const whole = useWholeSheets({ reloaded, saved, edited, refused })
  const sheets = useSheets(whole.store, {
    entries: () => template.value?.entries ?? [],
    modeId: () => opened.value?.modeId ?? '',
  })
  const param = computed(() => {
    const document = opened.value
    if (!document) return undefined
    const title = ownRecord.title.value
    const isRead = kind.value === 'quanjing'
    const course = { document, title, isEdu: host.from === 'edu', isRead }
    const isCourse = host.from === 'edu' || host.from === 'study'
    return {
      ...sheetParam(document, title, document.isMine),
      ...(isCourse && {
        openLesson: (lesson: Id, name: string) => startStudy(lesson, name, course),
        isEdu: course.isEdu,
      }),
    }
  })
  watch(whole.groups, () => (isUntouched.value = false), { flush: 'sync' })
  let host: Partial<CombinationLink> = {}

  const keepCopy = useKeptCopy(opened)

  function reloaded(article: ArticleDetail) {
    defaultType.value = article.info.status2 ?? 0
    document.renew(article)
    keepCopy()
  }

  function edited(keys: ReadonlySet<string>, before: typeof whole.groups.value) {
    const entries = template.value?.entries ?? []
    const title = ownRecord.title.value
    const carried = carriedOn([before, whole.groups.value], entries, keys, title)
    for (const [key, html] of carried) whole.store.value?.edit(key, { html })
  }

  /** Fields of the record that follow from the sheets. */
  const fields = () => ({
    status2: defaultType.value,
    ...(kind.value === 'album' && albumLayers(whole.groups.value[0]?.[0])),
  })

  /** From its first save on, a document keeps the mode it was made in. */
  function saved() {
    const { tuopuID, parentCateId } = host
    if (tuopuID && categoryIds.handOver.includes(Number(parentCateId))) {
      const isStructure = Number(opened.value?.modeId) === modeIds.bookStructure
      if (isStructure) setStorage(`e${tuopuID}`, structureText(whole.groups.value))
    }
    if (opened.value && !ownRecord.extJson.value.modeData) void ownRecord.saveExt(() => ({}))
    keepCopy()
  }

  function groupsOf(found: OpenedDocument, at: number, title = found.article.title) {
    const { mode } = found
    const kind = kindIn(found)
    const { entries, isEmpty, pages } = combinationTemplate(mode, kind, at, page.isGame)
    if (kind === 'sanliang') return writingGroups(entries)
    const count = Math.max(...pages.map((one) => one.entries.length))
    return firstGroups(entries, headingOf(title, mode.info.name), { isEmpty, count })
  }

  /** A new document can begin with another page of its template, until somebody writes in it. */
  function switchType(at: number) {
    if (!opened.value) return
    defaultType.value = at
    whole.content.value?.bringBack(groupsOf(opened.value, at, ownRecord.title.value))
    isUntouched.value = true
    toast('已切换')
  }

  async function choosePage() {
    const { pages, switchButton } = template.value!
    const names = pages.map(
      ({ name }, at) => (name || `模式${at + 1}`) + (at === defaultType.value ? ' (当前使用)' : ''),
    )
    const chosen = await showActionSheet(names, switchButton).catch(() => -1)
    if (chosen >= 0) switchType(chosen)
  }

  function openSheets(found: OpenedDocument, inspiration?: readonly unknown[]) {
    const { article, extJson, isMine } = found
    const read = readerOf(kind.value)
    const begin = () => {
      const [first = [], ...groups] = groupsOf(found, 0)
      return firstParts([inspiration ?? first, ...groups], kind.value)
    }
    whole.open(
      { info: article, extJson },
      (text, changed) => {
        const first = isNewDocument(text, kind.value) ? begin() : read(text)
        const options = { uid: session.uid, random: Math.random, changed }
        const content = sheetContent(first, options, read)
        return host.gameEnName === 'radar' ? numbered(content) : content
      },
      {
        isMine,
        hasSnapshots: page.isGame ? 'daily' : kind.value !== 'album',
        // Whoever only opens a panorama keeps no other phone waiting.
        begins: kind.value === 'quanjing' ? 'load' : 'save',
        fields,
        restored: ({ status2 = 0 }) => (defaultType.value = status2),
      },
    )
    const isLeft = whole.content.value?.unsaved // by an earlier visit
    isUntouched.value = isMine && !isLeft && isNewDocument(article.content, kind.value)
  }

  const isHeyi = ref(false)
  function open(link: CombinationLink) {
    host = link
    isHeyi.value = !!link.heyiId
    return document.open(link)
  }

  /** Sheets that bore the document's title, or none, follow it; a new one's bear its first name as a hint. */
  let titled = ''
  const record = {
    ...ownRecord,
    rename(text: string) {
      titled ||= ownRecord.title.value || ' '
      ownRecord.rename(text)
    },
    endRename() {
      if (ownRecord.title.value.trim()) ownRecord.endRename()
      else ownRecord.clearTitle(kind.value === 'sanliang' ? UNTITLED : '  ')
      const html = textCell(ownRecord.title.value)
      const sheets = whole.groups.value.flat().flatMap((sheet) => [sheet, ...(sheet.circles ?? [])])
      const wasUntouched = isUntouched.value
      for (const { title } of sheets) {
        if (titled && (isBlankHtml(title.html) || [titled, textCell(titled)].includes(title.html)))
          whole.store.value?.edit(title.key, { html })
      }
      titled = ''
      isUntouched.value = wasUntouched // only a name was given
    },
  }

  return {
    opened,
    state,
    kind,
    template,
    errorArr,
    isHeyi,
    /** Stored as `status2`; a game without switch pages keeps a mark of its own there. */
    defaultType,
    param,
    record,
    whole,
    cells: { store: whole.store, groups: whole.groups },
    sheets,
    folding: useFolding({ opened, record }, () => template.value),
    /** A new document of this person, in which nobody has written yet. */
    isUntouched,
    place: () => host,
    /** Another page of the template may take the place of the one that shows. */
    canSwitch: computed(() => isUntouched.value && template.value!.pages.length > 1),
    choosePage,
    open,
  }
}

export type Combination = ReturnType<typeof useCombination>
