// What the editor of cells knows: a few formats, each stored as plain HTML that any reader shows.
import Quill, { Delta, type Range } from 'quill/core.js'
import { AlignStyle } from 'quill/formats/align.js'
import { BackgroundStyle } from 'quill/formats/background.js'
import Bold from 'quill/formats/bold.js'
import { ColorStyle } from 'quill/formats/color.js'
import Image from 'quill/formats/image.js'
import Italic from 'quill/formats/italic.js'
import Link from 'quill/formats/link.js'
import List from 'quill/formats/list.js'
import Strike from 'quill/formats/strike.js'
import Underline from 'quill/formats/underline.js'
import Clipboard from 'quill/modules/clipboard.js'
import { isElsewhere, origin, pathHere } from '@/settings/settings'
import { cleanHtml } from '@/ui/cleanHtml'
import { isBlankHtml, isEditedHtml } from '@/text/html'
import { cleanEditorHtml, keepBlanks } from '../core/cellHtml'
import { clipHtml } from '../core/clipText'
import { AMBER, RED } from './cellLook'
import { fileDrops } from './fileDrops'

/** Struck-through text is private; the run keeps the name of who wrote it. */
class PrivateText extends Strike {
  static override create(author?: unknown) {
    const node = super.create() as HTMLElement
    if (typeof author === 'string') node.dataset.author = author
    return node
  }

  // The library's types know only formats that are on or off.
  static override formats(node?: HTMLElement) {
    return (node?.dataset.author ?? true) as boolean
  }
}

/** Without it a video would leave its cell with the next letter typed there. */
class Video extends Image {
  static override blotName = 'video'
  static override tagName = 'VIDEO'
  static override create(address: string) {
    const node = super.create(address) as HTMLVideoElement
    node.controls = true
    node.style.cssText = 'width: 180px; height: auto; max-width: 100%;'
    node.contentEditable = 'false' // else no letter can be typed beside it
    return node
  }
  html() {
    return this.domNode.outerHTML.replace(' contenteditable="false"', '')
  }
}

class OwnLink extends Link {
  // Paths of the app are links too.
  static override sanitize(address: string) {
    return address.startsWith('/') ? address : super.sanitize(address)
  }
}

Quill.register(
  {
    'formats/align': AlignStyle,
    'formats/background': BackgroundStyle,
    'formats/bold': Bold,
    'formats/color': ColorStyle,
    'formats/image': Image,
    'formats/italic': Italic,
    'formats/link': OwnLink,
    'formats/list': List,
    'formats/strike': PrivateText,
    'formats/underline': Underline,
    'formats/video': Video,
  },
  true,
)

interface Pasting {
  /** Says whether a picture that lies at this address may stand in the text. */
  takesPicture?: (address: string) => boolean
}

// Foreign pages bring greys and whites along that are unreadable on a coloured cell, and whole
// pictures inside the text.
const withoutForeignLook = (content: Delta, { takesPicture = () => true }: Pasting) =>
  content.reduce((kept, { insert, attributes }) => {
    const { image, video = image } = insert as { image?: string; video?: string }
    if (!insert || video === '' || video?.startsWith('data:')) return kept
    if (video && !takesPicture(video)) return kept
    const look = { ...attributes }
    if (look.color !== RED) delete look.color
    if (look.background !== AMBER) delete look.background
    delete look.align
    const media = video && { [image ? 'image' : 'video']: pathHere(video) }
    return kept.insert(media || insert, look)
  }, new Delta())

/** There is one size of text: what was a heading stands out by its weight. */
const withBoldHeadings = (html: string) =>
  html.replace(/<h([1-6])\b[^>]*>(.*?)<\/h\1>/gis, '<p><strong>$2</strong></p>')

/**
 * The rows of tables as lines: here nobody would see their cells. Undefined where cells hold whole
 * paragraphs.
 */
function withRowsAsLines(html: string): string | undefined {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  if (body.querySelector('td :is(p, div, li, table)')) return undefined
  for (const table of body.querySelectorAll('table')) {
    const lines = Array.from(table.rows, ({ cells }) => {
      const line = body.ownerDocument.createElement('p')
      for (const { childNodes } of cells) line.append(...childNodes, ' ')
      return line
    })
    table.replaceWith(...lines)
  }
  return body.innerHTML
}

class CleanClipboard extends Clipboard {
  private isPasting = false

