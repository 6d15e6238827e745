import { sql } from '../db.ts'
import { nothing, ok, type Operations } from '../operation.ts'

/** Texts that the app reads by their number: menus, tool lines, word lists. */
export const pageOperations: Operations = {
  '/cms/page/info/v2'({ db, form }) {
    const info = sql(db, 'SELECT key, title, type, content FROM page WHERE key = ?').get(
      form.number('key'),
    )
    return info ? ok({ info, extJson: {} }) : nothing('页面不存在')
  },
}
