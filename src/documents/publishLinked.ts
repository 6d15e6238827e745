import { isOk } from '@/backend/answers'
import type { Article, Id } from '@/backend/operations'
import { confirmed, toast } from '@/platform/dialogs'
import { parseAddress } from '@/platform/pages'
import { plainId } from '@/records/documentKinds'
import { marks } from '@/records/marks'
import { isInBin } from '@/records/recordActions'
import { readRecord, rewrite } from '@/records/rewrite'
import { allCells } from '@/sheets/core/cells'
import type { SheetDocument } from './sheetDocument'

/** What a document leads to. */
export interface Linked {
  readonly id: Id
  /** It may have been made for a step of the document: such a part goes public unasked. */
  readonly isInStep?: boolean
}

async function lookAt({ id, isInStep }: Linked) {
  const answer = await readRecord(id)
  const info = isOk(answer) ? answer.data.info : undefined
  const isPart = !!isInStep && (!info || info.descript === marks.part)
  return { id, info, isPart, isHidden: !!info?.isDraft && !isInBin(info) }
}

/** Opens what a document leads to with it, if its author likes; gives how many were refused. */
export async function publishLinked(
  host: Pick<Article, 'id' | 'organizeId' | 'organizeEditable'>,
  linked: readonly Linked[],
): Promise<number> {
  const { id: publishedWith, organizeId, organizeEditable } = host
  const all = await Promise.all(linked.map(lookAt))
  const hidden = all.filter(({ isPart, isHidden }) => !isPart && isHidden)
  const content = `这里还关联了${hidden.length}份别的文档，也一起公开吗？`
  const isWhole = hidden.length > 0 && (await confirmed({ content, cancelText: '不公开' }))
  let refused = 0
  for (const { id, info, isPart, isHidden } of all) {
    if (!isPart && !(isWhole && isHidden)) continue
    // What was only linked stays in its own organisation. Friends write in a part as they do in the whole.
    const change = { isDraft: false, ...(isPart && { organizeId, organizeEditable }) }
    // Parts that a friend made are open already, and nobody else changes that.
    const isDone =
      info && Object.entries(change).every(([name, value]) => info[name as 'id'] === value)
    if (!isDone && !isOk(await rewrite(id, { ...change, publishedWith }))) refused++
  }
  return refused
}

/** The document that an address opens. Talks with the AI are their author's alone, and plays are published as such. */
export function documentAt(address: string): string | undefined {
  const { path, query } = parseAddress(address)
  return path.startsWith('pages/think/') ? plainId(query.id ?? '') : undefined
}

/** The same for a document of sheets, whose cells lead to others. */
export function publishCellLinks({ opened, cells }: Pick<SheetDocument, 'opened' | 'cells'>) {
  const { article } = opened.value!
  const links = cells.groups.value.flat().flatMap(allCells)
  const ids = new Set(links.map(({ link }) => documentAt(link)))
  ids.delete(String(article.id))
  return publishLinked(
    article,
    [...ids].flatMap((id) => (id ? { id } : [])),
  )
}

/** Says who reads a document from now on, after `publish` has opened what goes public with it. */
export async function tellAccess(isOpen: boolean, publish?: () => Promise<number>) {
  const refused = isOpen ? await publish?.() : 0
  const text = isOpen ? '表格已设为公开' : '表格已设为私密'
  toast(refused ? `${text}，其中${refused}份文档没有公开` : text)
}
