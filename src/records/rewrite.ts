import { answered, isOk, type ApiResponse } from '@/backend/answers'
import {
  cmsArticleCreateV2,
  cmsArticleDetail,
  type Article,
  type ArticleDetail,
  type ArticleForm,
  type ExtJson,
  type Id,
} from '@/backend/operations'
import { writeNewest } from '@/backend/writeNewest'
import { store } from '@/session/store'
import { oneByOne } from '@/text/oneByOne'

export type Change = Omit<ArticleForm, 'id' | 'token' | 'revision'>

/** Gives the fields to change, or undefined when there is nothing to do. */
export type Changing = (stored: ArticleDetail) => Change | undefined

/**
 * Changes some fields of an article; all others stay as they are stored. A change that depends on what
 * is stored is a function of that and of nothing older: it is asked again with the newest article when
 * somebody else wrote meanwhile. An article that was just read or written isn't read first, so that a
 * closing page needs one call. Changes of one article run one after the other. Never rejects: the
 * answer is that of the write, or of the read when that was refused.
 */
export const rewrite = (
  id: Id,
  change: Change | Changing,
  token: string = store.token,
): Promise<ApiResponse> =>
  onItsWay(oneByOne(`article|${id}`, () => answered(write(id, change, token))))

const running = new Set<Promise<unknown>>()

/** A change that `changesSaved` waits for. It never rejects. */
export function onItsWay<T>(run: Promise<T>): Promise<T> {
  running.add(run)
  void run.finally(() => running.delete(run))
  return run
}

/**
 * Resolves when the changes on their way have arrived, so that a list read next shows them: a page
 * that closes sends its last ones just then, also behind one that is still under way. Without a network
 * it doesn't wait for long.
 */
export async function changesSaved(): Promise<void> {
  const pause = (time: number) => new Promise<void>((done) => setTimeout(done, time))
  const end = Date.now() + 3000
  await pause(0)
  while (running.size && Date.now() < end) {
    await Promise.race([Promise.all(running), pause(end - Date.now())])
    await pause(0)
  }
}

/** The articles read or written last, each as its reader saw it. */
const held = new Map<string, ArticleDetail>()
const HELD = 10
const nameOf = (id: Id, token: string) => `${id}|${token}`

/** Remembers an article that was read, for the changes to come. */
export function hold(detail: ArticleDetail, token: string = store.token) {
  const name = nameOf(detail.info.id, token)
  held.delete(name)
  held.set(name, detail)
  if (held.size > HELD) held.delete(held.keys().next().value!)
}

/** An article as it was read or written here last; undefined when that was long ago. */
export const lastKnown = (id: Id, token: string = store.token) => held.get(nameOf(id, token))

/** The last revision that a change made here gave each article. */
const written = new Map<string, number>()

/** Whether an article was read before another reading, as far as the back end says. */
export const isOlder = (one: Article, other: Article | undefined): boolean =>
  !!other &&
  (one.revision === undefined || other.revision === undefined
    ? one.dateUpdate < other.dateUpdate
    : one.revision < other.revision)

/** An article as `ask` reads it; again, when its answer left before a change made here arrived. */
export async function readCurrent(
  ask: () => Promise<ApiResponse<ArticleDetail>>,
): Promise<ApiResponse<ArticleDetail>> {
  const answer = await answered(ask())
  if (!isOk(answer)) return answer
  const { id, revision } = answer.data.info
  return revision !== undefined && revision < (written.get(String(id)) ?? 0)
    ? answered(ask())
    : answer
}

/** Reads an article as it is stored now, for the changes to come. */
export async function readRecord(id: Id): Promise<ApiResponse<ArticleDetail>> {
  const answer = await readCurrent(() => cmsArticleDetail(id, store.token))
  if (isOk(answer)) hold(answer.data)
  return answer
}

/** Longer ago, somebody else may have written meanwhile. */
const JUST_NOW = 3000
let seen: { name: string; time: number } | undefined

/** Reads an article for somebody who then opens its page, which asks for nothing. */
export async function lookAt(id: Id): Promise<ApiResponse<ArticleDetail>> {
  const answer = await readRecord(id)
  if (isOk(answer)) seen = { name: nameOf(id, store.token), time: Date.now() }
  return answer
}

/** What `lookAt` has just found. It serves one opening. */
export function takeSeen(id: Id): ArticleDetail | undefined {
  if (seen?.name !== nameOf(id, store.token)) return undefined
  const isNew = Date.now() - seen.time < JUST_NOW
  seen = undefined
  return isNew ? lastKnown(id) : undefined
}

async function put(id: Id, change: Change, token: string, revision?: number) {
  const answer = await cmsArticleCreateV2({ ...change, token, id, revision })
  if (isOk(answer) && answer.data?.revision) written.set(String(id), answer.data.revision)
  const known = held.get(nameOf(id, token))
  if (!isOk(answer) || !known) return answer
  const { postJsonString, ...fields } = change
  const { info } = known
  // A write that named no revision may have followed somebody else's; pictures are read in another form.
  const isNext = !info.revision || answer.data?.revision === info.revision + 1
  if (!isNext || change.pics !== undefined) held.delete(nameOf(id, token))
  else {
    const extJson = postJsonString ? (JSON.parse(postJsonString) as ExtJson) : known.extJson
    hold(
      { ...known, info: { ...info, ...(fields as Partial<Article>), ...answer.data }, extJson },
      token,
    )
  }
  return answer
}

/** Without a revision nobody would notice that somebody has written since: then it is read again. */
function numbered(id: Id, token: string): ArticleDetail | undefined {
  const known = lastKnown(id, token)
  return known?.info.revision ? known : undefined
}

const write = (id: Id, change: Change | Changing, token: string): Promise<ApiResponse> =>
  typeof change === 'function'
    ? writeNewest(
        () => cmsArticleDetail(id, token),
        (stored) => {
          hold(stored, token)
          const fields = change(stored)
          return fields && put(id, fields, token, stored.info.revision)
        },
        numbered(id, token),
      )
    : put(id, change, token)
