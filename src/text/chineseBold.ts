import type MarkdownIt from 'markdown-it'

/** Chinese letters and full-width marks. */
const chinese = /[\p{Script=Han}\u2018-\u201d\u2026\u2014\u3000-\u303f\uff00-\uffef]/u

/**
 * Lets bold text end after a mark: in Chinese no blank stands between "。" and the next word, and Markdown
 * itself takes the asterisks there for the beginning of something.
 */
export function closeBold(markdown: InstanceType<typeof MarkdownIt>) {
  markdown.inline.State = class extends markdown.inline.State {
    override scanDelims(start: number, canSplitWord: boolean) {
      const found = super.scanDelims(start, canSplitWord)
      const before = this.src.charAt(start - 1)
      const after = this.src.charAt(start + found.length)
      if (this.src[start] !== '*' || !chinese.test(before + after)) return found
      return { ...found, can_open: /\S/.test(after), can_close: /\S/.test(before) }
    }
  }
  return markdown
}
