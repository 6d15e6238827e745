import { join } from 'node:path'
import { insertArticle } from '../../server/articles/articles'
import { localTime, openDatabase } from '../../server/db'

/** Gives somebody this many records over some years, one in fifty of them pinned. */
export function fillRecords(dataDir: string, uid: number, count: number) {
  const db = openDatabase(join(dataDir, 'moravel.db'))
  db.transaction(() => {
    for (let at = 0; at < count; at++) {
      const dateAdd = localTime(new Date(Date.UTC(2020, 0, 1) + at * 1_500_000))
      const descript = at % 50 ? '更新' : '置顶'
      const audio = 'project,300102,122322,0'
      const title = `思考${at}`
      insertArticle(db, { uid, categoryId: 179246, title, audio, descript, dateAdd })
    }
  })()
  db.close()
}
