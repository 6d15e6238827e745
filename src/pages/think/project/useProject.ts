import { computed } from 'vue'
import { visit } from '@/documents/participationCopy'
import { globalData } from '@/settings/globalData'
import { maskPrivate } from '@/sheets/core/cellHtml'
import { splitKey } from '@/sheets/core/fields'
import { sheetLayout } from '@/sheets/core/documentLayout'
import { repairColumns } from '@/sheets/core/repair'
import { extractTextFromHTML } from '@/text/html'
import { DAYS_MODE } from '@/documents/addRow'
import { playOf, saveThirdTitle } from './energyTitle'
import { firstFields } from '@/documents/newSheets'
import { projectTemplate } from '@/documents/projectTemplate'
import { sheetParam } from '@/documents/sheetDocument'
import { useCellDocument, type DocumentLink } from '@/documents/useCellDocument'
import { useSheets } from '@/documents/useSheets'

/** One project document: its record, its template, its sheets and the people in it. */
export function useProject(page: { isEmbedded: boolean; address: string }) {
  const project = useCellDocument(saved)
  const { opened, record, cells } = project
  const template = computed(() => opened.value && projectTemplate(opened.value.mode))
  const sheets = useSheets(cells.store, {
    entries: () => template.value?.entries ?? [],
    modeId: () => opened.value?.modeId ?? '',
  })
  const param = computed(() => opened.value && sheetParam(opened.value, record.title.value, true))

  /** A text for records that others read as they stand: nothing private goes along. */
  const forAll = (html: string) => maskPrivate(html, '', param.value?.owner ?? '')

  /** What follows from a text that was accepted, beside the text itself. */
  function saved(key: string) {
    const groups = cells.groups.value
    const play = playOf(opened.value?.article.keywords ?? '')
    const title = groups[0]?.[0]?.title
    if (play && title?.key === key) {
      void saveThirdTitle(extractTextFromHTML(forAll(title.html)), play)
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

  async function open(link: DocumentLink) {
    const shown = await project.open(link, ({ article, mode }) => {
      const { entries, isEmpty } = projectTemplate(mode)
      return {
        rules: { layout: sheetLayout(entries.length) },
        first: () => (isEmpty ? [] : firstFields(entries, article.title, mode.info.name)),
        isEmpty,
      }
    })
    if (!shown) return
    const { article, isMine, modeId } = shown.found
    if (!page.isEmbedded) document.title = article.title
    if (isMine) repair()
    if (!shown.hasCells && modeId === DAYS_MODE && isMine) void sheets.addJCEESheet('after')
    if (isMine || page.isEmbedded) return
    const categoryId = globalData.itemcate
    visit(article, {
      kind: 'project',
      modeId,
      parentId: categoryId,
      categoryId,
      address: page.address,
    })
  }

  return { ...project, template, param, sheets, open }
}

export type Project = ReturnType<typeof useProject>
