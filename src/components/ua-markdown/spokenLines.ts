import { cleanHtmlToText } from '@/text/html'
import { MarkdownBlocks } from './markdownBlocks'
import { splitThink } from './splitThink'

/** A Markdown text as it is read aloud: without its thinking, code, marks and addresses. */
export const spokenLines = (source: string): string[] =>
  new MarkdownBlocks()
    .read(splitThink(source).mainContent)
    .flatMap((html) =>
      html
        .replace(/<pre[^]*?<\/pre>/g, '')
        .replace(/<\/t[dh]>\s*(?=<t[dh])/g, '，')
        .split(/<br>|<\/(?:p|li|tr|h\d)>/),
    )
    .map(cleanHtmlToText)
    .filter((line) => /[\p{L}\p{N}]/u.test(line))
