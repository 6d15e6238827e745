import { currentPath, parseAddress, buildAddress } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { AesTools } from '@/text/scramble'

const key = (goodsId: number | string) => `e${goodsId}`

/** Who shared the goods with this person; "" when nobody did. */
export const inviterOf = (goodsId: number | string): string =>
  String(getStorage<string | number>(key(goodsId)))

/** Remembers who sent the link that led here. */
export const rememberInviter = (goodsId: string, scrambled: string) =>
  keepInviter(goodsId, AesTools.decrypt(scrambled, 'Aes64'))
export const keepInviter = (goodsId: string, uid: string) => setStorage(key(goodsId), uid)

export const forgetInviter = (goodsId: string) => removeStorage(key(goodsId))

/** A link to the page in front that names this person, and nobody else, as the one who shares it. */
export function ownLink(address = currentPath()): string {
  const { path, query } = parseAddress(address)
  const { inviter_id: _, ...rest } = query
  const own = AesTools.encrypt(store.uid, 'Aes64')
  return globalData.h5Domain + buildAddress(path, { ...rest, inviter_id: own })
}
