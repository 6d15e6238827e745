import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsCategoryDetail } from '@/backend/operations'
import { buildAddress } from '@/platform/pages'
import { lessonsRoute } from '@/records/launchTool'
import { splitTitle, type AxisItem } from './menu'

/** Where an entry's lessons are listed. Its `modeId` is the way of thinking that they are studied in. */
export async function findLessons({ title, modeId = 0, cateId = 0 }: AxisItem) {
  const answer = await answered(cmsCategoryDetail(cateId))
  if (!isOk(answer)) return void showRefusal(answer)
  const ids = { thinkId: modeId, cateId: modeId, pid: cateId }
  const { path, query } = lessonsRoute(splitTitle(title).text, answer.data.info, ids)
  return buildAddress(path, query)
}
