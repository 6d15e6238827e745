import type { Article } from '@/backend/operations'
import { buildAddress, parseAddress } from '@/platform/pages'
import { parseAudio } from '@/records/audioLink'
import { documentRoute } from '@/records/documentKinds'
import { FROM_BIN } from '@/records/joinedRecord'
import { globalData } from '@/settings/globalData'

/** A title would grow old in a link, a token would hand the login on, and only its owner has it in the bin. */
const personal = new Set(['title', 'token', FROM_BIN])

/**
 * The address of a document page for others and for records, from the one it was opened with. The key lets
 * them in.
 */
export function sharedPath(address: string, groupKey = ''): string {
  const { path, query } = parseAddress(address.replaceAll('＆', '&'))
  const kept = Object.entries(query).filter(([name]) => !personal.has(name.toLowerCase()))
  return buildAddress(path, { ...(groupKey && { groupKey }), ...Object.fromEntries(kept) })
}

/** Where a document opens by itself, whichever page shows it. */
export function ownAddress({ id, audio }: Pick<Article, 'id' | 'audio'>): string {
  const route = documentRoute({ ...parseAudio(audio), id })
  return route ? buildAddress(`/${route.path}`, route.query) : ''
}

/** The web link that opens a document page. */
export const shareLink = (address: string, groupKey = ''): string =>
  globalData.h5Domain + sharedPath(address, groupKey)

/** The address of a copy that others may read for a while, instead of the document itself. */
export function copyAddress(address: string, tempid: string): string {
  const { path, query } = parseAddress(address)
  const { id: _, ...more } = query
  return buildAddress(path, { tempid, ...more })
}

/** The address of a document in what many may read: its key would let all of them in. */
export function withoutKey(address: string): string {
  const { path, query } = parseAddress(address)
  const { groupKey: _, ...more } = query
  return buildAddress(path, more)
}
