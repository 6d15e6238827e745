import { answered, isOk } from '@/backend/answers'
import { orderList, type Article } from '@/backend/operations'
import { libraryContent, tenantArticle, tenantArticles } from '@/backend/tenants'
import { createDocument, emptyAddress } from '@/records/createDocument'
import { kindOf } from '@/records/documentKinds'
import { fromNumbers } from '@/records/hexagrams'
import { launchTool } from '@/records/launchTool'
import { readMode, type StartingPoint } from '@/records/startingPoint'
import { readTools } from '@/records/toolCatalogue'
import { store } from '@/session/store'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { educationEdition, hexagramTenant, libraryTenant, ownTenant } from '@/settings/settings'
import { hexagramBook } from '@/settings/tools'
import { hexagramParts } from '@/sheets/fill/hexagram'
import { drawOne } from '@/text/draw'
import { escapeHtml } from '@/text/html'

// What can be drawn by chance. The pages are one page that reads this table.

export interface Drawn {
  title: string
  /** Foreign HTML, a tab for each when there are several. */
  parts: { name: string; html: string; more?: string }[]
  /** Begins to write about it; false when nothing was begun. */
  start: (question: string) => Promise<boolean>
}

export interface DrawKind {
  modeId: number
  /** In place of the name of the way of thinking. */
  barTitle?: string
  /** Three numbers of one's own can take the place of chance. */
  takesNumbers?: boolean
  /** Drawn without a ceremony: nothing covers the page meanwhile. */
  isQuick?: boolean
  draw: (mode: StartingPoint, lot: Lot) => Promise<Drawn>
}

/** What decides a draw: two chances from 0 to 1, or three numbers of one's own. The same lot draws the same. */
export type Lot = readonly number[]
export const byNumbers = (lot: Lot) => lot.length === 3

const parentId = categoryIds.agentTools
const oneOf = <T>(items: readonly T[], chance = 0): T => {
  const item = drawOne(items, () => chance)
  if (item === undefined) throw new Error('nothing to draw from')
  return item
}

/** The articles to draw from, asked for until they are there. */
function shelf(read: () => Promise<Article[]>) {
  let articles: Article[] = []
  return async () => {
    if (!articles.length) articles = await read()
    return articles
  }
}

async function readArticle(tenant: string, id: number) {
  const answer = await answered(tenantArticle(tenant, id))
  if (!isOk(answer)) throw new Error(answer.msg)
  return answer.data.info
}

/** Readings that the education edition draws from. */
const schoolReadings = new Set([96057, 99388, 115898])

function answerBook(): DrawKind {
  const readings = shelf(async () => {
    const answer = await answered(
      tenantArticles(libraryTenant, {
        categoryId: globalData.kaiweiCate,
        dateAddEnd: '2024-07-08',
        page: 1,
        pageSize: 10_000,
      }),
    )
    const all = isOk(answer) ? answer.data.result : []
    return ownTenant === educationEdition
      ? all.filter(({ categoryId }) => schoolReadings.has(categoryId))
      : all
  })
  return {
    modeId: modeIds.answerBook,
    async draw({ mode }, [chance]) {
      const { id, title } = oneOf(await readings(), chance)
      // Pictures only keep the words waiting.
      const text = libraryContent(await readArticle(libraryTenant, id)).replace(
        /<img\b[^>]*>/gi,
        '',
      )
      const [, ...empty] = JSON.parse(emptyAddress()) as [number, string][]
      const address = JSON.stringify([[id, title], ...empty])
      const html = `${escapeHtml(title)}<br><br>${text}`
      return {
        title: '看一看',
        parts: [{ name: '', html }],
        start: async (question) =>
          !!(await createDocument({
            mode,
            parentId,
            title: question,
            readers: 'author',
            address,
            // Nobody draws the same page twice: it stands above what is written about it.
            studyCon: html,
          })),
      }
    },
  }
}

const randomTool = (): DrawKind => ({
  modeId: modeIds.randomTool,
  barTitle: '推荐工具',
  isQuick: true,
  async draw(_, [chance]) {
    const others = (await readTools()).filter(({ modeId }) => Number(modeId) !== modeIds.randomTool)
    const tool = oneOf(others, chance)
    const { title, type, modeId, cateId } = tool
    const begins = kindOf(type)
    const isDocument = begins && !begins.start && type !== 'article'
    const start = isDocument && (await readMode(modeId, cateId))
    return {
      title: '推荐工具',
      parts: [{ name: '', html: `<p>${escapeHtml(title)}</p>` }],
      start: async (question) =>
        start
          ? !!(await createDocument({
              mode: start.mode,
              parentId: cateId,
              title: question,
              readers: 'author',
              keywords: `${start.keywords}思考社：工具答案书`,
            }))
          : launchTool(tool),
    }
  },
})

function hexagrams(): DrawKind {
  const all = shelf(async () => {
    const query = {
      categoryId: categoryIds.hexagrams,
      page: 1,
      orderBy: 'older',
      pageSize: 64,
    } as const
    const answer = await answered(tenantArticles(hexagramTenant, query))
    return isOk(answer) ? answer.data.result : []
  })
  // Asked once for each opened page.
  const bought = answered(
    orderList({ token: store.token, goodsId: hexagramBook, statusBatch: '1,2,3,4' }),
  ).then((answer) => isOk(answer))
  return {
    modeId: modeIds.hexagrams,
    takesNumbers: true,
    async draw({ mode }, lot) {
      const list = await all()
      const [first = 0, second = 0, third = 0] = lot
      const own = byNumbers(lot) && fromNumbers(first, second, third)
      const article = own ? list[own.number - 1] : oneOf(list, first)
      const at = own ? own.line - 1 : Math.floor(second * 6)
      if (!article) throw new Error('no such hexagram')
      const { content } = await readArticle(hexagramTenant, article.id)
      const { text, lines } = hexagramParts(content)
      const line = `<p><strong>【爻辞】</strong></p>${lines[at] ?? ''}`
      return {
        title: `${article.title}  第${at + 1}爻`,
        parts: [
          { name: '卦辞', html: text },
          { name: '爻辞', html: line, more: (await bought) ? lines.join('') : undefined },
        ],
        start: async (question) =>
          !!(await createDocument({
            mode,
            parentId,
            title: question,
            readers: 'author',
            studyCon: `${text}<br/>${line}`,
          })),
      }
    },
  }
}

/** By the path of the page. */
export const draws: Record<string, () => DrawKind> = {
  'pages/modeIndex/createAnswer': answerBook,
  'pages/modeIndex/randtool': randomTool,
  'pages/yijing/index': hexagrams,
}
