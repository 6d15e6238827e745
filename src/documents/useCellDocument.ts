import { ref, shallowRef } from 'vue'
import { isNone, isOk, NO_ANSWER, type ApiResponse } from '@/backend/answers'
import type { ArticleDetail, Id } from '@/backend/operations'
import { confirmed } from '@/platform/dialogs'
import type { NewField } from '@/sheets/core/fields'
import type { CellRules } from './documentCells'
import { openDocument, type OpenedDocument } from './openDocument'
import { heardOrKept } from './phoneCopy'
import type { DocumentState } from './sheetDocument'
import { useCells } from './useCells'
import { useParticipants } from './useParticipants'
import { useRecord } from './useRecord'

export interface DocumentLink {
  id: Id
  cateId?: string
  pid?: string
}

/** How a kind of documents keeps its cells. */
export interface CellPlan {
  rules: CellRules
  /** The cells of a new document. */
  first: () => NewField[]
  /** It may have no cells at all. */
  isEmpty?: boolean
}

/** An open document that keeps each cell as a record of its own, with the people who write in it. */
export function useCellDocument(saved: (key: string) => void) {
  const opened = shallowRef<OpenedDocument>()
  const state = ref<DocumentState>('opening')
  const record = useRecord(opened)
  const participants = useParticipants(record, () => opened.value?.article)
  const cells = useCells((key) => {
    void participants.join()
    saved(key)
  })
  let asked = 0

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

  /** Undefined when it doesn't show, or another one does by now. */
  async function open(
    link: DocumentLink,
    planOf: (found: OpenedDocument) => CellPlan,
    ask?: () => Promise<ApiResponse<ArticleDetail>>,
  ): Promise<{ found: OpenedDocument; hasCells: boolean } | undefined> {
    const mine = ++asked
    const isLate = () => mine !== asked
    cells.close()
    opened.value = undefined
    state.value = 'opening'

    const reading = openDocument(link.id, link, ask)
    const { answer, isKept, heard } = await heardOrKept(`document-${link.id}`, reading)
    if (isLate()) return undefined
    if (!isOk(answer)) return void fail(answer)
    const { data: found } = answer
    const { rules, first, isEmpty = false } = planOf(found)
    const read = await cells.open(found, rules, first)
    if (isLate()) return undefined
    if (!isOk(read) && !(isEmpty && isNone(read))) return void fail(read)

    opened.value = found
    record.show(found)
    state.value = 'shown'
    if (isKept) void heard.then((late) => !isLate() && update(late))
    return { found, hasCells: !isNone(read) }
  }

  return { opened, state, record, people: participants.people, cells, open }
}
