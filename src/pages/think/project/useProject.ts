import { computed, ref, shallowRef } from 'vue'
import { isNone, isOk, NO_ANSWER, type ApiResponse } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { openDocument, type OpenedDocument } from '@/documents/openDocument'
import { heardOrKept } from '@/documents/phoneCopy'
import { participationCopy } from '@/documents/participationCopy'
import { useRecord } from '@/documents/useRecord'
import { confirmed } from '@/platform/dialogs'
import { globalData } from '@/settings/globalData'
import { maskPrivate } from '@/sheets/core/cellHtml'
import { splitKey } from '@/sheets/core/fields'
import { sheetLayout } from '@/sheets/core/documentLayout'
import { repairColumns } from '@/sheets/core/repair'
import { extractTextFromHTML } from '@/text/html'
import { DAYS_MODE } from '@/documents/addRow'
import { roundOf, saveThirdTitle } from './energyTitle'
import { firstFields } from '@/documents/newSheets'
import { projectTemplate } from '@/documents/projectTemplate'
import { sheetParam, type DocumentState } from '@/documents/sheetDocument'
import { useCells } from '@/documents/useCells'
import { useParticipants } from '@/documents/useParticipants'
import { useSheets } from '@/documents/useSheets'

export interface ProjectLink {
  id: Id
  cateId?: string
  pid?: string
}

/** One project document: its record, its template, its sheets and the people in it. */
export function useProject(page: { isEmbedded: boolean; address: string }) {
  const opened = shallowRef<OpenedDocument>()
  const state = ref<DocumentState>('opening')
  const template = computed(() => opened.value && projectTemplate(opened.value.mode))
  const record = useRecord(opened)
  const participants = useParticipants(record, () => opened.value?.article)
  const cells = useCells(saved)
  const sheets = useSheets(cells.store, {
    entries: () => template.value?.entries ?? [],
    modeId: () => opened.value?.modeId ?? '',
  })
  const param = computed(() => opened.value && sheetParam(opened.value, record.title.value, true))
  let asked = 0

  /** A text for records that others read as they stand: nothing private goes along. */
  const forAll = (html: string) => maskPrivate(html, '', param.value?.owner ?? '')

  /** What follows from a text that was accepted, beside the text itself. */
  function saved(key: string) {
    void participants.join()
    const groups = cells.groups.value
    const round = roundOf(opened.value?.article.keywords ?? '')
    const title = groups[0]?.[0]?.title
    if (round && title?.key === key) {
      void saveThirdTitle(extractTextFromHTML(forAll(title.html)), round)
    }
    // The record carries the summaries of all flows, so that lists and searches know them.
    if (splitKey(key).part !== 'onezong') return
    const flows = groups.flat().filter((sheet) => sheet.kind === 'liushui')
    const content = flows.map(({ summary }) => `<br />${forAll(summary.html)}`).join('')
    void record.save({ content: content || ' ' })
  }

  function repair() {
    const torn = cells.groups.value.flat().filter((sheet) => repairColumns(sheet) !== sheet)
    for (const { title } of torn) void cells.store.value?.change(title.key, repairColumns)
  }

  function fail(answer: ApiResponse) {
    cells.close()
    state.value = answer.code === NO_ANSWER ? 'unheard' : 'failed'
    if (state.value === 'unheard') return
    const content = answer.msg || '文档暂时打不开'
    void confirmed({ content, showCancel: false })
  }

  /** The answer has come after all, when the phone's copy was shown already. */
  function update(answer: ApiResponse<OpenedDocument>) {
    if (answer.code === NO_ANSWER) return
    if (!isOk(answer)) return fail(answer)
    opened.value = answer.data
    record.show(answer.data)
  }

  async function open(link: ProjectLink) {
    const mine = ++asked
    const isLate = () => mine !== asked
    cells.close()
    opened.value = undefined
    state.value = 'opening'

    const reading = openDocument(link.id, link)
    const { answer, isKept, heard } = await heardOrKept(`document-${link.id}`, reading)
    if (isLate()) return
    if (!isOk(answer)) return fail(answer)
    const { data: found } = answer
    const { article, isMine, modeId } = found
    const { entries, isEmpty } = projectTemplate(found.mode)
    const first = () => (isEmpty ? [] : firstFields(entries, article.title, found.mode.info.name))
    const read = await cells.open(found, { layout: sheetLayout(entries.length) }, first)
    if (isLate()) return
    if (!isOk(read) && !(isEmpty && isNone(read))) return fail(read)

    opened.value = found
    record.show(found)
    state.value = 'shown'
    if (isKept) void heard.then((late) => !isLate() && update(late))
    if (!page.isEmbedded) document.title = article.title
    if (isMine) repair()
    if (isNone(read) && modeId === DAYS_MODE && isMine) void sheets.addJCEESheet('after')
    if (isMine || page.isEmbedded) return
    participationCopy({
      id: article.id,
      title: article.title,
      keywords: article.keywords,
      kind: 'project',
      modeId,
      parentId: globalData.itemcate,
      categoryId: globalData.itemcate,
      address: page.address,
    }).catch(() => {})
  }

  return {
    opened,
    state,
    template,
    param,
    record,
    people: participants.people,
    cells,
    sheets,
    open,
  }
}

export type Project = ReturnType<typeof useProject>
