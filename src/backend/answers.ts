import { $showModal, hideLoading, toast } from '@/platform/dialogs'
import type { HttpAnswer } from '@/platform/http'

/** What every operation answers; a refusal is an answer too, with a code other than 0. */
export interface ApiResponse<T = unknown> {
  code: number
  msg: string
  data: T
}

/** What these functions need of an answer; a body that is no answer counts as a refusal. */
type Coded = { code: number } | null | undefined

export const isOk = <Answer extends Coded>(answer: Answer): answer is Answer & { code: 0 } =>
  answer?.code === 0
/** Nothing of that kind exists yet. Any other refusal says nothing about what is stored. */
export const isNone = (answer: Coded) => answer?.code === 700

/** A closed share, or an organisation that one isn't in. */
export const isClosed = ({ code }: ApiResponse) => code === 50000 || code === 10000
/** What was to go is gone, whoever took it away: an earlier try whose answer got lost, for instance. */
export const orGone = async <T>(deletion: Promise<ApiResponse<T>>): Promise<ApiResponse<T>> => {
  const answer = await deletion
  return [404, 700].includes(answer?.code) ? { ...answer, code: 0 } : answer
}
/** Somebody else has written meanwhile; `data` is what is stored now. */
export const isStale = (answer: Coded) => answer?.code === 30000

/** Nobody is signed in: there never was a login, or it ended elsewhere. */
export const isSignedOut = (answer: Coded) => answer?.code === 2000

/** The code of an answer that never came. */
export const NO_ANSWER = -1

export const silence: ApiResponse<never> = {
  code: NO_ANSWER,
  msg: '网络不通，请稍后再试',
  data: undefined as never,
}

/** The user doesn't belong to the organisation that the call named. */
export const isOutside = (answer: Coded) => answer?.code === 50000

/** Others have the article, and didn't let this person in. */
export const isStrange = (answer: Coded) => answer?.code === 10000
export const LAPSED = '链接已过期，请联系创建者重新分享'
/** Why what came by a link stays closed. */
export const whyClosed = (answer: ApiResponse) => (isStrange(answer) ? LAPSED : answer.msg)

/** The answer of whoever fell over something that was sent, here or in the back end. */
export const FALLEN = 500
/** The answer of a server that has no time for anybody just now. */
export const TOO_OFTEN = 429

/** Whether an answer says nothing of what was asked for: another try may. */
export const isUndecided = ({ code }: ApiResponse) => [NO_ANSWER, FALLEN, TOO_OFTEN].includes(code)

/** The code of an answer to somebody who lacks the right: another try changes nothing. */
export const NO_RIGHT = -2

export const noRight: ApiResponse<never> = { ...silence, code: NO_RIGHT, msg: '无权限' }

/** An answer other than the one hoped for, on its way through functions that give what was asked for. */
export class Refusal extends Error {
  constructor(readonly answer: ApiResponse) {
    super(answer.msg)
  }
}

const tooBig: ApiResponse<never> = { ...silence, code: 413, msg: '内容太大，请减少一些再试' }

/** What the back end answered. A proxy speaks in its place while it is away, and of what is too big to pass. */
export function answerIn<T>({ status, data }: HttpAnswer): ApiResponse<T> {
  const answer = data as ApiResponse<T> | null
  if (typeof answer?.code === 'number') return answer
  if (status === 413) return tooBig
  throw new Refusal(silence)
}

/** For an answer that came, but holds nothing to go on with. */
export const unusable = (msg: string) => new Refusal({ ...silence, code: FALLEN, msg })

/** A fault of the app itself is no silent line: asked again and again, it would hold up all that waits. */
function failureOf(error: unknown): ApiResponse<never> {
  if (error instanceof Refusal) return error.answer as ApiResponse<never>
  const isFault = [TypeError, RangeError, SyntaxError].some((kind) => error instanceof kind)
  if (!isFault) return silence
  console.warn(error)
  return { ...silence, code: FALLEN, msg: '出错了，请稍后再试' }
}

/** What is said where the back end gives no reason. */
const FAILED = '操作失败，请稍后再试'

/**
 * Turns a call that nobody answered into a refusal that can be shown, and gives one without a reason some
 * words. What a hotel's network or a proxy says in place of the back end is no answer either.
 */
export const answered = <T>(call: Promise<ApiResponse<T>>): Promise<ApiResponse<T>> =>
  call.then((answer) => {
    if (typeof answer?.code !== 'number') return silence
    return isOk(answer) || answer.msg ? answer : { ...answer, msg: FAILED }
  }, failureOf)

/**
 * What was asked for, or `none` where nothing is stored yet. Any other answer is thrown, and `answered`
 * catches it as it was.
 */
export async function dataOf<T>(call: Promise<ApiResponse<T>>, none?: T): Promise<T> {
  const answer = await answered(call)
  if (isOk(answer)) return answer.data
  if (none !== undefined && isNone(answer)) return none
  throw new Refusal(answer)
}

/** The same for lists: one that has nothing yet is empty. */
export const rowsOf = async <Row>(call: Promise<ApiResponse<{ result: Row[] }>>): Promise<Row[]> =>
  (await dataOf(call, { result: [] })).result

/** What a function gives or throws, as an answer again. */
export const asAnswer = <T>(work: Promise<T>): Promise<ApiResponse<T>> =>
  answered(work.then((data) => ({ code: 0, msg: '', data })))

const bannedWords = '内容含有违法违规内容'

/** Banned words named by a refusal; empty for any other answer. */
export const refusedWords = (answer: Partial<ApiResponse>): string[] =>
  answer.code !== 0 && answer.msg === bannedWords && Array.isArray(answer.data)
    ? answer.data.map(String)
    : []

/**
 * Tells the user why something was refused; `fallback` is for answers without a message. Gives false, for
 * whoever is asked whether it was done.
 */
export function showRefusal(
  answer: Partial<ApiResponse> | null | undefined,
  fallback = FAILED,
): false {
  const words = refusedWords(answer ?? {})
  if (words.length) {
    hideLoading()
    $showModal({ title: '违禁词', content: words.join('，'), showCancel: false }).catch(() => {})
  } else toast(answer?.msg && answer.msg !== FAILED ? answer.msg : fallback)
  return false
}
