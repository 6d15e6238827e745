import { openWords } from '../core/cellHtml'
import type { Sheet } from '../core/model'
import { UNNAMED_SPIRAL } from '../core/newSheet'

export interface DocumentName {
  /** The document's title. */
  thinkTitle: string
  /** The name of the way of thinking it was made in. */
  modeName: string
}

/**
 * What a sheet is about: its title, or the document's while it still has the one it was made with.
 * Without either, `missing` says what to do: nobody pays for an answer about nothing.
 */
export function sheetTopic(
  { title, kind }: Sheet,
  { thinkTitle, modeName }: DocumentName,
  isWhole = false,
): { topic: string } | { missing: string } {
  const first = `新的${modeName}`
  const says = (text: string) => !!text && text !== first && text !== UNNAMED_SPIRAL
  const own = openWords(title.html)
  if (says(own)) return { topic: own }
  // A spiral sums up what its title tells: the document's says something else.
  if (own !== UNNAMED_SPIRAL && own && says(thinkTitle)) return { topic: thinkTitle }
  if (isWhole && kind === 'luoxuan') return { missing: '请在左边标题框输入总结流水' }
  const why = own === first ? `（当前表格主题为 '${first}'，缺乏实际涵义）` : ''
  return { missing: `请先设置表格的主题${why}， AI会根据表格主题进行开维` }
}
