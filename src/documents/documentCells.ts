import { answered, isNone, isOk, isStale, type ApiResponse } from '@/backend/answers'
import { store as session } from '@/session/store'
import { isGrid } from '@/sheets/core/cells'
import { splitKey, type NewField } from '@/sheets/core/fields'
import { sheetLayout, type DocumentLayout } from '@/sheets/core/documentLayout'
import { togetherLayout } from '@/sheets/core/togetherLayout'
import type { Stale } from '@/sheets/store/cellWriter'
import { articleFields } from '@/sheets/store/fieldBackend'
import { createFieldStore, type FieldStore } from '@/sheets/store/fieldStore'
import { cellInHand } from '@/sheets/ui/useOpenCell'
import { isJustMade, type OpenedDocument } from './openDocument'
import { keptFields } from './phoneCopy'
import { clock, keeper } from './phoneParts'
import { keepSummaries } from './projectSummaries'
import { projectTemplate } from './projectTemplate'
import { mayGo } from './settleConflict'

export interface CellRules {
  layout: DocumentLayout
  /** By default long texts are joined, and in grids, whose cells hold a few words, the last writer wins. */
  stale?: (key: string) => Stale
  /** Hears what became of each question for what others wrote: its author may have closed the document. */
  heard?: (answer: ApiResponse) => void
  /** A text was accepted, perhaps long after its page closed. */
  saved?: (key: string, groups: FieldStore['groups']) => unknown
}

/** By the kind of document. */
export const cellRules = {
  project: ({ mode, article }) => ({
    layout: sheetLayout(projectTemplate(mode).entries.length),
    saved: (key, groups) => keepSummaries(article, key, groups),
  }),
  coflow: () => ({ layout: togetherLayout(Math.random), stale: () => 'theirs' }),
} satisfies Record<string, (found: OpenedDocument) => CellRules>

const none: ApiResponse = { code: 700, msg: '', data: null }

/** New cells as the back end lists them. */
const asStored = (cells: readonly NewField[]): ApiResponse => ({
  code: 0,
  msg: '',
  data: {
    extFields: cells.map(({ k, content }) => ({
      k,
      version: 1,
      uidLast: session.uid,
      content: JSON.stringify(content),
    })),
  },
})

/** The sheets of a document that keeps each cell as a record of its own. One store serves them all. */
export function documentCells(document: OpenedDocument, rules: CellRules) {
  const { article, organizeId } = document
  const fields = articleFields({ token: session.token, organizeId, newsId: article.id })
  /** All cells, as long as only this phone has written any. */
  let own: ApiResponse | undefined = isJustMade(document) ? none : undefined
  const all = async () => own ?? fields.all()
  const copy = keptFields({ ...fields, all }, `${organizeId}-${article.id}`)
  async function changed(since: string | undefined) {
    const answer = await copy.backend.changed(since)
    rules.heard?.(answer)
    return answer
  }
  const isInFlow = (key: string) =>
    store.groups
      .flat()
      .some((sheet) => !isGrid(sheet) && splitKey(sheet.title.key).sheet === splitKey(key).sheet)
  const store: FieldStore = createFieldStore({
    backend: { ...copy.backend, changed },
    uid: session.uid,
    document: String(article.id),
    stale: (key) => (isInFlow(key) ? 'join' : 'mine'),
    isInHand: (key) => key === cellInHand.value,
    mayGo,
    ...rules,
    clock,
    keeper,
    random: Math.random,
  })
  store.listen((news) => news.type === 'saved' && void rules.saved?.(news.key, store.groups))

  return {
    store,
    /** A document without cells gets those that `first` makes; the answer says whether it has any. */
    async open(first: () => NewField[]): Promise<ApiResponse> {
      const answer = await store.load()
      const cells = isNone(answer) ? first() : []
      if (!cells.length) return answer
      // Somebody who opened it a moment earlier may be writing in them already.
      const fresh = cells.map((cell) => ({ ...cell, version: 0 }))
      const made = await answered(copy.backend.create(fresh))
      own = own && isOk(made) ? asStored(cells) : undefined
      const isThere = isOk(made) || isStale(made)
      return isThere ? store.load().finally(() => (own = undefined)) : made
    },
    /** What shows is the phone's copy: nobody answered in time. */
    get isKept() {
      return copy.isKept
    },
    /** Takes in what others wrote. A copy of unknown age is read anew as a whole. */
    refresh: async () => void (copy.isKept ? await store.load() : await store.refresh()),
    keep: copy.keep,
  }
}

export type DocumentCells = ReturnType<typeof documentCells>
