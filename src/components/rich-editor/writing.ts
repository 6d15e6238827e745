// An editor for longer texts with headings, pictures and lists. Its formats are its own, so that the
// cells of sheets keep to theirs.
import Quill, { Parchment } from 'quill/core.js'
import { BlockEmbed } from 'quill/blots/block.js'
import { AlignStyle } from 'quill/formats/align.js'
import Bold from 'quill/formats/bold.js'
import { ColorStyle } from 'quill/formats/color.js'
import Header from 'quill/formats/header.js'
import Image from 'quill/formats/image.js'
import Italic from 'quill/formats/italic.js'
import Link from 'quill/formats/link.js'
import List, { ListContainer } from 'quill/formats/list.js'
import Underline from 'quill/formats/underline.js'
import { fileDrops } from '@/sheets/ui/fileDrops'
import { isBlankHtml } from '@/text/html'
import { cleanHtml } from '@/ui/cleanHtml'

const { Registry, Scope, StyleAttributor } = Parchment

/**
 * The blot name stands for it in the editor's contents, and the tag lets an HR in loaded HTML
 * become one.
 */
class Divider extends BlockEmbed {
  static override blotName = 'divider'
  static override tagName = 'HR'
}

/**
 * The editor gets this registry instead of Quill's global one, so a format that isn't registered
 * here is unknown to it.
 */
const registry = new Registry()
const basics = 'block break cursor inline scroll text'.split(' ')
for (const name of basics) {
  registry.register(Quill.import(`blots/${name}`) as Parchment.RegistryDefinition)
}
// Indent and size are kept as inline styles: indent on the whole block, size on the marked text
// alone.
registry.register(
  AlignStyle,
  Bold,
  ColorStyle,
  Divider,
  Header,
  Image,
  Italic,
  Link,
  List,
  ListContainer,
  Underline,
  new StyleAttributor('indent', 'margin-left', { scope: Scope.BLOCK }),
  new StyleAttributor('size', 'font-size', { scope: Scope.INLINE }),
)

export const makeWriting = (
  element: HTMLElement,
  placeholder: string,
  files: (files: File[]) => void,
) =>
  new Quill(element, {
    placeholder,
    registry,
    modules: {
      history: { userOnly: true },
      uploader: fileDrops(files),
    },
  })

/**
 * A silent change reaches no listener, the history included. Its old steps would still belong to
 * the text before, so they are cleared afterwards, and undo can't go back past the loaded text.
 */
export function showWriting(editor: Quill, html: string) {
  editor.setContents(editor.clipboard.convert({ html: cleanHtml(html), text: '' }), 'silent')
  editor.history.clear()
}

/** The text as HTML; "" when nothing is written. */
export function readWriting(editor: Quill): string {
  const html = editor.getSemanticHTML().replaceAll('&nbsp;', ' ')
  // A picture or a divider counts as something written, even without a word beside it.
  return isBlankHtml(html) && !/<(img|hr)/.test(html) ? '' : html
}

export type Writing = Quill
