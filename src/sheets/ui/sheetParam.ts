import type { Id } from '@/backend/operations'
import type { Readers } from '@/records/newRecord'

/** What an editor knows of the document its sheet belongs to. */
export interface SheetParam {
  readonly thinkId: Id
  readonly thinkTitle: string
  /** The way of thinking that it was made in. */
  readonly modeId: Id
  readonly modeName: string
  readonly audio: string
  /** The document may be edited at the moment. */
  readonly editEnable: boolean
  /** The user whose document it is. */
  readonly owner: string
  /** The organisation it belongs to, and its mark: documents linked from it take them over. */
  readonly organizeId?: Id
  readonly descript?: string
  /** Who reads it, and what is linked from it. */
  readonly readers?: Readers
  /** Title and kind of the document, with "-" between them, for those who are mentioned in it. */
  readonly income: string
  /** The document is a course: links that are plain ids name its lessons. */
  readonly openLesson?: (lesson: Id, title: string) => unknown
  /** The course is one that is sold. */
  readonly isEdu?: boolean
}
