// What the step prompts read of the document page that runs them. Its sheets come in two layouts:
// cells as texts or small records inside the article, or as fields of their own; both read alike.

type Cell = string | { text?: string; cate1Name?: string; content?: { data?: string } }

export interface PromptSheet {
  /** Flow sheets: the cells of each column; layered sheets: the cells of each row. */
  jilu: readonly (readonly Cell[])[]
  cateInfo?: readonly Cell[]
  onezong?: Cell
}

export interface PromptPage {
  cateId: number | string
  stepIdNoGoto: string
  thinkTitle: string
  /** The description typed when the run was started. */
  thinkIntro?: string
  /** The document's extension object, with the stored description and study text. */
  extJson?: { thinkIntro?: string; studyCon?: string }
  tablesData: readonly (readonly PromptSheet[])[]
  /** The topology that hosts the document, if any. */
  tuopuID?: number | string
  parentCateId?: number | string
}

/** Removes markup only: a "<" that was typed, as in "收入<支出", stays. Lines stay apart. */
export const withoutTags = (html: string) =>
  html
    .replace(/(<br[^>]*>|<\/(p|li|h\d)>)(<[^>]*>)*(?=[^<])/gi, ' ')
    .replace(/<[/!a-z][^>]*>/gi, '')

export function textOf(cell: Cell | undefined): string {
  const html = typeof cell === 'object' ? (cell.content?.data ?? cell.text ?? cell.cate1Name) : cell
  return withoutTags(html ?? '')
}

/** The first sheet of a group, counted from 0. Without it there is nothing to build a prompt from. */
export function sheetOf(
  { tablesData }: Pick<PromptPage, 'tablesData'>,
  group: number,
): PromptSheet {
  const sheet = tablesData[group]?.[0]
  if (!sheet) throw new Error(`The document has no sheet in group ${group}`)
  return sheet
}

/** The first cell of a flow sheet's column. */
export function columnText(sheet: PromptSheet, column: number): string {
  const cells = sheet.jilu[column]
  if (!cells) throw new Error(`The sheet has no column ${column}`)
  return textOf(cells[0])
}

/** Every cell of the given rows, each followed by "，". */
export const rowsText = (rows: PromptSheet['jilu']) =>
  rows
    .flat()
    .map((cell) => `${textOf(cell)}，`)
    .join('')
