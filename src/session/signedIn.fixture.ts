import { vi } from 'vitest'
import { testServer } from '../../server/testing'
import { setStoreValue } from './store'

/** Somebody new is signed in at a back end of their own, which answers all that the app sends. */
export function signedIn() {
  const server = testServer()
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => server.app.request(url, init))
  const { token, uid } = server.person()
  setStoreValue('token', token)
  setStoreValue('uid', String(uid))
  return { ...server, token, uid }
}
