/*
 * Joins one project document with its template, its sheets and the right to write. `open` keeps
 * what the link says before it calls `project.open`, because `planOf` then needs `begins` for the
 * document found, and the plan's `first` notes whether it starts blank. Afterwards the owner's
 * torn sheets are mended, while a visit by somebody else is recorded.
 */
import { computed } from 'vue'
import { visit } from '@/documents/participationCopy'
import { globalData } from '@/settings/globalData'
import { maskPrivate } from '@/sheets/core/cellHtml'
import { repairColumns } from '@/sheets/core/repair'
import { extractTextFromHTML } from '@/text/html'
import { DAYS_MODE } from '@/documents/addRow'
import { cellRules } from '@/documents/documentCells'
import { playOf, saveThirdTitle } from './energyTitle'
import { firstFields } from '@/documents/newSheets'
import { projectTemplate } from '@/documents/projectTemplate'
import { sheetParam, type InTopology } from '@/documents/sheetDocument'
import { useCellDocument, type CellPlan } from '@/documents/useCellDocument'
import type { OpenedDocument } from '@/documents/openDocument'
import type { DocumentLink } from '@/documents/useOpening'
import { useSheets } from '@/documents/useSheets'

/** One project document: its record, its template, its sheets and the people in it. */
export function useProject(page: { isEmbedded: boolean; address: string }) {
  /** Nobody has written in it yet, and it begins without sheets. */
  let isBlank = false
  /** With how many sheets its groups begin where a game says so. */
  let begins: number[] = []
  let host: InTopology = {}
  // Both functions are hoisted, so they can be passed here, but `saved` uses `opened` and `cells`
  // from the next line and must not be called before that has run.
  const project = useCellDocument(page, planOf, saved)
  const { opened, record, cells } = project
  const template = computed(() => opened.value && projectTemplate(opened.value.mode))
  // Passed as functions, so that the sheets ask for the document open at the time.
  const sheets = useSheets(cells.store, {
    entries: () => template.value?.entries ?? [],
    modeId: () => opened.value?.modeId ?? '',
  })
  /** Who came to it by an album only reads. */
  const mayWrite = computed(
    () => !!opened.value?.isMine || !!opened.value?.article.organizeEditable,
  )
  const param = computed(
    () => opened.value && sheetParam(opened.value, record.title.value, mayWrite.value),
  )

  /** A play bears the title of the document in which it is thought on, without what is private there. */
  function saved(key: string) {
    const play = playOf(opened.value?.article.keywords ?? '')
    const title = cells.groups.value[0]?.[0]?.title
    if (!play || title?.key !== key) return
    // Masking comes first because it works on the HTML, of which extracting leaves only text.
    const text = extractTextFromHTML(maskPrivate(title.html, '', param.value?.owner ?? ''))
    void saveThirdTitle(text, play)
  }

  function repair() {
    // Compared by identity: this relies on `repairColumns` returning the same sheet when nothing
    // is torn. A copy would make every sheet count as torn and be written.
    const torn = cells.groups.value.flat().filter((sheet) => repairColumns(sheet) !== sheet)
    for (const { title } of torn) void cells.store.value?.change(title.key, repairColumns)
  }

  function planOf(found: OpenedDocument): CellPlan {
    const { article, mode } = found
    const { entries: asTold, isEmpty } = projectTemplate(mode)
    // The link's '3,,2' becomes [3, 0, 2]: the first group begins with 3 sheets, the second keeps
    // the template's number because 0 is falsy, the third begins with 2. Groups past the end of
    // the list keep theirs too.
    const entries = asTold.map((entry, at) => ({ ...entry, begins: begins[at] || entry.begins }))
    const first = () => {
      isBlank = isEmpty
      return isEmpty ? [] : firstFields(entries, article.title, mode.info.name)
    }
    return { rules: cellRules.project(found), first, isEmpty }
  }

  async function open(link: DocumentLink & InTopology & { begins?: string }) {
    host = link
    // Reset before the opening, which may set it through `first`; otherwise the value of the
    // document before would remain.
    isBlank = false
    begins = (link.begins ?? '').split(',').map(Number)
    const found = await project.open(link)
    if (!found) return
    const { article, isMine, modeId } = found
    if (isMine) repair()
    if (isBlank && modeId === DAYS_MODE && isMine) void sheets.addJCEESheet('after')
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

  // `open` stands after the spread, so callers get the one above and not the bare `project.open`.
  // `place` is a function because `host` changes with each opening.
  return { ...project, template, param, mayWrite, sheets, place: () => host, open }
}

export type Project = ReturnType<typeof useProject>
