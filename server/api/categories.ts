import { sql } from '../db.ts'
import { nothing, ok, type Operations } from '../operation.ts'

interface Category {
  id: number
  pid: number
  extJson: string
}

const columns =
  'id, pid, name, type, key, remark, pic, icon, link, linkUrl, keywords, descript, paixu'

/** Categories, among them the modes of thinking. Every tenant sees all: their ids are one series. */
export const categoryOperations: Operations = {
  '/cms/category/info'({ db, form }) {
    const row = sql<Category>(db, `SELECT ${columns}, extJson FROM category WHERE id = ?`).get(
      form.number('id'),
    )
    if (!row) return nothing('分类不存在')
    const { extJson, ...info } = row
    return ok({ info, extJson: extJson ? (JSON.parse(extJson) as unknown) : {} })
  },

  '/cms/category/list'({ db }) {
    const rows = sql<Category>(db, `SELECT ${columns} FROM category ORDER BY paixu, id`).all()
    if (!rows.length) return nothing()
    const parents = new Map(rows.map(({ id, pid }) => [id, pid]))
    /** The ids of all ancestors, outermost first, each between commas. */
    const ancestors = (id: number) => {
      const ids: number[] = []
      for (let at = parents.get(id); at && !ids.includes(at); at = parents.get(at)) ids.unshift(at)
      return ids.length ? `,${ids.join()},` : ''
    }
    return ok(rows.map((row) => ({ ...row, pids: ancestors(row.id) })))
  },
}
