import { isOk, type ApiResponse } from '@/backend/answers'
import type { ArticleDetail, Id, WrittenArticle } from '@/backend/operations'
import { oneByOne } from '@/text/oneByOne'
import { readRecord, rewrite, type Change } from './rewrite'

/** A record that another one names. */
interface Belonging {
  /** Its id, as its owner names it; 0 while there is none. */
  known: (owner: ArticleDetail) => number
  make: (owner: ArticleDetail) => Promise<ApiResponse<WrittenArticle>>
  /** What its owner then says of it; nothing when the place for it is gone. */
  naming: (id: number, owner: ArticleDetail) => Change | undefined
}

/** What belongs to a record is made once, when somebody first wants it. Answers with its id. */
export const belonging = (
  owner: Id,
  name: string,
  { known, make, naming }: Belonging,
): Promise<ApiResponse<number>> =>
  oneByOne(`belonging|${owner}|${name}`, async () => {
    const read = await readRecord(owner)
    if (!isOk(read)) return { ...read, data: 0 }
    let id = known(read.data)
    if (id) return { ...read, data: id }
    const made = await make(read.data)
    if (!isOk(made)) return { ...made, data: 0 }
    id = made.data.id
    // Another phone may have been quicker: then its document is the one.
    const written = await rewrite(owner, (stored) => {
      const other = known(stored)
      if (other) id = other
      return other ? undefined : naming(id, stored)
    })
    return { ...written, data: id }
  })
