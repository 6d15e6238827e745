import * as api from '@/backend/operations'
import { isOk, isStale, type ApiResponse } from '@/backend/answers'
import type { NewField } from '../core/fields'

/** What `all` answers. */
export interface DocumentCells {
  readonly extFields?: readonly unknown[]
  /** What this phone knows beyond that, such as its last texts. */
  readonly newer?: readonly unknown[]
  /** What this phone kept of the last visit. */
  readonly before?: readonly { readonly k: string; readonly version: number }[]
}

/** What a store needs of the place where a document's cells are kept, one record for each. */
export interface FieldBackend {
  all(): Promise<ApiResponse>
  /** What changed since a time; more than that does no harm. */
  changed(since: string | undefined): Promise<ApiResponse>
  /** Writes one record from the version it was read with. */
  set(k: string, content: string, version: number): Promise<ApiResponse>
  /** Creates or overwrites records, all or none. */
  create(fields: readonly BatchField[]): Promise<ApiResponse>
}

export interface BatchField extends Pick<NewField, 'k'> {
  /** A record without is only compared. */
  readonly content?: NewField['content']
  /** What the record was read with, 0 for a new one: when it has another by now, nothing is written. */
  readonly version?: number
}

interface RetryOptions {
  maxAttempts?: number
  delay?: number
  retryCodes?: readonly number[]
}

const sleep = (milliseconds: number) => new Promise<void>((done) => setTimeout(done, milliseconds))

/** Repeats a call while it answers one of these codes; gives the last answer. */
export async function retryExecuteFun<T extends { code: number }>(
  action: () => Promise<T>,
  { maxAttempts = 2, delay = 1500, retryCodes = [] }: RetryOptions = {},
  wait = sleep,
): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    const answer = await action()
    if (!retryCodes.includes(answer.code) || attempt >= maxAttempts) return answer
    console.info(`attempt ${attempt} was refused as busy, the next follows in ${delay} ms`)
    await wait(delay)
  }
}

export interface DocumentId {
  readonly token: string
  readonly organizeId: number | string
  readonly newsId: number | string
}

/** Stores many new records of a document; a busy back end is asked a second time. */
export const initExtFields = (document: DocumentId, fields: readonly BatchField[]) => {
  const pairs = fields
    .filter(({ content }) => content)
    .map(({ k, content }) => ({ k, content: JSON.stringify(content) }))
  const versions = Object.fromEntries(fields.map(({ k, version }) => [k, version]))
  const form = {
    ...document,
    content: JSON.stringify(pairs),
    versions: JSON.stringify(versions),
  }
  return retryExecuteFun(() => api.initExtFields(form), { retryCodes: [1300] })
}

/** The cells of an article. */
export function articleFields(document: DocumentId): FieldBackend {
  const { token, organizeId, newsId } = document
  const all = () => api.newsExtFieldList(token, organizeId, newsId)

  /** Whoever was faster has written something, but an answer may name only its version. */
  async function storedNow(k: string): Promise<ApiResponse> {
    const answer = await all()
    if (!isOk(answer)) return answer
    const versions = answer.data.extFields.filter((field) => field.k === k)
    const data = versions.sort((one, other) => other.version - one.version)[0]
    return { code: 30000, msg: '其他人已修改', data }
  }

  return {
    all,
    changed: (since) => api.newsExtFieldDynamic(token, newsId, since),
    async set(k, content, version) {
      const answer = await api.newsExtFieldSet({ ...document, k, content, version })
      if (isStale(answer) && answer.data?.content === undefined) return storedNow(k)
      return answer.data ? { ...answer, data: { ...answer.data, k } } : answer
    },
    create: (fields) => initExtFields(document, fields),
  }
}
