import { computed, reactive, ref, shallowRef } from 'vue'
import {
  answered,
  isNone,
  isOk,
  isUndecided,
  showRefusal,
  type ApiResponse,
} from '@/backend/answers'
import {
  cmsArticlesV3,
  type Article,
  type ArticleQuery,
  type Id,
  type Page,
} from '@/backend/operations'
import { problemOf } from '@/backend/useAnswer'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { toast } from '@/platform/dialogs'
import { getStorage, removeStorage } from '@/platform/storage'
import { store } from '@/session/store'
import { formatTimeAgo } from '@/text/dates'
import { formatTitle } from '@/text/html'
import type { Problem } from '@/ui/WaitingSign.vue'
import { changeTags, everything, readTags } from './labels'
import {
  compareMonths,
  isWithin,
  monthDays,
  monthOf,
  serviceDays,
  type Days,
  type Month,
} from './months'
import { deleteAllForever } from './recordActions'
import { type Change } from './rewrite'

/** How a list's records carry their label. */
export interface LabelUse {
  /** Where the labels are kept in the user's settings. */
  key: string
  /** The condition for records under a label. */
  filter: (label: string) => ArticleQuery
  /** The label a record carries; "" for none. */
  of: (record: Article) => string
  /** The fields that put a record under a label; "" takes it away. */
  set: (label: string, record: Article) => Change
  /** What is asked before a label is deleted. */
  deleteQuestion?: string
}

/** Most lists keep the label among the record's tags. */
export const tagLabels = (key: string): LabelUse => ({
  key,
  filter: (label) => ({ tagsLike: label }),
  of: ({ tags }) => readTags(tags).label,
  set: (label, { tags }) => ({ tags: changeTags(tags, { label }) }),
})

/** Some lists keep it in the keywords, behind a word of their own. */
export const keywordLabels = (key: string, mark: string): LabelUse => ({
  key,
  filter: (label) => ({ keywords: mark + label }),
  of: ({ keywords }) => keywords.replace(mark, ''),
  set: (label) => ({ keywords: mark + label }),
})

/** What a list shows; everything else about lists is the same for all of them. */
export interface RecordQueries {
  /** The records that come page by page. Only those of the user are asked for. */
  normal: ArticleQuery
  /** Those that stand above them, all at once. */
  pinned?: ArticleQuery
  /** They stand among the others instead, all by their date. */
  mixesPinned?: boolean
  labels?: LabelUse
  /**
   * Whether the shown month narrows the list: always, only a past month without a label, or once it is
   * chosen, until a label is.
   */
  months?: 'always' | 'past' | 'chosen'
  pageSize?: number
  /** What the phone keeps the list as: without a network it shows that, as documents open there, too. */
  copy?: string
  /** How older dates are written. */
  dates?: 'slash' | 'list'
  /** Takes out of the found records what no condition can leave out. */
  sift?: (records: Article[]) => Article[]
}

/** A record as lists show it. */
export interface RecordRow extends Article {
  /** The title without old escapes. */
  name: string
  time: string
}

/** So many rows of a list stay on the phone. */
const KEPT = 100
/** So many records come in one answer. */
const MOST = 1000

const byDate = (a: Article, b: Article) => (a.dateAdd < b.dateAdd ? 1 : -1)

/**
 * The one list behind all lists of the user's records: pinned records first, then page by page, with a
 * label or a month, ticks for deleting many. An answer that comes after the filter changed is dropped.
 */
