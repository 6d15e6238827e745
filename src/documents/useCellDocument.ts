import { isNone, isOk, type ApiResponse } from '@/backend/answers'
import type { CellField } from '@/backend/operations'
import type { NewField } from '@/sheets/core/fields'
import type { CellRules } from './documentCells'
import type { OpenedDocument } from './openDocument'
import { isDocument, noDocument } from './parts'
import { useCells } from './useCells'
import { useOpening } from './useOpening'
import { useParticipants } from './useParticipants'

/** How a kind of documents keeps its cells. */
export interface CellPlan {
  rules: CellRules
  /** The cells of a new document; it may have none at all. */
  first: () => NewField[]
  isEmpty?: boolean
}

/** An open document that keeps each cell as a record of its own, with the people who write in it. */
export function useCellDocument(
  page: { isEmbedded: boolean },
  planOf: (found: OpenedDocument) => CellPlan,
  saved: (key: string) => void,
) {
  const document = useOpening(page, {
    close: () => cells.close(),
    async prepare(found) {
      const { rules, first, isEmpty } = planOf(found)
      const heard = (answer: ApiResponse) => {
        rules.heard?.(answer)
        if (isOk(answer)) participants.meet(answer.data as CellField[])
      }
      // A link may name a note or an evening: nothing is begun in what was made as no document.
      const isOne = isDocument(found.article)
      const answer = await cells.open(found, { ...rules, heard }, isOne ? first : () => [])
      if (!isNone(answer)) return isOk(answer) || answer
      return isOne ? !!isEmpty || answer : noDocument
    },
  })
  const { opened, record, state, open } = document
  const participants = useParticipants(record, () => opened.value?.article)
  const cells = useCells((key) => {
    void participants.join()
    saved(key)
  })
  return { opened, state, record, people: participants.people, cells, open }
}
