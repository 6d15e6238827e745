import { isOk } from '@/backend/answers'
import { cmsPage, type Article, type Id } from '@/backend/operations'
import { tenantArticles } from '@/backend/tenants'
import { toast } from '@/platform/dialogs'
import { categoryIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { cardTenant, customModelGroup } from '@/settings/settings'
import { escapeHtml } from '@/text/html'

/** A random card of the card library; its `pic` is the picture. */
export async function getRandomCardPic(
  categoryId: Id = categoryIds.inspirationCards,
  random = Math.random,
): Promise<Article> {
  const draw = async (page: number) => {
    const answer = await tenantArticles(cardTenant, { categoryId, page, pageSize: 1 })
    return isOk(answer) ? answer.data : undefined
  }
  const total = (await draw(1))?.totalPage ?? 0
  if (!(total > 0)) throw new Error('无法获取有效总页数')
  const card = (await draw(1 + Math.floor(random() * total)))?.result[0]
  if (!card) throw new Error('未获取到卡片数据')
  return card
}

/** The picture of a random card as a paragraph for a sheet of that width. */
export async function getRandomCard(sheetWidth = 500): Promise<string> {
  try {
    const { pic } = await getRandomCardPic()
    const width = sheetWidth < 500 ? '100%' : '500px'
    return `<p><img src="${escapeHtml(pic)}" style="width: ${width}; height: auto; display: block;"></p>`
  } catch (error) {
    console.warn('抽取卡片失败:', error)
    toast('抽取失败，请重试', { duration: 2000 })
    throw error
  }
}

/** Models that one organisation has added to the prompts; nothing for all others. */
export async function addCustomModel(): Promise<string | undefined> {
  if (!globalData.configData.isOrganization || globalData.homechat !== customModelGroup)
    return undefined
  const page = await cmsPage(121).catch(() => undefined)
  const models = isOk(page) ? page.data.info.content : ''
  return models.length > 10 ? models : undefined
}
