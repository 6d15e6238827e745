import type { ModeTemplate, SheetDefinition, SheetGroup } from '@/records/modeTemplate'
import { parseTemplate } from '@/records/modeTemplate'
import { flowLabels, isGrid } from '@/sheets/core/cells'
import type { Sheet } from '@/sheets/core/model'
import { stripHtmlTags } from '@/text/html'
import { withoutPrivate } from '@/text/privateText'

// Ways of thinking that people make themselves: out of a help text, and out of the sheets they laid out.

const look = { intro: '', title1: '', color: '#e2f2fd', btncolor: '#3277fa', showkaiwei: false }

/** As one of several names with commas between them. */
const listed = (name: string) => name.replaceAll(',', '，')

/** The sheets that a help text names, each by a line such as "流水：情绪1-9", and one for what comes out. */
export function toolEntries(help: string): SheetDefinition[] {
  const names = [...help.replaceAll(':', '：').matchAll(/流水：([^1-9]+)1-9/g)].map(([, name]) =>
    listed(name!.trim()),
  )
  const flows = names.map((name, at) => ({
    ...look,
    sheettype: 'liushui' as const,
    title: '',
    bttitle: `<p>${at + 1}. ${name}</p>`,
    biaoti: Array.from({ length: 9 }, (_, column) => `${name}${column + 1}`).join(),
  }))
  const output: SheetDefinition = {
    ...look,
    sheettype: 'quanjing',
    type: 'luoxuan',
    title: '',
    bttitle: `<p>${names.length + 1}. 输出</p>`,
    row: ['分层分类', '分类1', '分类2', '分类3'],
    col: ['主题1', '主题2', '主题3', '单列总结'],
  }
  return [...flows, output]
}

/** Others make documents with the tool. */
const plain = (html = '') => stripHtmlTags(withoutPrivate(html))

function columnNames(sheet: Sheet): string {
  const heads = isGrid(sheet) ? [] : sheet.columns.map(({ head }) => listed(plain(head.html)))
  // One name for all: the others were left as they came.
  const isSeries = heads[0] !== '标题1' && heads[1] === '标题2'
  return (isSeries ? heads.map((_, at) => `${heads[0]}${at + 1}`) : heads).join()
}

/** A sheet as an entry of a template; what has none is written in by hand. */
function entryOf(sheet: Sheet, at: number) {
  const frame = {
    ...look,
    title1: plain(sheet.summary.html),
    title: plain(sheet.title.html),
    bttitle: ' ',
    intro: plain(sheet.golden.html),
  }
  if (sheet.kind === 'write') return `value${at}`
  if (!isGrid(sheet)) {
    return { ...frame, sheettype: sheet.kind, biaoti: columnNames(sheet), lefttext: flowLabels }
  }
  if (sheet.kind === 'shuang') {
    const heads = sheet.heads.slice(2).map(({ html }) => plain(html))
    const col = sheet.layers.map(({ head, rows }) =>
      [head, ...rows.map(([first]) => first)].map((cell) => listed(plain(cell?.html))).join(),
    )
    const row = ['双运', '内外', ...heads]
    return { ...frame, sheettype: 'quanjing', type: 'shuang', row, col }
  }
  const [head = [], ...rows] = sheet.layers[0]?.rows ?? []
  const row = head.map(({ html }) => plain(html))
  const col = rows.map(([first]) => plain(first?.html))
  const spiral = sheet.kind === 'luoxuan' && { type: 'luoxuan', lsid: 0 }
  return { ...frame, ...spiral, sheettype: 'quanjing', row, col }
}

/** Templates are written with single quotes; an apostrophe would end a text. */
const written = (template: object) =>
  JSON.stringify(template).replaceAll("'", '’').replaceAll('"', "'")

export function templateText(sheets: readonly Sheet[]): string {
  const page = Object.fromEntries(sheets.map((sheet, at) => [at + 1, entryOf(sheet, at)]))
  const isShuangYun = sheets.some(({ kind }) => kind === 'shuang')
  return written({ switch: [page], ...(isShuangYun && { isShuangYun }) })
}

/** The template with the first page of another one behind its own; undefined when one can't be read. */
export function withPage(template: string, added: string): string | undefined {
  const [own, other] = [template, added].map(parseTemplate)
  const page: SheetGroup | undefined = other?.switch?.[0]
  if (!own?.switch || !page) return undefined
  const pages = [...own.switch, page].map((one, at) => ({
    ...one,
    switchText: one.switchText || `模式${at + 1}`,
  }))
  return written({ ...own, switchButtonText: '切换模型', switch: pages } satisfies ModeTemplate)
}

/** The kind of documents that the template makes. */
export function toolKind(template: string): 'project' | 'tuopu' | 'zuhe' {
  if (parseTemplate(template)?.isShuangYun) return 'project'
  return template.includes('steps') ? 'tuopu' : 'zuhe'
}
