import { orGone, type ApiResponse } from '../answers'
import { apiGet, apiPost, commonTenant } from '../request'
import type { ExtJson, Id, Page, Paging } from './records'

/** What people say of themselves. */
export interface Profile {
  nick: string
  avatarUrl: string
  province?: string
  city?: string
}

export interface UserBase extends Profile {
  id: number
  mobile?: string
  grade: number
  isSeller?: boolean
}

/** The logged-in user, with the settings and lists kept on the account. */
export interface UserDetail {
  base: UserBase
  ext?: ExtJson
  /** Counts the writes of `ext`. */
  extRevision?: number
}

/** What everybody may know of a user. */
export type PublicUser = Pick<UserBase, 'id' | 'nick' | 'avatarUrl' | 'grade' | 'city' | 'isSeller'>

export interface ProfileForm extends Partial<Profile> {
  token: string
  extJsonStr?: string
  extRevision?: number
}

export const userDetail = (token: string) => apiGet<UserDetail>('/user/detail', { token })

/**
 * Replaces the whole extension object: go through `updateUserExt` to change one of its keys. With the
 * revision that it grew from, 30000 and the user's detail when there is something newer.
 */
export const modifyUserInfo = (form: ProfileForm) => commonTenant('/user/modify', form)

export const anonymousUserInfo = (id: Id) =>
  apiGet<{ userInfo: PublicUser }>('/user/anonymous/info', { id })

type ListForm = Paging & { token: string }

export interface Friend {
  uids: number
  /** When they last wrote to the user, null for never. Not every back end says so. */
  lastWrote?: string | null
}
/** Everybody whom the user wrote to, or who wrote to the user. */
export const friendList = (form: ListForm) => apiPost<Page<Friend>>('/user/friend/list', form)
export const addFriend = (token: string, uid: Id) => apiPost('/user/friend/add', { token, uid })
export const deleteFriend = (token: string, uid: Id) =>
  apiPost('/user/friend/delete', { token, uid })

export interface DirectMessage {
  /** Not every back end numbers them. */
  id?: number
  uidReceive: number
  txt: string
  dateAdd: string
}
/** What the user and that friend wrote to each other. */
export const userImList = (form: { token: string; uid: Id }) =>
  apiPost<{ result: DirectMessage[] }>('/userIm/list', form)
/** Takes that conversation away, up to this message where the back end numbers them. */
export const userImEmpty = (token: string, uid: Id, upTo?: number) =>
  apiPost('/userIm/empty', { token, uid, upTo })
export const userImSendmessage = (token: string, uid: Id, content: string) =>
  apiPost('/userIm/sendmessage', { token, uid, content })

/** Code 0 when the user follows that user. */
export const userAttentioncheck = (token: string, uid: Id) =>
  apiGet('/user/attention/check', { token, uid })
export const userAttentionAdd = (token: string, uid: Id) =>
  apiPost('/user/attention/add', { token, uid })
export const userAttentionRemove = (token: string, uid: Id) =>
  apiPost('/user/attention/remove', { token, uid })
/** Followers. */
export const userAttentionMeList = (form: ListForm) =>
  apiPost<Page<FollowedUser>>('/user/attention/attention-me', form)
/** Followed users. */
export const userMyAttentionList = (form: ListForm) =>
  apiPost<Page<FollowedUser>>('/user/attention/my-attention', form)

export interface FollowedUser {
  id: number
  uid: number
  nick: string
  avatarUrl: string
}

export interface Comment {
  id: number
  /** 0, or the comment of the first level that this one stands under. */
  pid: number
  /** 0 when the writer stays unknown. */
  uid: number
  content: string
  dateAdd: string
  commentUserInfo?: { nick: string; avatarUrl: string }
}

/** `pid` is 0 or the comment answered. Sent again under the same `once`, it is the same comment. */
export const addComment = (form: {
  token: string
  refId: Id
  type: 3
  pid: Id
  content: string
  once: string
}) => apiPost<{ id: number }>('/comment/add', form)
/** Takes the replies along. */
export const delComment = (form: { id: Id; token: string }) => orGone(apiPost('/comment/del', form))
type CommentPage = Pick<Page<Comment>, 'result'> & Partial<Page<Comment>>
type CommentForm = Required<Paging> & { token?: string; refId: Id; type: 3; st: '0,1,2' }

/**
 * The newest comments of the first level, `pageSize` of them, each followed by its replies. Some back ends
 * answer the bare list.
 */
export async function commentList(form: CommentForm): Promise<ApiResponse<CommentPage>> {
  const answer = await apiPost<Comment[] | CommentPage>('/comment/list', form)
  const { data } = answer
  return { ...answer, data: Array.isArray(data) ? { result: data } : (data ?? { result: [] }) }
}