export function useRecordList(settings: RecordQueries, startMonth?: Month) {
  const { pageSize = 35, labels, months, dates = 'list' } = settings
  const toRow = (record: Article): RecordRow => ({
    ...record,
    name: formatTitle(record.title),
    time: formatTimeAgo(record.dateAdd, dates).trim(),
  })
  const top = shallowRef<RecordRow[]>([])
  const rest = shallowRef<RecordRow[]>([])
  const rows = computed(() => {
    const all = [...top.value, ...rest.value]
    return settings.mixesPinned ? all.toSorted(byDate) : all
  })
  const label = ref('')
  /** The month that it is; a list may stay open past its end. */
  const thisMonth = ref(monthOf(new Date()))
  const month = ref(startMonth ?? thisMonth.value)
  const isPast = computed(() => !!months && compareMonths(month.value, thisMonth.value) < 0)
  const isMonthChosen = ref(isPast.value)
  /** What the list is doing, so that the screen can say it. */
  const state = ref<'waiting' | 'loading' | 'ready' | 'failed'>('waiting')
  /** Why it couldn't be read. */
  const problem = shallowRef<Problem>()
  const ticked = reactive(new Set<Id>())
  let latest = 0
  /** The newest reading of the whole list; the next page waits for it. */
  let reloading: Promise<void> | undefined
  let hasMore = false
  /** How many records there are, shown or not. */
  let total = 0
  // Records that came page by page and still belong to the list: they tell which page is next.
  let paged = new Set<Id>()

  /** The days to which the shown month narrows the list, or all of them. */
  function days(): Days {
    const isNarrowed = { always: true, past: isPast.value, chosen: isMonthChosen.value }
    const isWhole = label.value || !months || !isNarrowed[months]
    return isWhole ? { first: '', last: '' } : monthDays(month.value)
  }
  const labelFilter = (): ArticleQuery => (label.value ? labels!.filter(label.value) : {})
  const filter = () => ({ ...labelFilter(), ...serviceDays(days()) })

  const ask = (query: ArticleQuery, page: number, size: number) =>
    answered(cmsArticlesV3({ ...query, token: store.token, uid: store.uid, page, pageSize: size }))

  /** The whole list: people share more records than one answer holds. */
  async function askAll(query: ArticleQuery, page = 1): Promise<ApiResponse<Page<Article>>> {
    const answer = await ask(query, page, MOST)
    if (read(answer).length < MOST) return answer
    const rest = await askAll(query, page + 1)
    if (!isOk(rest) && !isNone(rest)) return rest
    return { ...answer, data: { ...answer.data, result: [...read(answer), ...read(rest)] } }
  }

  function followClock() {
    const now = monthOf(new Date())
    const hasTurned = compareMonths(now, thisMonth.value) > 0
    if (hasTurned && compareMonths(month.value, thisMonth.value) === 0) month.value = now
    thisMonth.value = now
  }

  const read = (answer: ApiResponse<Page<Article>> | undefined) =>
    isOk(answer) ? answer.data.result : []

  /** The back end finds a label inside longer ones, too; those records belong elsewhere. */
  const belongs = (record: Article) =>
    !label.value ||
    labels!.of(record).split(/[,，]/).concat(labels!.of(record)).includes(label.value)

  const shownOf = (records: Article[], without: RecordRow[] = []) => {
    const shown = new Set(without.map(({ id }) => id))
    const found = settings.sift?.(records) ?? records
    return found.filter((record) => !shown.has(record.id) && belongs(record)).map(toRow)
  }

  /** Reads the list anew; `quiet` keeps what is shown until the answer is there, and as many rows. */
  const reload = (options: { quiet?: boolean } = {}) => (reloading = readAnew(options))

  async function readAnew({ quiet = false }): Promise<void> {
    const request = ++latest
    followClock()
    if (!quiet) top.value = rest.value = []
    if (!store.token) {
      top.value = rest.value = []
      state.value = 'ready'
      return
    }
    if (!quiet || state.value === 'waiting') state.value = 'loading'
    // After a long scroll only the first ten pages are read again; the rest stays as it is.
    const pages = Math.min(10, Math.max(1, Math.ceil(paged.size / pageSize)))
    const size = quiet ? pages * pageSize : pageSize
    const [pinned, normal] = await Promise.all([
      settings.pinned && askAll({ ...settings.pinned, ...labelFilter() }),
      ask({ ...settings.normal, ...filter() }, 1, size),
    ])
    if (request !== latest) return
    // A list without its pinned records would say that there are none.
    const refusal = [normal, pinned].find((answer) => answer && !isOk(answer) && !isNone(answer))
    problem.value = refusal && problemOf(refusal)
    state.value = refusal && !(quiet && rows.value.length) ? 'failed' : 'ready'
    if (refusal) {
      if (isUndecided(refusal) && !rows.value.length && copy()) {
        rest.value = (getTempStorageData<RecordRow[]>(copy()) ?? []).map(toRow)
      }
      return
    }
    top.value = shownOf(read(pinned))
    total = isOk(normal) ? normal.data.totalRow : 0
    const found = read(normal)
    const tail = quiet && found.length === size ? after(found.at(-1)!.id) : []
    if (!tail.length) {
      paged = new Set()
      hasMore = found.length === size
    }
    for (const { id } of found) paged.add(id)
    const fresh = shownOf(found.filter(isWithin(days())), top.value)
    const known = new Set([...top.value, ...fresh].map(({ id }) => id))
    rest.value = [...fresh, ...tail.filter(({ id }) => !known.has(id))]
    await fill()
    if (copy()) saveTempStorageData(copy(), rows.value.slice(0, KEPT))
  }

  /** A part of the list has no copy. */
  const copy = () =>
    settings.copy && !label.value && !isMonthChosen.value ? `list-${settings.copy}` : ''

  /** Most of a page may belong elsewhere: then the next ones follow until the screen is full. */
  async function fill() {
    if (!label.value && !settings.sift && !days().first) return
    for (let before = -1; hasMore && rest.value.length < pageSize && before < paged.size;) {
      before = paged.size
      await readNext({ quiet: true })
    }
  }

  const after = (id: Id) => {
    const place = rest.value.findIndex((row) => row.id === id)
    return place < 0 ? [] : rest.value.slice(place + 1)
  }

  async function loadMore() {
    await reloading
    await readNext()
  }

  /**
   * Appends the next page. Rows that left the list moved the later ones forward, so the page follows
   * from the rows there are, and what comes twice is left out. `quiet` doesn't tell that it was the last.
   */
  async function readNext({ quiet = false } = {}): Promise<void> {
    if (state.value !== 'ready') return
    if (!hasMore) {
      // A list that fits on one page shows its end by itself.
      if (paged.size >= pageSize) toast('已无更多')
      return
    }
    const request = ++latest
    state.value = 'loading'
    let page = Math.floor(paged.size / pageSize) + 1
    for (let isNew = false; hasMore && !isNew;) {
      const answer = await ask({ ...settings.normal, ...filter() }, page++, pageSize)
      if (request !== latest) return
      if (!isOk(answer) && !isNone(answer)) {
        showRefusal(answer)
        break
      }
      const found = read(answer)
      for (const { id } of found) paged.add(id)
      hasMore = found.length === pageSize
      const fresh = shownOf(found.filter(isWithin(days())), rows.value)
      isNew = fresh.length > 0
      if (isNew) rest.value = [...rest.value, ...fresh]
      else if (!hasMore && !quiet) toast('已无更多')
    }
    state.value = 'ready'
  }

  function chooseLabel(name: string) {
    label.value = name === everything.originName ? '' : name
    isMonthChosen.value = false
    return reload()
  }

  function chooseMonth(chosen: Month) {
    month.value = chosen
    isMonthChosen.value = true
    return reload()
  }

  const change = (id: Id, edit: (row: RecordRow) => RecordRow | undefined) => {
    for (const part of [top, rest]) {
      if (part.value.some((row) => row.id === id))
        part.value = part.value.flatMap((row) => (row.id === id ? (edit(row) ?? []) : row))
    }
  }
  /** Shows changed fields of a row; the stored record is the caller's business. */
  const patch = (id: Id, fields: Partial<Article>) =>
    change(id, (row) => toRow({ ...row, ...fields }))
  const remove = (id: Id) => {
    ticked.delete(id)
    paged.delete(id)
    change(id, () => undefined)
  }
  /** Puts a row above all others; gives the way back. */
  function raise(id: Id, fields: Partial<Article>): () => void {
    const before = [top.value, rest.value] as const
    const row = rows.value.find((entry) => entry.id === id)
    if (row) {
      remove(id)
      top.value = [toRow({ ...row, ...fields }), ...top.value]
    }
    return () => ([top.value, rest.value] = before)
  }

  const tick = (id: Id) => void (ticked.delete(id) || ticked.add(id))
  const tickAll = () => rows.value.forEach(({ id }) => ticked.add(id))

  /** Deletes rows for good, from the last to the first; refused ones stay. `left` counts all that do. */
  async function deleteRows(ids: Id[]) {
    const outcome = await deleteAllForever(ids.toReversed(), remove)
    total -= outcome.deleted.length
    if (hasMore && rest.value.length < pageSize) void loadMore()
    return { ...outcome, left: total }
  }

  /** A document page that changed its title leaves a note for the list it returns to. */
  function takeRename() {
    const [, id, title] = /^(\d+)\|(.*)$/s.exec(String(getStorage('modtitle'))) ?? []
    if (!id || !rows.value.some((row) => String(row.id) === id)) return
    patch(Number(id), { title })
    removeStorage('modtitle')
  }

  return {
    rows,
    label,
    month,
    isPast,
    state,
    problem,
    ticked,
    reload,
    loadMore,
    chooseLabel,
    chooseMonth,
    patch,
    remove,
    raise,
    tick,
    tickAll,
    deleteRows,
    takeRename,
  }
}

export type RecordList = ReturnType<typeof useRecordList>
