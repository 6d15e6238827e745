import { nothing, ok, type Operations } from '../operation.ts'
import { pageText } from '../people/editors.ts'

/** Pictures for works that have none of their own. The page of this number lists them, a line each. */
export const galleryOperations: Operations = {
  '/dfs/gallery'({ db, form, needUser }) {
    needUser()
    const result = pageText(db, form.number('categoryId'))
      .split('\n')
      .filter((address) => address.startsWith('/static/'))
      .map((urlFull) => ({ urlFull: urlFull.trim() }))
    return result.length ? ok({ result, totalRow: result.length }) : nothing('没有图片')
  },
}
