import { dataOf, isOk, Refusal, unusable } from '@/backend/answers'
import { cmsArticleDetail, type ArticleDetail, type CategoryDetail } from '@/backend/operations'
import { tenantCategory } from '@/backend/tenants'
import type { Query } from '@/platform/pages'
import { parseRemark, tenantOfModes } from './modes'
import { parseTemplate, storedMode, templateOf } from './modeTemplate'
import { parseStored } from '@/text/storedText'

/** What a new document is made of: a way of thinking, or the user's own line of several. */
export interface StartingPoint {
  /** "assembly" for a line. */
  formType: '' | 'assembly'
  title: string
  /** One line: what it is good for. */
  gist: string
  pic: string
  mode: CategoryDetail
  /** Of a line: the line itself, which its documents are listed under. */
  madeOf?: { id: number; name: string }
  cateId: string
  /** By these the new documents are found. */
  keywords: string
  helpid: string
  /** Category of a worked example; "" when there is none. */
  anliId: string
  issecret: boolean
  /** Colour and text of the button that makes a document, for lists of them. */
  colour: string
  button: string
}

const failed = '获取模式信息失败'

/** Throws what to tell the user. */
export async function readMode(modeId: string, cateId: string): Promise<StartingPoint> {
  const tenant = await tenantOfModes(cateId)
  const answer = await tenantCategory(tenant, modeId)
  if (!isOk(answer)) throw new Refusal({ ...answer, msg: failed })
  const mode = answer.data
  const { name, type, remark, pic = '', descript = '' } = mode.info
  const { keywords, helpId, caseId, colour, button } = parseRemark(remark)
  return {
    formType: '',
    title: name,
    gist: descript,
    pic,
    mode,
    cateId,
    keywords,
    helpid: helpId,
    anliId: Number(caseId) ? String(caseId) : '',
    issecret: templateOf(mode, type)?.issecret !== undefined,
    colour,
    button,
  }
}

/** A line of several ways of thinking; undefined when the article holds none. */
export function lineAsStart({ info, extJson }: ArticleDetail): StartingPoint | undefined {
  const steps = parseStored(extJson?.modeDataTuopu)
  const origin = storedMode(extJson)
  if (!steps || !origin) return undefined
  const template = { ...parseTemplate(origin.extJson?.data), switch: steps }
  const id = String(info.id)
  return {
    formType: 'assembly',
    title: info.title,
    gist: '',
    pic: '/static/tool/chain.svg',
    mode: {
      info: { ...origin.info, type: 'tuopu' },
      extJson: { data: JSON.stringify(template) },
    },
    madeOf: { id: info.id, name: info.title },
    cateId: '0',
    keywords: `AssemblyLine-${id}`,
    helpid: id,
    anliId: '',
    issecret: false,
    colour: '',
    button: '',
  }
}

export async function readStart(query: Query, token: string): Promise<StartingPoint> {
  const { modeId = '', cateId = '0', type } = query
  if (type !== 'assembly') return readMode(modeId, cateId)
  const start = lineAsStart(await dataOf(cmsArticleDetail(modeId, token)))
  if (!start) throw unusable('这条流水线还没有步骤')
  return start
}