  /** Browsers that hand a copy to a menu forget addresses without a server. */
  override onCopy(range: Range, isCut: boolean) {
    const { html, text } = super.onCopy(range, isCut)
    return { html: html.replace(/ src="\/(?!\/)/g, ` src="${origin}/`), text }
  }

  override onPaste(range: Range, { text = '', html }: { text?: string; html?: string }) {
    const own = clipHtml(text)
    const hasTable = own === undefined && !!text && !!html && /<tr\b/i.test(html)
    const given = hasTable ? withRowsAsLines(html) : (own ?? html)
    // The plain text of an article has an empty line behind each paragraph.
    const plain = hasTable
      ? text
          .trimEnd()
          .replaceAll('\t', ' ')
          .replace(/(\r?\n){2,}/g, '\n')
      : text
    const { quill } = this
    const rest = quill.getLength() - range.index - range.length
    const isEmptyLine = quill.getLine(range.index)[0]?.length() === 1
    this.isPasting = true
    super.onPaste(range, {
      text: own === undefined ? plain : '',
      html: given && withBoldHeadings(cleanHtml(given)),
    })
    this.isPasting = false
    const end = quill.getLength() - rest
    if (!given || !quill.getText(range.index, end - range.index).includes('\n')) return
    if (quill.getLine(end)[0]!.length() === 1) {
      // A list brings the end of its last line along: the line that was there would stay behind it, with a number.
      const { list = false } = quill.getFormat(end - 1)
      quill.deleteText(end - 1, 1, 'user')
      quill.formatLine(end - 1, 1, 'list', list, 'user')
    } else if (isEmptyLine) {
      // The last of several paragraphs would take the number of the line that waited for them.
      quill.formatLine(end, 1, 'list', false, 'user')
    }
  }

  /** Here, so that a paragraph that lost its foreign look also loses the line after it, as plain ones do. */
  protected override convertHTML(html: string) {
    const content = super.convertHTML(html)
    return this.isPasting ? withoutForeignLook(content, this.options as Pasting) : content
  }
}
Quill.register('modules/clipboard', CleanClipboard, true)

function redo(this: { quill: Quill }) {
  this.quill.history.redo()
}

export function makeEditor(
  element: HTMLElement,
  placeholder: string,
  files: (files: File[]) => void,
  pasting: Pasting = {},
) {
  return new Quill(element, {
    placeholder,
    modules: {
      clipboard: pasting,
      history: { userOnly: true },
      // The library knows it on Windows only.
      keyboard: { bindings: { redo: { key: 'y', ctrlKey: true, handler: redo } } },
      uploader: fileDrops(files),
    },
  })
}

/** What a paste leaves in an empty text, without pictures from elsewhere, for cells that nobody has opened. */
export function pastedHtml(content: { text: string; html: string }): string {
  const editor = makeEditor(document.createElement('div'), '', () => {}, {
    takesPicture: (address) => !isElsewhere(address),
  })
  editor.clipboard.onPaste({ index: 0, length: 0 }, content)
  return writeHtml(editor)
}

export const readHtml = (editor: Quill, html: string) =>
  editor.clipboard.convert({ html: cleanHtml(html), text: '' })

/** What an editor with this text holds: its last line has an end, too. */
export function linesOf(editor: Quill, html: string): Delta {
  const content = isEditedHtml(html) ? readHtml(editor, html) : new Delta()
  const { insert } = content.ops.at(-1) ?? {}
  return typeof insert === 'string' && insert.endsWith('\n') ? content : content.insert('\n')
}

/** Quill writes the items of lists without their alignment. */
function alignedHtml({ root }: Quill, html: string): string {
  if (!root.querySelector('li[style*=text-align]')) return html
  const items = Array.from(root.querySelectorAll('li'))
  // One that only holds an inner list is no line of its own.
  return html.replace(/<li(?!><[ou]l>)/g, (tag) => {
    const align = items.shift()?.style.textAlign
    return align ? `${tag} style="text-align: ${align};"` : tag
  })
}

/** The text as it is stored: nothing gets lost when it is read again, which happens while one types. */
export function writeHtml(editor: Quill): string {
  const html = keepBlanks(alignedHtml(editor, editor.getSemanticHTML())).replace(
    /(<(p|li)(?: [^>]*)?>)(?=<\/\2>)/g,
    '$1<br>',
  )
  return isBlankHtml(html) ? '<p></p>' : cleanEditorHtml(html)
}
