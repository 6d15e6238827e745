import { http } from '@/platform/http'
import { apiAddress, request, type ApiResponse } from '../request'

/** Stores a file; it is kept for ever unless a number of hours is given. */
export async function uploadFile(token: string, file: Blob, expireHours: number | '' = '') {
  const body = new FormData()
  body.set('token', token) // before the file, which isn't taken in without it
  body.set('upfile', file)
  body.set('expireHours', String(expireHours))
  const answer = await http(apiAddress('/dfs/upload/file'), { method: 'POST', body })
  return answer.data as ApiResponse<{ url: string }>
}

/** Signature for the cloud video service; refused when the day's limit is reached. */
export const tcVodSignature = (token: string) =>
  request<string>('/maker/tcVodSignature', false, 'get', { token })
