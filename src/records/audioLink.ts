/** What a document's `audio` field says: which page opens it, and in which way of thinking it was made. */
export interface AudioLink {
  /** Such as "project", "zuhe3" or "flow"; empty for a record that is no document. */
  kind: string
  modeId: string
  /** The category above the mode; its `type` names the tenant that owns the mode. */
  parentId: string
  /** The flow that a study record studies; "" for all others. */
  studyId: string
  /** What stands after "||": an address, of a page or of a picture. */
  stored: string
}

/** "undefined" and "0" are what older pages wrote for nothing. */
const idOf = (field = '') => (field === 'undefined' || field === 'null' ? '' : field.trim())

export function parseAudio(audio: string | null | undefined): AudioLink {
  // Some old records hold nothing but the address of their page.
  const [link = '', ...rest] = (audio ?? '').replace(/^(?=\/pages\/)/, '||').split('||')
  const fields = link.split(',')
  const isLink = fields.length > 2
  const [kind = '', modeId, parentId, studyId] = isLink ? fields : []
  return {
    kind: kind.trim(),
    modeId: idOf(modeId),
    parentId: idOf(parentId),
    studyId: Number(idOf(studyId)) ? idOf(studyId) : '',
    stored: rest.join('||').replaceAll('%3D', '=').replaceAll('＆', '&'),
  }
}

/** A copy of somebody else's document keeps the page that opens the original. */
export const writeAudio = (
  link: {
    kind: string
    modeId: string | number
    parentId: string | number
    studyId?: string | number
  },
  stored = '',
) =>
  [link.kind, link.modeId, link.parentId, link.studyId || 0].join(',') +
  (stored && `||${stored.replaceAll('&', '＆').replaceAll('=', '%3D')}`)
