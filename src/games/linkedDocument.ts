import { isOk, showRefusal } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { writeAudio } from '@/records/audioLink'
import { belonging } from '@/records/belonging'
import { marks } from '@/records/marks'
import { newDocument } from '@/records/newDocument'
import { globalData } from '@/settings/globalData'
import type { Play } from './playRecord'

/** Fields of a play that may hold the id of a document that belongs to it. */
export type LinkField = 'audio' | 'tags' | 'video' | 'author' | 'descript' | 'pic'

/** A document that a play has beside it, and the field that names it there. */
export interface LinkedDocument {
  field: LinkField
  modeId: Id
  title: string
  /** Where its way of thinking is filed, if not with the others. */
  parentId?: Id
  kind?: string
  keywords?: string
  descript?: string
  address?: string
}

/** The id that a field holds; blanks, "0" and what isn't a number are none. */
export const idIn = (text: unknown): number =>
  /^\s*\d+\s*$/.test(String(text ?? '')) ? Number(text) : 0

/**
 * The document's id. Its owner makes it by asking for the first time, and anew where `gone` was deleted; for
 * others there may be none: 0.
 */
export async function linkedDocument(play: Play, link: LinkedDocument, gone = 0): Promise<number> {
  const { field, modeId, parentId = globalData.thinkCateId_tamrix, kind = 'zuhe', ...more } = link
  const idOf = (fields: Partial<Record<LinkField, unknown>> = {}) => {
    const id = idIn(fields[field])
    return id === gone ? 0 : id
  }
  const known = idOf(play.info)
  if (known || !play.isMine) return known
  // A link may show a play as a step of another game: what that one says there of itself stays.
  if (!gone && String(play.info?.[field] ?? '').replace(/[\s0]/g, '')) return 0
  const answer = await belonging(play.id, field, {
    known: ({ info }) => idOf(info),
    naming: (id) => ({ [field]: String(id) }),
    make: ({ info }) =>
      newDocument(info, {
        descript: marks.part,
        ...more,
        categoryId: globalData.itemcate,
        audio: writeAudio({ kind, modeId, parentId }),
      }),
  })
  play.follow()
  if (!isOk(answer)) showRefusal(answer)
  return isOk(answer) ? answer.data : 0
}
