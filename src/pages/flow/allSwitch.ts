import { contentSheet, firstGroups } from '@/documents/contentSheets'
import { entriesOf } from '@/documents/projectTemplate'
import type { SheetDefinition, SheetGroup } from '@/records/modeTemplate'
import { readContentSheet } from '@/sheets/core/contentLayout'
import type { Sheet } from '@/sheets/core/model'

/** A group of sheets as a step carries it: each place holds one sheet, built and still empty. */
export interface SwitchGroup {
  switchText: string
  data: (readonly unknown[])[]
  introFold: boolean[]
  tabelsFold: []
  title1Data: object
  /** How answers are read into its sheets. */
  aitip: string
}

export const processAllSwitch = (groups: readonly SheetGroup[]): SwitchGroup[] =>
  groups.map((group) => {
    const entries = entriesOf(group)
    return {
      switchText: group.switchText ?? '',
      data: [...firstGroups(entries, '', { isEmpty: false, count: 0 })],
      introFold: entries.map(() => true),
      tabelsFold: [],
      title1Data: {},
      aitip: entries.at(-1)?.aitip ?? '',
    }
  })

/** An empty table for the answers of a step. */
export interface AnswerTable {
  sheet: Sheet
  aitip: string
}

/** `table` is how conversations of earlier versions describe it. */
export function answerTable(step: {
  allSwitch?: SwitchGroup[]
  aitip?: string
  table?: SheetDefinition
}): AnswerTable | undefined {
  const { allSwitch, aitip, table } = step
  const sheet = table ? contentSheet(table) : readContentSheet(allSwitch?.[0]?.data?.[0]?.[0])
  return sheet && { sheet, aitip: aitip ?? table?.aitip ?? '' }
}
