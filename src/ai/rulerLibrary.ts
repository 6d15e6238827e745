// Learning material for prompts: articles of the ruler library whose tag fits a text.
import { unusable } from '@/backend/answers'
import { draw } from '@/text/draw'
import { withoutTags } from './prompts/page'

const topicTags =
  '情绪管理、个人成长、时代、人际关系、生活琐事、时间管理、财务管理、职业规划、社会观察、经济压力、创新文化、孩子教育、健康、心理、修行、家庭、创业、创新、卓越、沟通、企业管理、兴趣、青春期'.split(
    '、',
  )
const fallbackTag = '个人成长'

type Id = number | string

export interface RulerSources {
  /** Where the library lies. */
  tenant: string
  categoryId: Id
  /** Asks the utility server one question; the answer is the JSON text of a chat completion. */
  ask: (txt: string) => Promise<string>
  getKaiweiList: (
    query: { categoryId: Id; page: number; pageSize: number; tagsLike: string },
    tenant: string,
  ) => Promise<{ id: Id }[]>
  /** An article's HTML. */
  getKaiweiDetail: (id: Id, tenant: string) => Promise<string>
  random: () => number
}

const tagQuestion = (topic: string) =>
  `用户写的主题是'${withoutTags(topic)}'，你从以下几个标签中选择一个符合这个主题的标签(注意：只选择最匹配的一个，不要选择多个)。${topicTags.join('、')}。你只返回所选标签的名字就可以了，绝对不要写其他内容。如果没有适合的，就回复${fallbackTag}`

/** The tag in the answer to a tag question; models sometimes write more than the tag. */
export function readTag(result: string): string {
  const answer = JSON.parse(result) as { choices?: { message?: { content?: string } }[] }
  const content = answer.choices?.[0]?.message?.content
  if (content === undefined) throw unusable('出错了，请重试')
  if (topicTags.includes(content)) return content
  const named = topicTags.filter((tag) => content.includes(tag))
  return named.sort((a, b) => content.indexOf(a) - content.indexOf(b))[0] ?? fallbackTag
}

export function rulerLibrary(sources: RulerSources) {
  const { tenant, categoryId, random } = sources

  /** The raw answer to the question which tag fits a text; `readTag` reads it. */
  const checkTxt = (topic: string) => sources.ask(tagQuestion(topic))

  /** Articles with a tag, drawn at random; fewer than asked for when the library has no more. */
  async function getCreateList2(tag: string, count: number): Promise<string> {
    const query = { categoryId, page: 1, pageSize: 1000, tagsLike: tag }
    const articles = await sources.getKaiweiList(query, tenant)
    let text = ''
    for (const { id } of draw(articles, count, random)) {
      text += `[${await sources.getKaiweiDetail(id, tenant)}] `
    }
    return text
  }

  /** Learning text for a topic. */
  const chouBiaoChi = async (topic: string, count: number): Promise<string> =>
    withoutTags(await getCreateList2(readTag(await checkTxt(topic)), count))

  return { checkTxt, getCreateList2, chouBiaoChi }
}
