import { rowsOf } from '@/backend/answers'
import { cmsArticlesV3, type Article, type Id } from '@/backend/operations'
import { parseAddress } from '@/platform/pages'
import { store } from '@/session/store'
import { oneByOne } from '@/text/oneByOne'
import { withoutPlace } from './cloudFolders'
import { newRecord, type NewRecord } from './newRecord'
import { formerPlace, isInBin, restoreRecord } from './recordActions'

/** In the query of what somebody looks at in the recycle bin: that alone takes nobody back into it. */
export const FROM_BIN = 'binned'

interface Joined {
  /** What others share; the last word of the record's keywords. */
  id: Id
  /** The page that shows it, as it was opened. */
  address: string
  /** Whether a record that names the id is the one. */
  isIt?: (record: Article) => boolean
}

/**
 * Files what somebody else shares among the person's own records, once. Who threw that record away
 * and comes again finds it restored.
 */
export const fileJoined = (
  { id, address, isIt = () => true }: Joined,
  make: () => Promise<NewRecord> | NewRecord,
): Promise<void> =>
  oneByOne(`join|${id}`, async () => {
    if (parseAddress(address).query[FROM_BIN]) return
    const { token, uid } = store
    const query = { token, uid, keywordsLike: String(id), page: 1, pageSize: 100 }
    const found = await rowsOf(cmsArticlesV3({ ...query, orderBy: 'newer' }))
    // The search also finds longer ids that contain this one. The record may lie in a folder by now.
    const copies = found.filter((record) => {
      const before = isInBin(record) ? { ...record, ...formerPlace(record) } : record
      return withoutPlace(before.keywords).split(',').at(-1) === String(id) && isIt(before)
    })
    if (!copies.length) await newRecord('author', await make())
    else if (copies.every(isInBin)) await restoreRecord(copies[0]!.id)
  })
