import { cleanArticle } from '@/text/articleHtml'
import { parseStored } from '@/text/storedText'

/** A volume or chapter of a book. Chapters have no children. */
export interface CatalogueNode {
  id: number
  name: string
  /** 0 at the top. */
  pid: number
  type?: string | number
  children: CatalogueNode[]
  isShow?: boolean
  /** Readable without buying. */
  isFree?: boolean
}

type Nodes = readonly CatalogueNode[]

/** Catalogues were typed as rich text in the shop's editor. */
const typedText = (html: string) =>
  cleanArticle(html)
    .replace(/<\/?p>|<br ?\/?>/gi, '')
    .replace(/\s+/g, ' ')
    .trim()

/** The tree in a book's goods; undefined when the text is no catalogue. */
export function readCatalogue(content: string): CatalogueNode[] | undefined {
  const text = typedText(content)
  if (text.length <= 5) return []
  const nodes = parseStored<CatalogueNode[]>(content) ?? parseStored<CatalogueNode[]>(text)
  return Array.isArray(nodes) ? nodes : undefined
}

/** The chapters in reading order: level by level. */
export function flattenTree(list: Nodes): CatalogueNode[] {
  const queue = [...list]
  for (let at = 0; at < queue.length; at += 1) queue.push(...(queue[at]!.children ?? []))
  return queue.filter(({ children }) => children?.length === 0)
}

interface NodeContext {
  node: CatalogueNode
  siblings: Nodes
  index: number
}

export function findNodeContext(list: Nodes, id: number | string): NodeContext | null {
  for (const [index, node] of list.entries()) {
    if (node.id === Number(id)) return { node, siblings: list, index }
    const found = findNodeContext(node.children ?? [], id)
    if (found) return found
  }
  return null
}

export const findNodeById = (list: Nodes, id: number | string) =>
  findNodeContext(list, id)?.node ?? null

export const findIndexById = (list: readonly { id: number }[], id: number) =>
  list.findIndex((one) => one.id === id)

/** Where reading begins: from the first node down, always the first child. */
export function findFirstChildWithoutChildren(list?: Nodes | null): CatalogueNode | null {
  let node = list?.[0]
  while (node?.children?.length) node = node.children[0]
  return node ?? null
}

/** Chapters in the order of an e-book's contents, each with the section that holds it. */
export interface Section {
  title: string
  child: { vid: number; name: string }[]
}

const isSections = (list: unknown[]): list is Section[] =>
  !!list.length && list.every((one) => Array.isArray((one as Partial<Section>).child))

/** Contents of one level are one section without a title. */
export function readContents(content: string): Section[] {
  const list =
    parseStored<unknown[]>(content) ??
    parseStored<unknown[]>(typedText(content).replaceAll('“', '"').replaceAll('”', '"'))
  if (!Array.isArray(list) || !list.length) return []
  return isSections(list) ? list : [{ title: '', child: list as Section['child'] }]
}

/** Sections whose title holds the word stay whole, others with the chapters that do. */
export function searchContents(sections: readonly Section[], word: string): Section[] {
  if (!word) return [...sections]
  return sections.flatMap((section) => {
    if (section.title.includes(word)) return [section]
    const child = section.child.filter(({ name }) => name.includes(word))
    return child.length ? [{ ...section, child }] : []
  })
}
