import { cleanArticle } from '@/text/articleHtml'

/** Chapters keep their words; sizes, line heights and fonts are the reader's own. */
export const chapterHtml = (html: string) =>
  html.replace(/font-size|line-height|font-family/g, '').replace(/(<\/?)h2\b/g, '$1h3')

/** Lessons were typed in an old editor, with line breaks and videos as plain marks. */
export const lessonHtml = (html: string) =>
  cleanArticle(html)
    .replaceAll('&lrm;', '')
    .replaceAll('&#39;', "'")
    .replaceAll('\\n', '<br />')
    .replace(
      /video ?=\s*["']?([^\s<>"']+)["']?/g,
      '<video controls width="90%" height="300" src="$1"></video>',
    )

/** Texts that were typed as lines get paragraphs: by them a reader's place is known. */
export const withParagraphs = (html: string) =>
  /<(p|li)\b/i.test(html) ? html : `<p>${html.split(/(?:<br ?\/?>\s*)+/i).join('</p><p>')}</p>`
