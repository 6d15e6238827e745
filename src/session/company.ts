import { computed } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { joinGroup, type Id } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { isCompany, readGroups, tellCompany, updateGroupList } from './organisation'
import { store } from './store'

/** The company that this person is in since their phone last looked; nothing when there is none. */
async function newCompany(): Promise<Id | undefined> {
  const known = new Set(store.user.myGroup.data.map(({ id }) => Number(id)))
  const groups = await readGroups().catch(() => [])
  return groups.find((one) => isCompany(one) && !known.has(one.id))?.id
}

/**
 * Joins the company of a key, which becomes the current one; says so, since colleagues read what is
 * written from now on. False when the key was refused.
 */
export async function joinCompany(key: string): Promise<boolean> {
  const joinKey = key.trim()
  if (!joinKey) {
    toast('公司邀请码为空')
    return false
  }
  const answer = await answered(joinGroup({ joinKey, token: store.token }))
  if (!isOk(answer)) return showRefusal(answer)
  const joined = answer.data?.organizeId ?? (await newCompany())
  if (!joined) {
    toast('邀请码不正确')
    return false
  }
  const companies = await updateGroupList(joined).catch(() => undefined)
  if (!companies) return (toast('已加入公司'), true)
  const { data, selectIndex } = store.user.myGroup
  await tellCompany('成功加入公司', data[selectIndex]?.title)
  return true
}

/**
 * The company that an organisation is, by default the one where this person works: its people read what is
 * written there. Null for any other organisation, undefined while the phone hasn't read the companies yet.
 */
export function useCompany(organisation: () => Id = () => store.groupId) {
  const isRead = () => {
    const { data, selectIndex } = store.user.myGroup
    return selectIndex < 0 || !!data[0]?.id
  }
  if (!isRead()) void updateGroupList().catch(() => {})
  return computed(() => {
    if (!isRead()) return undefined
    const id = Number(organisation())
    return store.user.myGroup.data.find((company) => Number(company.id) === id) ?? null
  })
}
