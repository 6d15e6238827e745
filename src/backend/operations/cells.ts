import { cmsTenant } from '../request'
import type { Id } from './records'

/** One keyed value of an article; sheets keep each cell as one. */
export interface CellField {
  k: string
  /** JSON text. */
  content: string
  /** Grows with each accepted write. */
  version: number
  uidLast?: number
  dateUpdate?: string
}

/** 700: the article has none yet. */
export const newsExtFieldList = (token: string, organizeId: Id, newsId: Id) =>
  cmsTenant<{ extFields: CellField[] }>(
    '/newsExtField/extFields',
    { token, organizeId, newsId },
    'get',
  )

interface CellsForm {
  token: string
  organizeId: Id
  newsId: Id
}

/**
 * Writes one cell from the version it was read with; 30000: stale, `data` is the stored cell, or says only
 * its version.
 */
export const newsExtFieldSet = (
  form: CellsForm & Pick<CellField, 'k' | 'content'> & { version: number },
) => cmsTenant<Partial<CellField> & Pick<CellField, 'version'>>('/newsExtField/setField', form)
/**
 * Creates or overwrites many cells at once; `content` is the JSON text of `k`, `content` pairs. Some back
 * ends compare `versions`, the JSON text of what each key was read with; 30000: one of them is stale, and
 * nothing was written.
 */
export const initExtFields = (form: CellsForm & { content: string; versions?: string }) =>
  cmsTenant('/newsExtField/initFields', form)
/**
 * What changed since `since`, the newest `dateUpdate` a page holds, or else within a day; 700 when
 * nothing did. Some of it may be known already: the highest version of each cell counts.
 */
export const newsExtFieldDynamic = (token: string, newsId: Id, since?: string) =>
  cmsTenant<CellField[]>('/newsExtField/dynamic', { token, newsId, since }, 'get')
