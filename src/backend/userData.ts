import { getStorage } from '@/platform/storage'
import { oneByOne } from '@/text/oneByOne'
import { isNone, isOk, type ApiResponse } from './answers'
import {
  jsonListV2,
  jsonSet,
  modifyUserInfo,
  userDetail,
  type ExtJson,
  type Id,
  type JsonRecord,
  type Profile,
} from './operations'
import { writeNewest } from './writeNewest'

const userToken = () => getStorage<string>('token')

/** Returned by a change that finds nothing to do: then nothing is written. */
export const unchanged = Symbol('unchanged')

/**
 * The only way to change the object of small settings kept on the user's account. `change` alters its
 * own keys in place in what is stored now, and is asked again when another phone wrote meanwhile. The
 * answer is that of the write, or of the read when that was refused and nothing was written.
 * Fields of the profile can be written with it.
 */
export const updateUserExt = (
  change: (ext: ExtJson) => void | typeof unchanged,
  profile: Partial<Profile> = {},
): Promise<ApiResponse> =>
  oneByOne('ext', () => {
    const token = userToken()
    return writeNewest(
      () => userDetail(token),
      ({ base, ext = {}, extRevision }) =>
        change(ext) === unchanged
          ? undefined
          : modifyUserInfo({
              token,
              province: base.province ?? '',
              extJsonStr: JSON.stringify(ext),
              extRevision,
              ...profile,
            }),
    )
  })

/**
 * Changes the one record of a type in the user's JSON store. `change` gets what is stored now
 * (undefined when there is none yet) and gives what to store; it is asked again when another phone
 * wrote meanwhile.
 */
export const updateJsonRecord = <T>(
  type: Id,
  change: (value: T | undefined) => T | typeof unchanged,
  refId?: Id,
): Promise<ApiResponse> =>
  oneByOne(`${type}|${refId ?? ''}`, () => {
    const token = userToken()
    const read = async (): Promise<ApiResponse<JsonRecord<T> | undefined>> => {
      const answer = await jsonListV2<T>({ token, type, refId })
      if (isNone(answer)) return { ...answer, code: 0, data: undefined }
      return { ...answer, data: isOk(answer) ? answer.data.result[0] : undefined }
    }
    return writeNewest(read, (record) => {
      const value = change(record?.jsonData)
      if (value === unchanged) return undefined
      const content = JSON.stringify(value)
      const revision = record ? record.revision : 0
      return jsonSet({ token, type, refId, id: record?.id, revision, content })
    })
  })

/** The records of a type; null when there are none or they can't be read. */
export async function getJsonObjectX<T = unknown>(
  token: string,
  type: Id,
  refId?: Id,
): Promise<JsonRecord<T>[] | null> {
  const answer = await jsonListV2<T>({ token, type, refId: refId || undefined })
  return isOk(answer) ? answer.data.result : null
}

/** The stored values of a type, in their order; null when there are none. */
export async function getJsonArrayByType<T = unknown>(token: string, type: Id) {
  const records = token && type ? await getJsonObjectX<T>(token, type) : undefined
  return records?.length ? records.map((record) => record.jsonData) : null
}

/** Writes a record: a new one, or the one with that id. */
export const setJsonObjectX = async (
  token: string,
  type: Id,
  value: unknown,
  id?: Id,
  refId?: Id,
): Promise<boolean> =>
  isOk(
    await jsonSet({
      token,
      type,
      content: JSON.stringify(value),
      id: id || undefined,
      refId: refId || undefined,
    }),
  )

/** Creates the record unless there is one already; true when it was created. */
export const addJsonObject = async (token: string, type: Id, refId: Id, value: unknown) => {
  if (!type || !refId) return undefined
  return oneByOne(`${type}|${refId}`, async () => {
    const found = await jsonListV2({ token, type, refId })
    return isNone(found) ? setJsonObjectX(token, type, value, undefined, refId) : undefined
  })
}
