import { openPage } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { requireLogin } from '@/session/session'

const KEY = 'digitalXieyi2'

export const hasConsented = () => !!getStorage(KEY)
export const consent = () => setStorage(KEY, '1')

/** Opens a tool of the digital self; before the first one the person reads what it does with their face. */
export async function openTool(name: string) {
  const path = `pages/digital/${name}`
  if (!(await requireLogin())) return
  if (hasConsented()) openPage(path)
  else openPage('pages/digital/agreement', { url: `./${name}` })
}
