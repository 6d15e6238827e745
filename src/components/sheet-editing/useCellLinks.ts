import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsArticleDetail } from '@/backend/operations'
import { tongji } from '@/backend/utility'
import { documentAt } from '@/documents/publishLinked'
import { toast, whileHere } from '@/platform/dialogs'
import { parseAddress } from '@/platform/pages'
import { parseAudio } from '@/records/audioLink'
import { chooseTool } from '@/records/chooseTool'
import { createCellFlow, createLinked, type LinkingTool } from '@/records/createLinked'
import { isGone } from '@/records/goneRecords'
import { recommendTool } from '@/records/recommendTool'
import { store as session } from '@/session/store'
import { openWords } from '@/sheets/core/cellHtml'
import { findCell, placeOf } from '@/sheets/core/cells'
import { setCells } from '@/sheets/core/ops'
import type { SheetParam } from '@/sheets/ui/sheetParam'
import { openLink } from '@/sheets/ui/useCellTaps'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { modeTenant } from '@/settings/settings'
import { extractTextFromHTML } from '@/text/html'
import type { GridProps } from './editorProps'
import { menuItem, type Item } from './menus'
import { mayWrite, type GridEditor } from './sheetEditor'
import type { useSheetEdits } from './useSheetEdits'

/** Links with a category of flows begin here; smaller keys name a page of tools. */
const FIRST_CATEGORY = 1000

const firstModel: LinkingTool = {
  title: '首模型',
  subMain: modeTenant,
  modeId: String(modeIds.eightSteps),
  cateId: String(categoryIds.thinking),
}

interface Place {
  param: () => SheetParam
  pallSwitch: () => NonNullable<GridProps['pallSwitch']>
  isInGame: () => boolean
  /** How the host shows what a cell leads to beside itself, if it does. */
  openBeside: () => ((param: Record<string, unknown>) => unknown) | undefined
}

/** What the cells of a grid lead to: a document made from a cell, or any address. */
export function useCellLinks(
  editor: GridEditor,
  { change }: Pick<ReturnType<typeof useSheetEdits>, 'change'>,
  { param, pallSwitch, isInGame, openBeside }: Place,
) {
  const { links } = editor.ways
  const isZero = () => Number(param().modeId) === modeIds.zero.whole

  /** A cell whose document was deleted for good leads nowhere, and to a new one. */
  function cellAt(key: string) {
    const { link = '', html = '' } = findCell(editor.sheet(), key) ?? {}
    return { link: isGone(documentAt(link) ?? '') ? '' : link, html }
  }

  function open(address: string) {
    const show = isZero() && openBeside()
    if (!show) return openLink(address)
    const { id: thinkID, cateId, pid } = parseAddress(address).query
    return show({ thinkID, componentFlag: true, fromGame: true, pid, cateId })
  }

  /** Waits for a new document, links the cell with it and opens it, unless its maker has gone on. */
  async function put(key: string, make: () => Promise<string | undefined>) {
    const address = await whileHere(async () => {
      const made = await make()
      return made && (await change(setCells(new Map([[key, { link: made }]])))) ? made : undefined
    })
    if (address) open(address)
  }

  function make(key: string, tool: LinkingTool, title: string) {
    const { organizeId = 0, isDraft = true } = param().host ?? {}
    const readers = { organizeId, isDraft: isDraft || !links.isAsOpen }
    return put(key, () => createLinked(tool, title, readers, param()))
  }

  async function choose(key: string, title: string) {
    if (!title) return toast('请输入新建主题')
    const pageKey = Number(pallSwitch().lsKey) || undefined
    const choice = await chooseTool({ ...links.choice, pageKey, hasGames: !pageKey })
    if (!choice) return
    if ('title' in choice) await make(key, choice, title)
    else await change(setCells(new Map([[key, { link: choice.address }]])), '已关联')
  }

  /** What a table of a game says is thought through at once, without a choice of tools. */
  const isModelled = (key: string) =>
    isInGame() && editor.sheet().kind === 'dan' && placeOf(editor.sheet(), key)!.col > 0

  async function recommend(key: string, title: string) {
    const tool = await recommendTool()
    if (tool) await make(key, tool, title)
  }

  function from() {
    const { thinkId: id, audio } = param()
    return { id, kind: pallSwitch().lsType, parentId: parseAudio(audio).parentId || 0 }
  }

  function enterFlow(key: string, category: number, title: string) {
    const { first, others } = modeIds.zero
    tongji(session.uid, param().modeName, 'subtool')
    const own = placeOf(editor.sheet(), key)?.col === 1 ? first : others
    return put(key, () => createCellFlow(isZero() ? own : category, title, from()))
  }

  /**
   * The link that a copied cell gets here: a flow that belongs to one cell is copied with it, all else
   * is shared. Undefined when the flow can't be copied.
   */
  async function linkForCopy(link: string): Promise<string | undefined> {
    const category = Number(pallSwitch().lsKey) || 0
    const isId = /^\d+$/.test(link)
    const { id, cateId } = isId ? { id: link, cateId: category } : parseAddress(link).query
    if (links.isAsOpen || category < FIRST_CATEGORY) return link
    if (!id || Number(cateId) !== category) return link
    const answer = await answered(cmsArticleDetail(id, session.token))
    if (!isOk(answer)) {
      showRefusal(answer)
      return undefined
    }
    const { title, content } = answer.data.info
    return createCellFlow(category, title, from(), content)
  }

  /** The entry that leads on from a cell, or makes what it shall lead to. */
  function linkItems(key: string): Item[] {
    const { link, html } = cellAt(key)
    const title = openWords(html) || (extractTextFromHTML(html) && '未命名')
    const category = Number(pallSwitch().lsKey) || 0
    const { openLesson } = param()
    if (openLesson && /^\d+$/.test(link))
      return [menuItem('开始学习', 'think', () => openLesson(link, title))]
    const hasFlows = category >= FIRST_CATEGORY
    if (link) return [menuItem(hasFlows ? '进入流水' : '打开思考', 'think', () => open(link))]
    const making = (label: string, act: () => unknown) =>
      menuItem(label, 'think', () => mayWrite(editor, [key]) && act())
    if (hasFlows) return [making('进入流水', () => enterFlow(key, category, title))]
    return [
      making(links.label, () =>
        isModelled(key) ? make(key, firstModel, title || '新的首模型') : choose(key, title),
      ),
      ...(links.recommends ? [making('推荐工具', () => recommend(key, title))] : []),
    ]
  }

  /** The entry of a circle's middle. */
  function unionItems(key: string): Item[] {
    if (links.union === 'games' && !isInGame()) return []
    const { link, html } = cellAt(key)
    const modeId = String(isZero() ? modeIds.zero.centre : modeIds.union)
    const name = isZero() ? '归零' : '合一'
    const tool = { title: name, subMain: modeTenant, modeId, cateId: String(categoryIds.thinking) }
    const title = openWords(html) || '新的本质互联'
    return [menuItem(name, 'think', () => (link ? open(link) : make(key, tool, title)))]
  }

  return { linkItems, unionItems, linkForCopy }
}

export type CellLinks = ReturnType<typeof useCellLinks>
