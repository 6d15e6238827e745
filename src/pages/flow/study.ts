import { randomReading } from '@/documents/reading'
import { getYao } from '@/sheets/fill/readyColumns'
import { extractTextFromHTML, linesOf } from '@/text/html'

const strong = (html: string) => `**${extractTextFromHTML(html)}**`
const paragraphs = (html: string) => linesOf(html).replace(/\n+/g, '\n\n')

async function readArticle(): Promise<string[]> {
  const reading = await randomReading()
  return reading ? [`${strong(reading.title)}\n\n${paragraphs(reading.content)}`] : []
}

/** What can be studied in a step, by the name that the step gives it. */
const sources: Record<string, () => Promise<string[]>> = {
  /** The text of a hexagram, and one of its lines. */
  async 易经() {
    const columns = await getYao()
    const ends = [columns[0], columns.at(-1)].filter((column) => !!column)
    return ends.map(({ head, flow }) => `${strong(head)}\n\n${paragraphs(flow)}`)
  },
  阅读标尺: readArticle,
  素养库: readArticle,
}

/** Texts to study as Markdown, drawn by chance; none when they can't be read. */
export const readStudy = (kind = ''): Promise<string[]> =>
  Object.hasOwn(sources, kind) ? sources[kind]!().catch(() => []) : Promise.resolve([])
