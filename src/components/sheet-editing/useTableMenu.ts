import { exportWorkbook } from '@/documents/exportWorkbook'
import {
  $showModal,
  showActionSheet,
  toast,
  whileLoading,
  type Cancelled,
} from '@/platform/dialogs'
import { chooseFiles } from '@/platform/media'
import { readSheetFile } from '@/platform/sheetFile'
import { allCells, isGrid } from '@/sheets/core/cells'
import { convertSheet } from '@/sheets/core/convert'
import type { Cell, GridKind, GridSheet } from '@/sheets/core/model'
import { importSheets } from '@/sheets/core/sheetImport'
import { isWritten, reachedCells } from '@/sheets/fill/sheetFill'
import { overtaken, unheard } from '@/sheets/store/planWriter'
import type { Outcome } from '@/sheets/store/sheetStore'
import { extractTextFromHTML } from '@/text/html'
import { startOf } from '@/text/startOf'
import { menuGroup, menuItem, type Item } from './menus'
import {
  asks,
  mayTake,
  mayWrite,
  readable,
  replaceSheet,
  tell,
  type ShownSheet,
} from './sheetEditor'

const columnHeadsOf = ({ groups, layers }: GridSheet) =>
  groups.length ? groups.map(({ head }) => head) : (layers[0]?.rows[0]?.slice(1) ?? [])

const kinds: readonly [GridKind, string][] = [
  ['dan', '单层单列'],
  ['shuang', '双层表'],
  ['dan2', '双列表'],
]

/** The names that tables have by themselves. */
const ownNames = /^(分层分类|分类|标题|单列总结|(大层|大标题)\d+)$/

/** What somebody wrote and another kind of table has no place for: names of layers and of groups. */
function textsLost(sheet: GridSheet, kind: GridKind): string[] {
  const textOf = ({ html }: Cell) => extractTextFromHTML(html)
  const kept = new Set(allCells(convertSheet(sheet, kind, '')).map(textOf))
  const written = allCells(sheet).filter(isWritten).map(textOf)
  return written.filter((text) => !kept.has(text) && !ownNames.test(text))
}

const REPLACE = '这张表里已有内容，导入后会被替换。确定要导入吗？'

/** What can be done with a whole grid or spiral alone. */
export function useTableMenu(
  editor: ShownSheet<GridSheet>,
  color: () => string,
  /** The document runs on two lines: its sheets keep their kind. */
  isShuangYun: () => boolean,
  importColour?: string,
) {
  /** The new sheet holds copies of all texts, so they must be the newest, and none may be hidden. */
  async function convert(kind: GridKind): Promise<Outcome> {
    const store = editor.store()
    const { key } = editor.sheet().title
    if ((await store.refresh?.()) === false) return unheard
    const sheet = store.sheet(key)
    if (!sheet || !isGrid(sheet)) return overtaken
    if (!mayWrite({ ...editor, sheet: () => sheet })) return { ok: false, msg: '' }
    return store.replace(key, convertSheet(sheet, kind, color()))
  }

  async function switchTableType(kind: GridKind, done = '') {
    if (kind === editor.sheet().kind) return
    if (isShuangYun()) return toast('双运线不支持切换')
    const lost = startOf(textsLost(editor.sheet(), kind).join('、'), 40)
    if (lost && !(await asks(`切换后“${lost}”没有地方放，会被删除。确定要切换吗？`))) return
    tell(await whileLoading(convert(kind)), done)
  }

  /** Tables of one document often share their title, so their heads tell them apart. */
  function chooseTable(sheets: readonly GridSheet[]) {
    const names = sheets.map((sheet, at) => {
      const heads = sheet.heads.length ? sheet.heads.slice(2) : columnHeadsOf(sheet)
      const texts = [sheet.title, ...heads].map(({ html }) => extractTextFromHTML(html))
      return startOf(`${at + 1}. ${texts.filter(Boolean).join(' · ')}`, 40)
    })
    return showActionSheet(names, '导入哪张表').catch(() => -1)
  }

  /** This very table as a workbook: it can be filled in and comes back as it went. */
  async function downloadTemplate() {
    await exportWorkbook([{ title: '', sheets: [readable(editor)] }])
    toast('已下载')
  }

  async function fnDaoru() {
    const content = '如导入失败，请点下载模板。把数据复制到模板中再导入'
    const question = { title: '提示', content, confirmText: '选择文件', cancelText: '下载模板' }
    const answer = await $showModal(question).catch((closed: Cancelled) => closed)
    if ('confirm' in answer) await importFile()
    else if (answer.how === 'button') await downloadTemplate()
  }

  async function importFile() {
    const [file] = await chooseFiles('.xls,.xlsx')
    if (!file) return
    const worksheet = await whileLoading(readSheetFile(file).catch(() => ({ rows: [] })))
    const sheets = importSheets(worksheet, importColour ?? color())
    if (!sheets.length) return toast('导入失败')
    const chosen = sheets.length > 1 ? await chooseTable(sheets) : 0
    const sheet = sheets[chosen]
    const isFilled = reachedCells(editor.sheet()).some(isWritten)
    if (!sheet || !(await mayTake(editor, isFilled ? REPLACE : ''))) return
    tell(await replaceSheet(editor, sheet), '已导入')
  }

  function kindMenu(): Item {
    const { kind } = editor.sheet()
    const held = kinds.filter(([type]) => editor.store().holds(type))
    // With two of them there is nothing to choose.
    if (held.length === 2) {
      const [to, name] = kind === 'dan' ? (['shuang', '双层'] as const) : (['dan', '单层'] as const)
      return menuItem(`转为${name}`, 'exchange', () => switchTableType(to, `已切换至${name}`))
    }
    const types = held.map(([type, name]) =>
      menuItem(`${type === kind ? '★' : '☆'} ${name}`, '', () => switchTableType(type)),
    )
    return menuGroup('切换表格样式', 'exchange', types)
  }

  return { kindMenu, fnDaoru }
}
