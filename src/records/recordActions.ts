import { answered, isOk, orGone, type ApiResponse } from '@/backend/answers'
import { cmsArticleDeleteV2, type Article, type Id } from '@/backend/operations'
import { modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { setStoreValue, store } from '@/session/store'
import { oneByOne } from '@/text/oneByOne'
import { JOINED } from './cloudFolders'
import { noteGone } from './goneRecords'
import { marks } from './marks'
import { rewrite, type Change } from './rewrite'

// Each action resolves with the back end's answer, also when nobody answered: `isOk` says whether it
// was done, `showRefusal` tells why it wasn't. They show nothing and change no list.

const recycled = '回收-站'
const separator = '|||'

const dateOf = (title: string) => /^\d{4}-\d\d-\d\d/.exec(title)?.[0] ?? ''

/** A new title. A day's page keeps its date, and what others share its mark: by these they are found. */
export function newTitleOf(
  { categoryId, title }: Pick<Article, 'categoryId' | 'title'>,
  typed: string,
) {
  const date = categoryId === modeIds.people.day ? dateOf(title) : ''
  const mark = title.includes(JOINED) && !typed.includes(JOINED) ? JOINED : ''
  return (typed.startsWith(date) ? '' : date) + typed + mark
}

export const isInBin = ({ descript = '' }: Partial<Pick<Article, 'descript'>>) =>
  descript.includes(recycled)

/** No search brings up deleted records, copies and talks with the AI. */
export const isFindable = (record: Article) =>
  !isInBin(record) && !/backup|AI对话记录/.test(record.keywords)

/** How a list tells its pinned records, and makes them such. */
export interface Pinning {
  isPinned: (record: Article) => boolean
  /** The fields of a record that is pinned now, or no longer. */
  fields: (isPinned: boolean) => Pick<Change, 'descript' | 'paixu' | 'numberExt1'>
}

/** The latest pinned record comes first. */
const orderOf = (isPinned: boolean) => (isPinned ? -Math.trunc(Date.now() / 1000) : 0)

/** By the marker. */
export const pinByMarker = ({
  pinned,
  normal,
}: Record<'pinned' | 'normal', string> = marks): Pinning => ({
  isPinned: ({ descript }) => descript === pinned,
  fields: (isPinned) => ({
    descript: isPinned ? pinned : normal,
    paixu: orderOf(isPinned),
  }),
})

/** Game plays are pinned by a number, since their marker says something else. */
export const pinByNumber: Pinning = {
  isPinned: ({ numberExt1 }) => numberExt1 === 1,
  fields: (isPinned) => ({ numberExt1: isPinned ? 1 : 0, paixu: orderOf(isPinned) }),
}

/** The star alone: the pin and all other marks stay. Lists of stars reload. */
export async function starRecord(id: Id, isStarred: boolean): Promise<ApiResponse> {
  const answer = await rewrite(id, { numberExt2: isStarred ? 1 : 0 })
  if (isOk(answer)) setStoreValue('favChange', true)
  return answer
}

type Kept = Pick<Article, 'descript' | 'keywords' | 'categoryId'>

/** A record in the recycle bin, or in a bin of its own, remembers where it was. */
export const recycleMark = (
  { descript, keywords, categoryId }: Kept,
  bin: number = globalData.recycle,
) => ({
  categoryId: bin,
  descript: `${descript ?? ''}${recycled}`,
  keywords: `${keywords ?? ''}${separator}${categoryId}`,
  signType: 1,
})

/** What a record in the recycle bin was before. */
export function formerPlace({ descript, keywords }: Omit<Kept, 'categoryId'>): Kept {
  const text = keywords ?? ''
  const cut = text.lastIndexOf(separator)
  const category = cut < 0 ? '' : text.slice(cut + separator.length)
  const isKnown = /^\d+$/.test(category)
  return {
    descript: (descript ?? '').replaceAll(recycled, ''),
    keywords: isKnown ? text.slice(0, cut) : text,
    categoryId: isKnown ? Number(category) : globalData.itemcate,
  }
}

/**
 * Moves a record into the recycle bin; one that lies there already stays as it is. Lists with stars
 * take the star away, too.
 */
export const recycleRecord = (id: Id, more: Change = {}, bin: number = globalData.recycle) =>
  orGone(
    rewrite(id, ({ info }) =>
      info.categoryId === bin ? undefined : { ...recycleMark(info, bin), ...more },
    ),
  )

export const restored = (info: Omit<Kept, 'categoryId'>) => ({ ...formerPlace(info), signType: 0 })

export const restoreRecord = (id: Id) =>
  rewrite(id, ({ info }) => (info.categoryId === globalData.recycle ? restored(info) : undefined))

const deleteForever = (id: Id): Promise<ApiResponse> =>
  oneByOne(`article|${id}`, () => answered(cmsArticleDeleteV2(store.token, id)))

/**
 * Deletes one after the other, for good. A refused one doesn't stop the rest; without an answer it
 * ends, since the next would only wait as well.
 */
export async function deleteAllForever(
  ids: Id[],
  onDeleted: (id: Id) => void = () => {},
): Promise<{ deleted: Id[]; refusal?: ApiResponse }> {
  const deleted: Id[] = []
  let refusal: ApiResponse | undefined
  for (const id of ids) {
    const answer = await deleteForever(id)
    if (isOk(answer)) {
      noteGone(id)
      deleted.push(id)
      onDeleted(id)
    } else refusal ??= answer
    if (answer.code < 0) break
  }
  return { deleted, refusal }
}
