import { services } from './contentPolicy.ts'
import { sql, type Db } from './db.ts'
import { Refusal } from './operation.ts'
import type { ArticleChange } from './articles.ts'

// Lists show these to everybody at once. A picture from elsewhere can be one that stops every phone that sees it;
// the app only ever names what was uploaded.

const HERE = 'http://here.invalid'

const isOurs = (address: string) =>
  !URL.canParse(address, HERE) ||
  [HERE, process.env.PUBLIC_URL, ...services].includes(new URL(address, HERE).origin)

export function needOurs(...addresses: (string | undefined)[]): void {
  if (!addresses.every((one = '') => isOurs(one))) throw new Refusal(400, '请上传图片')
}

/** The pictures of what stands in a list that everybody reads, or the makers. */
export function needOurPictures(db: Db, change: ArticleChange, id = 0): void {
  const shown = 'categoryId, pic, video, income, pics'
  const stored = sql<ArticleChange>(db, `SELECT ${shown} FROM article WHERE id = ?`).get(id)
  const { categoryId, pic, video, income, pics = '[]' } = { ...stored, ...change }
  const place = sql<{ isPublic: 0 | 1; isBoard: 0 | 1 }>(
    db,
    'SELECT isPublic, isBoard FROM category WHERE id = ?',
  ).get(categoryId)
  if (!place?.isPublic && !place?.isBoard) return
  // Posts have their author's face there, works a summary.
  needOurs(pic, video, ...(JSON.parse(pics) as string[]), place.isBoard ? income : '')
}
