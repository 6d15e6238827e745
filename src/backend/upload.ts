import { http } from '@/platform/http'
import { getStorage } from '@/platform/storage'
import { FILE_BASE_URL, overseas, ownTenant } from '@/settings/settings'
import { answerIn } from './answers'

function fileService(): string {
  const isAbroad = getStorage('app_api_route') === 'global' && overseas.proxy && overseas.apiDomain
  return isAbroad ? FILE_BASE_URL.replace(overseas.apiDomain, overseas.proxy) : FILE_BASE_URL
}

/** A recording of some minutes takes as long on a slow line; a picture is small. */
const patience = ({ type }: Blob) => (type.startsWith('image/') ? 1 : 5) * 60_000

/** Sends a file behind these fields: the token comes first, or the file isn't taken in. */
export async function sendUpload(
  address: string,
  fields: { token: string } & Record<string, string>,
  file: Blob,
  signal?: AbortSignal,
) {
  const body = new FormData()
  for (const [name, value] of Object.entries(fields)) body.set(name, value)
  body.set('upfile', file)
  const answer = await http(address, { method: 'POST', body, signal, timeout: patience(file) })
  return answerIn<{ url: string }>(answer)
}

/** Stores a picture, sound or video of the user; `data.url` is its address. */
export const uploadMedia = (file: Blob, signal?: AbortSignal) => {
  const fields = { token: getStorage<string>('token'), subDomain: ownTenant }
  return sendUpload(`${fileService()}/upload2`, fields, file, signal)
}
