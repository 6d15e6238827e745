import { http } from '@/platform/http'
import { getStorage } from '@/platform/storage'
import { FILE_BASE_URL, overseas, ownTenant } from '@/settings/settings'
import type { ApiResponse } from './answers'

function fileService(): string {
  const isAbroad = getStorage('app_api_route') === 'global' && overseas.proxy && overseas.apiDomain
  return isAbroad ? FILE_BASE_URL.replace(overseas.apiDomain, overseas.proxy) : FILE_BASE_URL
}

/** Stores a picture, sound or video of the user; `data.url` is its address. */
export async function uploadMedia(file: Blob, signal?: AbortSignal) {
  const body = new FormData()
  body.set('token', getStorage<string>('token')) // before the file, which isn't taken in without it
  body.set('upfile', file)
  body.set('subDomain', ownTenant)
  const answer = await http(`${fileService()}/upload2`, { method: 'POST', body, signal })
  return answer.data as ApiResponse<{ url: string }>
}
