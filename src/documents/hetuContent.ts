import type { Article } from '@/backend/operations'
import { parseStored } from '@/text/storedText'

/** A word, which somebody typed or which chance has put there until somebody does. */
export interface DiagramSlot {
  text: string
  /** An empty word or a solid one. */
  type: 'xu' | 'shi'
  isUserInput: boolean
}

export type DiagramType = 'jinzita' | 'sixiang' | 'hetu' | 'beidou' | 'ziwei'

export interface DiagramShape {
  type: DiagramType
  data: readonly DiagramSlot[]
  /** Tells it from the others while two phones add and delete some. */
  k: string
}

/** A document that a place of this one leads to; id 0 before it is made. */
export interface SubDocument {
  id: number | string
  title?: string
  subMain?: string
  modeId?: number
  cateId?: number
  type?: string
}

export type HetuKind = 'hetu' | 'guorizi' | 'energy'

export interface HetuContent {
  title: string
  shape: readonly DiagramShape[]
  sparks: readonly string[]
  /** Nine free texts, row by row. */
  imagine: readonly string[]
  keywords: string
  /** The same as `keywords`: the field that people see. */
  Keywords?: string
  luoxuan?: readonly SubDocument[]
  liushui?: SubDocument
  picture?: readonly { url: string }[]
}

/** The spaces of the grid, row by row: 1 is in the middle, the others go round it. */
export const spaces = [3, 4, 5, 2, 1, 6, 9, 8, 7]
export const emptyGrid = () => spaces.map((space) => `${space}.`)
const LEVELS = 15
const defaultPictures = () =>
  Array.from({ length: LEVELS }, (_, at) => ({ url: `/static/energy/${at}.svg` }))

export function newHetu(kind: HetuKind, picture: readonly { url: string }[] = []): HetuContent {
  const empty = { title: '', shape: [], keywords: '' }
  if (kind === 'energy') {
    const pictures = picture.length ? picture : defaultPictures()
    return { ...empty, sparks: [], imagine: [], luoxuan: [], picture: pictures }
  }
  return {
    ...empty,
    sparks: [''],
    imagine: emptyGrid(),
    ...(kind === 'guorizi' && { luoxuan: spaces.map(() => ({ id: 0 })) }),
  }
}

function storedHetu(text: string): Partial<HetuContent> | undefined {
  const stored = parseStored<Partial<HetuContent>>(text)
  const isOne = !!stored && typeof stored === 'object' && ('imagine' in stored || 'shape' in stored)
  return isOne ? stored : undefined
}
export const isHetu = (text: string) => !!storedHetu(text)

/** However short its text is, a record that was stored is no new document. */
export function readHetu(text: string, begin: () => HetuContent): HetuContent {
  const stored = storedHetu(text)
  if (!stored) return begin()
  const content = { ...newHetu('hetu'), ...stored }
  // Diagrams of old have no name: it comes from their place, the same on every phone.
  const named = (shape: Partial<DiagramShape>, at: number) => ({ k: String(at), ...shape })
  return { ...content, shape: content.shape.map(named) as DiagramShape[] }
}

const LONGEST = 199

const typedSlots = ({ shape }: HetuContent) =>
  shape.flatMap(({ data }) => data).filter(({ isUserInput }) => isUserInput)
const typedWords = (content: HetuContent, kind: 'shi' | 'xu') =>
  typedSlots(content)
    .filter(({ type }) => type === kind)
    .map(({ text }) => text)
    .join('|')
    .slice(0, LONGEST)

/**
 * Fields of the article that follow from the words that somebody typed. Tags that weren't made of the
 * stored words are a label, which the person gave it in a list: it stays.
 */
export function hetuFields(
  content: HetuContent,
  { tags, content: text = '' }: Pick<Article, 'tags' | 'content'>,
) {
  const before = readHetu(text, () => newHetu('hetu'))
  const isLabelled = tags && tags !== typedWords(before, 'shi')
  return {
    tags: isLabelled ? tags : typedWords(content, 'shi'),
    video: typedWords(content, 'xu'),
    status2: typedSlots(content).length ? 1 : 0,
  }
}

/** What its places lead to, as far as that is made. */
export const documentsOf = ({ luoxuan = [], liushui }: HetuContent): SubDocument[] =>
  [...luoxuan, ...(liushui ? [liushui] : [])].filter(({ id }) => Number(id))

/** The document with each of its texts changed. */
export const withTexts = (content: HetuContent, change: (text: string) => string): HetuContent => ({
  ...content,
  title: change(content.title),
  shape: content.shape.map((shape) => ({
    ...shape,
    data: shape.data.map((slot) => ({ ...slot, text: change(slot.text) })),
  })),
  sparks: content.sparks.map(change),
  imagine: content.imagine.map(change),
  keywords: change(content.keywords),
  ...(content.Keywords !== undefined && { Keywords: change(content.Keywords) }),
})
