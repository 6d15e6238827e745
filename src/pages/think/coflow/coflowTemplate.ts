import type { CategoryDetail } from '@/backend/operations'
import { sheetsTemplate, type ProjectTemplate } from '@/documents/projectTemplate'
import { templateOf, type SheetDefinition } from '@/records/modeTemplate'
import type { NewField } from '@/sheets/core/fields'
import { newSheet } from '@/sheets/core/newSheet'
import { sections, tableFields, type Section } from '@/sheets/core/togetherLayout'

/** Templates name their sections; those they don't use are empty texts. */
type Page = Partial<Record<Section, SheetDefinition | ''>>

const pagesOf = (mode: CategoryDetail) => (templateOf(mode)?.switch ?? []) as Page[]

export interface CoflowTemplate extends ProjectTemplate {
  /** The heading of the text below the tables; "" where there is none. */
  writeTitle: string
}

/** What a mode's template says about its documents; sections that it doesn't use have no title. */
export function coflowTemplate(mode: CategoryDetail, page: number): CoflowTemplate {
  const template = templateOf(mode) ?? {}
  const pages = pagesOf(mode)
  const entries = sections.map((name) => ({
    ...((pages[page] ?? pages[0])?.[name] || undefined),
    sheettype: 'liushui' as const,
  }))
  const { writetitle = '' } = template
  return { ...sheetsTemplate(mode, template, entries), writeTitle: String(writetitle) }
}

/** A new, empty table as a section begins with one. */
export const newTable = ({ biaoti }: Pick<SheetDefinition, 'biaoti'>) =>
  newSheet({ biaoti }, 'liushui')!

/** The cells of a new document: a table in each section. Pages of a template share them. */
export const firstTables = (mode: CategoryDetail): NewField[] =>
  sections.flatMap((name) => {
    const definition = pagesOf(mode)
      .map((page) => page[name])
      .find((one) => !!one)
    return definition ? tableFields(name, 0, newTable(definition)) : []
  })
