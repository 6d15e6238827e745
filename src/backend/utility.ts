import { getStorage } from '@/platform/storage'
import { http, type HttpOptions } from '@/platform/http'
import { globalData } from '@/settings/globalData'
import { RECORD_BASE_URL, UTILITY_BASE_URL } from '@/settings/settings'
import { localTime } from '@/text/dates'
import { answered, dataOf, unusable, type ApiResponse } from './answers'

const post = async (path: string, form: HttpOptions['form']) =>
  (await http(`${UTILITY_BASE_URL}${path}`, { method: 'POST', form })).data

/** A newer edition of the app. */
export interface Edition {
  edition_number: number | string
  edition_issue: number
  [field: string]: unknown
}

/** The newest edition for this kind of phone; undefined when the answer holds none. */
export async function newestEdition(platform: string, installed: number) {
  const answer = (await post('/checkUpdate', {
    version_type: platform,
    edition_number: installed,
  })) as { result?: unknown } | null
  try {
    return (JSON.parse(String(answer?.result)) as { data?: Edition } | null)?.data
  } catch {
    return undefined
  }
}

/** Counts a use of a tool, game or tab. Never fails, never waits. */
export function tongji(uid: string, mode: string, type: string, plat = 'app') {
  if (globalData.projectName !== 'corvessa') return
  post('/addTongji', { uid, mode, type, plat }).catch(() => {})
}

/** Hands in a way of thinking that somebody made; false when it didn't arrive. */
export async function addNewTool(
  tool: Record<'helpContent' | 'toolData' | 'toolCate' | 'toolName' | 'type', string>,
): Promise<boolean> {
  const answer = post('/wenda/api/addNewTool', tool) as Promise<{ code?: number } | null>
  // Some services only take it and say nothing.
  return answer.then((taken) => typeof taken === 'object' && !taken?.code).catch(() => false)
}

/** Notes what an AI step asks. Never fails, never waits. */
export function saveKaiweiRecord(text: string, model: string, uid: string) {
  const form = { datetime: localTime(new Date()).slice(5), text, model, uid }
  http(`${RECORD_BASE_URL}/wenda/api/addAirecord`, { method: 'POST', form }).catch(() => {})
}

/** True when an order of the AI goods has taken its points. */
export async function checkOrder(uid: string, orderId: number | string): Promise<boolean> {
  const answer = (await post('/checkOrder', {
    subMain: globalData.subDomain,
    uid,
    order_id: orderId,
  })) as { message?: string; data?: { message?: string } } | null
  return (answer?.data?.message ?? answer?.message) === 'SUCCESS'
}

/** Asks the AI one free question; the answer is the JSON text of a chat completion, or of its refusal. */
export async function askOnce(txt: string): Promise<string> {
  const { data } = await http(`${UTILITY_BASE_URL}/checkTxt`, { json: { txt } })
  const { code, message, result } = (data ?? {}) as Record<string, unknown>
  if (code || typeof result !== 'string')
    throw unusable(String(message || '没有收到回答，请稍后再试'))
  return result
}

interface VideoAnswer {
  msg: string
  vl: { vi: { fn: string; fvkey: string; wh: number; ul: { ui: { url: string }[] } }[] }
}

/** Where a video of the outside site plays, and how wide it is for its height. */
export async function findVideo(vid: string) {
  const answer = (await post('/getVideoUrl', { vid })) as { result?: unknown } | null
  try {
    const text = String(answer?.result).replace('QZOutputJson=', '').replace('};', '}')
    const { msg, vl } = JSON.parse(text) as VideoAnswer
    const video = vl.vi[0]
    if (msg === 'vid status wrong' || !video) return undefined
    const { fn, fvkey, wh, ul } = video
    return { src: `${ul.ui[0]!.url}${fn}?vkey=${fvkey}`, ratio: Number(wh) || 16 / 9 }
  } catch {
    return undefined
  }
}

/** What somebody answered to a questionnaire, by the id of the question. */
export interface AnswerSheet {
  id: number
  dateAdd: string
  extJson: Record<string, string | string[]>
}

/** Calls about answer sheets; only the owner of a questionnaire gets an answer. */
const askForSheets = async <T>(path: string, id: number | string) =>
  answered(
    post(path, { id, subMain: globalData.subDomain, token: getStorage<string>('token') }).then(
      (answer) => (answer as { message: ApiResponse<T> }).message,
    ),
  )

async function readAnswerSheet(id: number): Promise<AnswerSheet> {
  type Stored = { info: { dateAdd: string }; extJson?: AnswerSheet['extJson'] }
  const { info, extJson = {} } = await dataOf(askForSheets<Stored>('/getYuYueInfo', id))
  return { id, dateAdd: info.dateAdd, extJson }
}

/** All answers to a questionnaire. Some services only name them in their list: they are read one by one. */
export async function answerSheets(survey: number | string) {
  type Row = Pick<AnswerSheet, 'id'> & Partial<AnswerSheet>
  const list = askForSheets<{ result: Row[]; totalRow?: number }>('/getYuYueLists', survey)
  const { result: rows, totalRow = 0 } = await dataOf(list, { result: [] })
  const result: AnswerSheet[] = []
  for (const row of rows)
    result.push('extJson' in row ? (row as AnswerSheet) : await readAnswerSheet(row.id))
  return { result, totalRow }
}
export const deleteAnswerSheet = (id: number) => askForSheets('/delYuYueById', id)

/** The words that records of these days carry, for those who look after the site. */
export async function collectedWords(dateAddBegin: string, dateAddEnd: string) {
  const { data } = await http(`${UTILITY_BASE_URL}/getUserDatas`, {
    json: {
      subMain: globalData.subDomain,
      dateAddBegin,
      dateAddEnd,
      token: getStorage<string>('token'),
    },
  })
  type Words = { tags: string; income: string }
  const answer = data as { result?: { data?: { result?: Words[] } } } | null
  return answer?.result?.data?.result
}
