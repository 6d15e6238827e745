import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import { cmsArticlesV3, type Article, type ArticleQuery, type Id } from '@/backend/operations'
import { modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { store } from '@/session/store'
import { parseAudio, writeAudio } from './audioLink'
import { marks } from './marks'
import { deleteAllForever } from './recordActions'
import type { StartingPoint } from './startingPoint'

/** Their records share the keywords of others. */
const foundByKind = new Set([modeIds.knowledge, modeIds.bookStructure])

const idOf = ({ mode, madeOf }: StartingPoint) => madeOf?.id ?? mode.info.id

/** The condition for the records of a way of thinking; never an empty one, which would find them all. */
export function recordsOf(start: StartingPoint): ArticleQuery {
  const { mode, cateId, keywords } = start
  const id = idOf(start)
  return keywords && !foundByKind.has(id)
    ? { keywordsLike: keywords }
    : { audio: writeAudio({ kind: mode.info.type, modeId: id, parentId: cateId }) }
}

/** Whether a found record is really one of this way of thinking: keywords are also found inside others. */
const belongsTo = (start: StartingPoint, record: Pick<Article, 'audio' | 'keywords'>) =>
  parseAudio(record.audio).modeId === String(idOf(start)) ||
  (!!start.madeOf && record.keywords.split(/[\s,，;；]+/).includes(start.keywords))

/** Deletes all of them for good, except the pinned ones. */
export async function deleteRecordsOf(
  start: StartingPoint,
): Promise<{ deleted: Id[]; refusal?: ApiResponse }> {
  const answer = await answered(
    cmsArticlesV3({
      ...recordsOf(start),
      uid: store.uid,
      token: store.token,
      categoryId: globalData.itemcate,
      descript: marks.normal,
      hasContent: false,
      page: 1,
      pageSize: 10_000,
    }),
  )
  if (!isOk(answer)) return isNone(answer) ? { deleted: [] } : { deleted: [], refusal: answer }
  const own = answer.data.result.filter((record) => belongsTo(start, record))
  return deleteAllForever(own.map(({ id }) => id))
}
