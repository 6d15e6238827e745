/*
 * Joins the parts of a document written together: its cells, its template, its tables and the
 * notice when the author closes it. useCellDocument opens the document and is handed planOf and
 * register to call back; template and param are computed from opened and so follow it. openBiao
 * changes who may write, and register leaves a copy with those who join in.
 */
import { computed } from 'vue'
import { cellRules } from '@/documents/documentCells'
import type { OpenedDocument } from '@/documents/openDocument'
import { participationCopy } from '@/documents/participationCopy'
import { sheetParam } from '@/documents/sheetDocument'
import { useCellDocument, type CellPlan } from '@/documents/useCellDocument'
import { useSheets } from '@/documents/useSheets'
import { toast } from '@/platform/dialogs'
import { coflowTemplate, firstTables } from './coflowTemplate'
import { useClosing } from './useClosing'

/** One document that friends write together, each in cells of their own. */
export function useCoflow(address: string) {
  // planOf uses cells and heard, which are declared only after this call returns, so it must not
  // be called before then.
  const together = useCellDocument({ isEmbedded: false }, planOf, register)
  const { opened, record, cells } = together
  const template = computed(
    () => opened.value && coflowTemplate(opened.value.mode, opened.value.article.status2),
  )
  const sheets = useSheets(cells.store, {
    entries: () => template.value?.entries ?? [],
    modeId: () => opened.value?.modeId ?? '',
  })
  const param = computed(() => {
    const { value: found } = opened
    return found && sheetParam(found, record.title.value, found.isMine || found.isOpen)
  })
  const heard = useClosing(together)
  // The id of the article last registered, which keeps one document from being copied again; 0
  // means none.
  let registered = 0

  /** Whoever writes in somebody else's document finds it among their own records. */
  function register() {
    if (!opened.value) return // a text of an earlier visit has arrived
    const { article, isMine, modeId, parentId } = opened.value
    if (isMine || registered === article.id) return
    // Set before the request is answered, so a second call meanwhile adds no second copy. A
    // failure sets it back to 0, and the next call tries again.
    registered = article.id
    const { id, uid, title, keywords, categoryId } = article
    const copy = { id, uid, title, keywords, categoryId, modeId, parentId, address }
    participationCopy({ ...copy, kind: 'coflow' }).catch(() => (registered = 0))
  }

  function planOf({ mode, isMine, isOpen }: OpenedDocument): CellPlan {
    cells.isSynced.value = isOpen
    return {
      rules: { ...cellRules.coflow(), heard },
      // Only the author's plan brings first tables; for others the list is empty.
      first: () => (isMine ? firstTables(mode) : []),
    }
  }

  /** Lets others in, or keeps the document to its author. */
  async function openBiao(isOpen: boolean) {
    const show = (isShown: boolean) => {
      if (opened.value) opened.value = { ...opened.value, isOpen: isShown }
    }
    // Shown at once and put back if the save fails. The cells are told only after it succeeds, so
    // they don't follow a state the back end never took.
    show(isOpen)
    if (!(await record.save({ isDraft: !isOpen }))) return show(!isOpen)
    cells.keepInStep(isOpen)
    toast(isOpen ? '协同已开启' : '协同已关闭')
  }

  return { ...together, template, param, sheets, openBiao }
}

export type Coflow = ReturnType<typeof useCoflow>
