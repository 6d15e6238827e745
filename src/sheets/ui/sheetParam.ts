import type { Id } from '@/backend/operations'
import type { Host } from '@/records/newRecord'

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
  /** Its mark: documents linked from it get one to match. */
  readonly descript?: string
  /** Who reads it: what is linked from it is for them, too. */
  readonly host?: Host
  /** Title and kind of the document, with "-" between them, for those who are mentioned in it. */
  readonly income: string
  /** The document is a course: links that are plain ids name its lessons. */
  readonly openLesson?: (lesson: Id, title: string) => unknown
  /** The course is one that is sold. */
  readonly isEdu?: boolean
}
