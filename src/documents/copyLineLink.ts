import type { Article } from '@/backend/operations'
import { copyText } from '@/platform/clipboard'
import { toast, whileHere } from '@/platform/dialogs'
import { buildAddress } from '@/platform/pages'
import { documentLink } from './sharePage'

/** Hands out the link under which others read an assembly line, and take it over. */
export async function copyLineLink(line: Pick<Article, 'id' | 'organizeId'>) {
  const address = buildAddress('/pages/myAssemblyLine/share', { id: line.id })
  const link = await whileHere(() => documentLink(address, line))
  if (link) toast((await copyText(link)) ? '链接已复制' : '复制失败，请重试')
}
