import { answered, isOk, isUndecided, rowsOf, type ApiResponse } from '@/backend/answers'
import {
  virtualTraderBuy,
  virtualTraderDetail,
  virtualTraderList,
  type Id,
  type VirtualGoods,
} from '@/backend/operations'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { store } from '@/session/store'

/** A text that may be read, or the answer that refuses it: its data is the price. */
export type OpenedText = { html: string } | { refusal: ApiResponse }

/** As what a text is sold; nothing when it isn't. Throws when nobody can tell. */
export async function soldAs(id: Id): Promise<VirtualGoods | undefined> {
  const all = { token: store.token, page: 1, pageSize: 10_000 }
  const list = await rowsOf(virtualTraderList(all))
  return list.find((one) => String(one.id) === String(id))
}

/** Texts read ahead since the start, so that turning the page waits for nobody. */
const ahead = new Map<string, Promise<OpenedText>>()

async function ask(id: Id): Promise<OpenedText> {
  const answer = await answered(virtualTraderDetail(store.token, id))
  if (!isOk(answer)) return { refusal: answer }
  const { content, props } = answer.data
  const lesson = props?.beike
  return { html: typeof lesson === 'string' ? lesson : content }
}

const keyOf = (book: string) => `reading-${book}`
/** The open chapter and the next: they stay on the phone until somebody signs out. */
const keptTexts = (book: string) => getTempStorageData<Record<string, string>>(keyOf(book)) ?? {}

/** Reads a text silently, for when its turn comes. */
export function readAhead(id: Id): Promise<OpenedText> {
  const key = `${store.uid}-${id}`
  let text = ahead.get(key)
  if (!text) {
    text = ask(id)
    ahead.set(key, text)
    void text.then((read) => 'refusal' in read && ahead.delete(key))
  }
  return text
}

/** What costs nothing is taken when somebody opens it; the answer that refuses it says so. */
async function takeFree(id: Id, refused: OpenedText): Promise<OpenedText> {
  const isFree = 'refusal' in refused && refused.refusal.code > 0 && refused.refusal.data === 0
  if (!isFree || !isOk(await answered(virtualTraderBuy(store.token, id)))) return refused
  return readAhead(id)
}

/**
 * A chapter or lesson of a text that one reads, from the phone when it is there. The next one is read
 * ahead, and never acquired by that.
 */
export async function openText(book: string, id: Id, next?: Id): Promise<OpenedText> {
  const kept = keptTexts(book)[id]
  const asked = readAhead(id)
  const read = kept ? { html: kept } : await takeFree(id, await asked)
  if ('html' in read) void keepTexts(book, [id, ...(next ? [next] : [])])
  return read
}

/** Which texts of each book were asked for last: an earlier turn that ends later keeps nothing. */
const wanted = new Map<string, Id[]>()

async function keepTexts(book: string, ids: Id[]) {
  wanted.set(book, ids)
  const before = keptTexts(book)
  const texts: Record<string, string> = {}
  for (const id of ids) {
    const read = await readAhead(id)
    // Without an answer the copy is all there is; a refusal ends it.
    if ('html' in read) texts[id] = read.html
    else if (isUndecided(read.refusal) && before[id]) texts[id] = before[id]
  }
  if (wanted.get(book) === ids) saveTempStorageData(keyOf(book), texts, { stays: true })
}
