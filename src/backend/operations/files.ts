import { apiAddress, request } from '../request'
import { sendUpload } from '../upload'

/** Stores a file; it is kept for ever unless a number of hours is given. */
export const uploadFile = (token: string, file: Blob, expireHours: number | '' = '') =>
  sendUpload(apiAddress('/dfs/upload/file'), { token, expireHours: String(expireHours) }, file)

/** Signature for the cloud video service; refused when the day's limit is reached. */
export const tcVodSignature = (token: string) =>
  request<string>('/maker/tcVodSignature', false, 'get', { token })
