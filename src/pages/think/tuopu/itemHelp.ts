import { answered, isOk } from '@/backend/answers'
import { cmsArticleDetail, type Id } from '@/backend/operations'
import { readHelp } from '@/documents/reading'
import { storedMode } from '@/records/modeTemplate'
import { parseRemark } from '@/records/modes'
import { store } from '@/session/store'

/** What helps with the tool that an item was made with; "" when there is nothing. */
export async function itemHelp(id: Id = 0): Promise<string> {
  const answer = Number(id) ? await answered(cmsArticleDetail(id, store.token)) : undefined
  const mode = isOk(answer) ? storedMode(answer.data.extJson) : undefined
  const { helpId } = parseRemark(mode?.info.remark)
  return readHelp(helpId)
}
