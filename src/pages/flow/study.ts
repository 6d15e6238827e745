import { randomReading } from '@/documents/reading'
import { http } from '@/platform/http'
import { RULER_BASE_URL } from '@/settings/settings'
import { getYao } from '@/sheets/fill/readyColumns'
import { extractTextFromHTML, linesOf } from '@/text/html'

const strong = (html: string) => `**${extractTextFromHTML(html)}**`
const paragraphs = (html: string) => linesOf(html).replace(/\n+/g, '\n\n')

async function readRuler(): Promise<string[]> {
  const { status, data } = await http(`${RULER_BASE_URL}/wenda/api/getRandBiaochi`)
  const { name = '', content = '' } = (status === 200 ? data : {}) as Partial<
    Record<string, string>
  >
  return [name && strong(name), content && paragraphs(content)].filter(Boolean)
}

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
  阅读标尺: readRuler,
  素养库: readArticle,
}

/** Texts to study as Markdown, drawn by chance; none when they can't be read. */
export const readStudy = (kind = ''): Promise<string[]> =>
  Object.hasOwn(sources, kind) ? sources[kind]!().catch(() => []) : Promise.resolve([])
