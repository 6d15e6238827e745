import { asAnswer, isOk, showRefusal } from '@/backend/answers'
import { readPageText } from '@/backend/pageText'
import { showActionSheet, toast, whileHere } from '@/platform/dialogs'
import { draw } from '@/text/draw'
import { loadTools, type Tool } from './toolCatalogue'

const NAMES_PAGE = 11
/** What a cell can lead to without anybody else. */
const kinds = new Set(['liushui', 'tucao', 'zuhe', 'quanjing'])

/** One of the tools that the editors recommend, drawn again until the person takes it. */
export async function recommendTool(): Promise<Tool | undefined> {
  const found = await whileHere(() =>
    asAnswer(Promise.all([readPageText(NAMES_PAGE), loadTools()])),
  )
  if (!isOk(found)) return void showRefusal(found)
  const [text, tools] = found.data
  const names = new Set(text.split(/\r?\n/).map((name) => name.trim()))
  let left = tools.filter(({ title, type }) => names.has(title) && kinds.has(type))
  if (!left.length) toast('暂时没有推荐的工具')
  while (left.length) {
    const [tool] = draw(left, 1)
    const choice = await showActionSheet([`使用：${tool!.title}`, '重选'], '推荐工具').catch(
      () => -1,
    )
    if (choice < 0) return undefined
    if (choice === 0) return tool
    left = left.length > 1 ? left.filter((one) => one !== tool) : left
  }
  return undefined
}
