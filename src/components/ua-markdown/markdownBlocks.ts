import MarkdownIt from 'markdown-it'
import { globalData } from '@/settings/globalData'
import { closeBold } from '@/text/chineseBold'
import { linkTarget } from './linkTarget'

type Token = ReturnType<InstanceType<typeof MarkdownIt>['parse']>[number]

function reader(html: boolean) {
  const markdown = closeBold(new MarkdownIt({ breaks: true, linkify: true, html }))
  // Only whole addresses become links by themselves, not every "a.b" of a text.
  markdown.linkify.set({ fuzzyLink: false, fuzzyEmail: false, fuzzyIP: false })
  markdown.normalizeLink = (
    (normalize) => (address: string) =>
      normalize(linkTarget(address, globalData.h5Domain))
  )(markdown.normalizeLink)
  return markdown
}
const plain = reader(false)
const withTags = reader(true)

/** A piece of the text that stands by itself: a paragraph, a table, or one item of a list. */
interface Unit {
  line: number
  tokens: Token[]
}

function itemsOf(list: Token[]): Unit[] {
  const [open] = list
  const close = list.at(-1)!
  const items: Unit[] = []
  for (const token of list.slice(1, -1)) {
    if (token.type === 'list_item_open' && token.level === open!.level + 1) {
      const head = Object.assign(Object.create(open!) as Token, { attrs: open!.attrs })
      if (open!.type === 'ordered_list_open') head.attrs = [['start', token.info || '1']]
      items.push({ line: token.map![0], tokens: [head] })
    }
    // Whether an item's text is a paragraph would depend on blank lines anywhere in the list.
    if (token.type.startsWith('paragraph')) token.hidden = false
    items.at(-1)!.tokens.push(token)
  }
  for (const { tokens } of items) tokens.push(close)
  return items
}

function unitsOf(tokens: Token[]): Unit[] {
  const units: Unit[] = []
  let start = 0
  let depth = 0
  tokens.forEach((token, index) => {
    depth += token.nesting
    if (depth) return
    const block = tokens.slice(start, index + 1)
    const isList = /^(ordered|bullet)_list_open$/.test(block[0]!.type)
    if (isList) units.push(...itemsOf(block))
    else units.push({ line: block[0]!.map![0], tokens: block })
    start = index + 1
  })
  return units
}

function offsetOfLine(text: string, line: number): number {
  let offset = 0
  for (let count = 0; count < line; count += 1) offset = text.indexOf('\n', offset) + 1
  return offset
}

/** So much of the next block must be there before the one above it counts as finished. */
const SURE = 8

/**
 * Renders a Markdown text that grows, as blocks of HTML. Finished blocks are kept; only the last one is
 * read again, so that a long answer costs as much as its length.
 */
export class MarkdownBlocks {
  #source = ''
  #done = 0
  #blocks: string[] = []
  #env = {}
  readonly #markdown

  /** `hasHtml`: its tags count, too; whoever shows the blocks cleans them. */
  constructor(hasHtml = false) {
    this.#markdown = hasHtml ? withTags : plain
  }

  read(source: string): string[] {
    if (!source.startsWith(this.#source)) {
      this.#done = 0
      this.#blocks = []
      this.#env = {}
    }
    this.#source = source
    const markdown = this.#markdown
    const tail = source.slice(this.#done)
    const units = unitsOf(markdown.parse(tail, this.#env))
    const blocks = units.map(({ tokens }) =>
      markdown.renderer.render(tokens, markdown.options, this.#env),
    )
    const shown = [...this.#blocks, ...blocks]
    const last = units.at(-1)
    const start = last ? offsetOfLine(tail, last.line) : 0
    if (units.length > 1 && tail.length - start >= SURE) {
      this.#blocks.push(...blocks.slice(0, -1))
      this.#done += start
    }
    return shown
  }
}

/** A whole Markdown text as HTML: sheets and other programs paste that without the marks. */
export const markdownHtml = (source: string) => new MarkdownBlocks().read(source).join('')
