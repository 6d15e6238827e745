import { answered, dataOf, isNone, isOk, showRefusal } from '@/backend/answers'
import { jsonDelete, jsonListV2, userDetail, type Id } from '@/backend/operations'
import {
  addJsonObject,
  getJsonArrayByType,
  unchanged,
  updateJsonRecord,
  updateUserExt,
} from '@/backend/userData'
import { confirmed, toast } from '@/platform/dialogs'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { switchCompany } from '@/session/organisation'
import { store } from '@/session/store'
import { documentRoute, type Route } from './documentKinds'
import { openById, openRoute } from './openRecord'

export const Define_Favorite_Type = 'myFavorite'
const limit = 12

/** In the order they are shown. */
const types = ['Item', 'Project', 'Think', 'Meeting'] as const

export interface Favourite {
  id: Id
  type: (typeof types)[number]
  title: string
  /** The company it belongs to; 0 for documents of the user. */
  groupID: Id
  /** Of a document: its mode, kind and the category above the mode. */
  cateId: Id | null
  itemType: string | null
  pid: Id | null
}

/** Favourites were once kept with the user's settings; copies those that aren't stored yet. */
export async function syncMyFavorite(token: string): Promise<Favourite[] | null> {
  const user = await answered(userDetail(token))
  const legacy = isOk(user) ? user.data.ext?.myFavorite : undefined
  if (!Array.isArray(legacy)) return null
  const list = legacy as Favourite[]
  for (const entry of list) {
    const { cateId = null, itemType = null, pid = null } = entry
    await addJsonObject(token, Define_Favorite_Type, entry.id, { ...entry, cateId, itemType, pid })
  }
  // Once all are copied the old list goes, or what is removed from the new one would come back.
  const copied = await getJsonArrayByType<Favourite>(token, Define_Favorite_Type)
  const isCopied = ({ id }: Favourite) => copied?.some((entry) => String(entry.id) === String(id))
  if (list.length && list.every(isCopied)) {
    await answered(updateUserExt((ext) => void delete ext.myFavorite))
  }
  return list
}

/** In the order they were added; null when there are none. */
export async function getMyFavorite(token: string): Promise<Favourite[] | null> {
  const read = () => getJsonArrayByType<Favourite>(token, Define_Favorite_Type)
  const stored = await read()
  if (stored) return stored
  return (await syncMyFavorite(token))?.length ? read() : null
}

/** In the order they are shown. */
export async function getMyFavoriteList(token: string): Promise<Favourite[]> {
  const list = (await getMyFavorite(token)) ?? []
  return types.flatMap((type) => list.filter((entry) => entry.type === type))
}

/** False when there is no room for it, which is told; throws what else stands in the way. */
export async function addMyFavorite(token: string, entry: Favourite): Promise<boolean> {
  const stored = await getMyFavorite(token)
  if (stored && stored.length >= limit) {
    toast(`不能超过${limit}个`)
    return false
  }
  const add = (known?: Favourite) => (known ? unchanged : entry)
  await dataOf(updateJsonRecord(Define_Favorite_Type, add, entry.id))
  return true
}

/** A favourite takes over the new title of its document; for any other document nothing happens. */
export const renameFavorite = (id: Id, title: string) =>
  answered(
    updateJsonRecord<Favourite>(
      Define_Favorite_Type,
      (known) => (known && known.title !== title ? { ...known, title } : unchanged),
      id,
    ),
  )

/** The answer of the deletion; undefined when there is no such favourite. */
export async function delMyFavorite(token: string, id: Id) {
  if (!token || !id) return undefined
  const list = await answered(jsonListV2({ token, type: Define_Favorite_Type }))
  if (isNone(list)) return undefined
  if (!isOk(list)) return list
  const record = list.data.result.find(({ refId }) => String(refId) === String(id))
  return record && answered(jsonDelete(token, record.id))
}

/** Asks, then removes; true when it is gone. */
export async function deleteFavorite(entry: Favourite, token: string): Promise<boolean> {
  const content = `从常用中移除 ${entry.title} ？`
  if (!(await confirmed({ content, confirmText: '确认' }))) return false
  const answer = await delMyFavorite(token, entry.id)
  return isOk(answer) || showRefusal(answer)
}

/** Undefined for what has no page of its own. */
function favouriteRoute(entry: Favourite): Route | undefined {
  const { id, type, cateId, itemType, pid } = entry
  if (type === 'Project')
    return documentRoute({
      id,
      kind: 'tuopu',
      modeId: modeIds.roadmap,
      parentId: categoryIds.roadmaps,
    })
  // Its own record says what it was made with.
  if (type === 'Meeting') return documentRoute({ id, kind: 'project', modeId: 0, parentId: 0 })
  if (type !== 'Think' || !itemType) return undefined
  return documentRoute({ id, kind: itemType, modeId: cateId ?? '', parentId: pid ?? 0 })
}

export async function openMyFavorite(entry: Favourite) {
  const route = favouriteRoute(entry)
  // Only its record names the document that the user takes part in, or the lesson that it studies.
  if (entry.type === 'Think') await openById(entry.id, { from: 'edu' }, route)
  else if (route) openRoute(route)
}

/** Opens a favourite; one of another company makes that company current first. */
export async function gotoFavorite(entry: Favourite) {
  const isCurrent = Number(entry.groupID) === Number(store.groupId)
  if (entry.type !== 'Think' && !isCurrent) {
    const company = store.user.myGroup.data.find(({ id }) => Number(id) === Number(entry.groupID))
    if (!company) return
    await switchCompany(company.id).catch(() => {}) // the page that opens says what is missing
    toast(`已切换到 ${company.title} 公司`, { duration: 3000 })
  }
  await openMyFavorite(entry)
}
