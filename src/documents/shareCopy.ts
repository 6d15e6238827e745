import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import {
  cmsArticleDetail,
  tempDataGetV2,
  tempDataSetV2,
  type ArticleDetail,
  type Id,
} from '@/backend/operations'
import { store } from '@/session/store'
import { uuid } from '@/text/ids'
import { parseStored } from '@/text/storedText'
import { withClosed } from './albumSheet'

const keyOf = (name: Id) => `${name}_share`

/**
 * Lets others read a private document for a day, as it is now. The back end leaves out what readers don't
 * see, and refuses words that may not be published. Answers with the copy's name, which nobody guesses.
 */
export async function shareCopy(id: Id): Promise<ApiResponse<string>> {
  const name = `${id}-${uuid().replaceAll('-', '')}`
  const detail = await answered(cmsArticleDetail(id, store.token))
  const answer = isOk(detail)
    ? await answered(tempDataSetV2(keyOf(name), JSON.stringify(detail)))
    : detail
  return { ...answer, data: isOk(answer) ? name : (answer.data as string) }
}

/**
 * The copy that a link names. Nobody owns it, so that all only read it. Anybody can write one, with the number of
 * its reader's diary: it goes by what is no record's, or its reader would write there, or hand out the diary's key.
 */
export async function readShareCopy(id: Id): Promise<ApiResponse<ArticleDetail>> {
  const answer = await answered(tempDataGetV2(keyOf(id)))
  const isOver = { ...answer, msg: '分享已过期', data: undefined as never }
  if (!isOk(answer)) return isNone(answer) ? isOver : (answer as ApiResponse<never>)
  const copy = parseStored<ApiResponse<ArticleDetail> & { closed?: number[] }>(answer.data)
  if (!copy?.data?.info) return { ...isOver, code: 700 }
  const { info } = copy.data
  const noRecord = -Math.abs(Number(info.id) || 1)
  const content = copy.closed?.length ? withClosed(info.content, copy.closed) : info.content
  return { ...copy, data: { ...copy.data, info: { ...info, content, id: noRecord, uid: 0 } } }
}
