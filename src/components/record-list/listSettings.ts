import type { MenuSettings } from '@/records/recordMenu'
import type { RecordQueries, RecordRow } from '@/records/useRecordList'
import type { IconName } from '@/ui/icons'

/** All that makes one list of records different from another. */
export interface ListSettings extends RecordQueries, MenuSettings {
  open: (row: RecordRow) => unknown
  /** How the records are drawn: as cards unless said otherwise. */
  look?: 'cards' | 'table' | 'pictures'
  /** A word beside a record, such as the folder it lies in. */
  tag?: (row: RecordRow) => string | undefined
  /** What is shown behind a title and isn't part of it. */
  ending?: (row: RecordRow) => string
  /** Whose record it is, where that isn't the person's own. */
  author?: (row: RecordRow) => string | undefined
  /** What a table calls these people. */
  owners?: string
  /** A mouse has taken a record, or let it go. */
  drag?: (row?: RecordRow) => void
  icon?: IconName | ((row: RecordRow) => IconName)
  /** Cards name the tool that a record was made with. */
  hasModes?: boolean
  /** What was studied is called that, whatever tool it was made with. */
  namesStudies?: boolean
  /** A tap on that name opens the tool; a list may begin its ways of thinking by itself. */
  opensTool?: boolean | ((way: { modeId: number; parentId: number }) => void)
  /** Cards say this of a record instead, where there is anything to say. */
  note?: (row: RecordRow) => string | undefined
  /** Choosing many has a button that ticks all that are shown. */
  picksAll?: boolean
  /** What a record is called when somebody takes its title away; false where it must have one. */
  untitled?: string | false
  /** The button that makes another record, which is named first. False keeps what was typed. */
  making?: {
    text: string
    placeholder: string
    make: (title: string, label: string) => Promise<boolean>
  }
  /** What the dialog that names a record is called, and what it asks for. */
  naming?: { title: string; placeholder: string; longest?: number }
}
