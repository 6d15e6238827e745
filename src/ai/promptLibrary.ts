// The prompt library on the app's own back end: what needs learning material or stored texts.
import { isOk } from '@/backend/answers'
import { tenantArticle, tenantArticles } from '@/backend/tenants'
import { askOnce } from '@/backend/utility'
import { getStorage } from '@/platform/storage'
import { globalData } from '@/settings/globalData'
import { libraryTenant } from '@/settings/settings'
import { flowIdea, type FlowThought } from './prompts/flowIdea'
import { promptRouter } from './prompts/generatePrompt'
import { rulerLibrary, type RulerSources } from './rulerLibrary'

export const getKaiweiList: RulerSources['getKaiweiList'] = async (query, tenant) => {
  const answer = await tenantArticles(tenant, query)
  return isOk(answer) ? answer.data.result : []
}

export const getKaiweiDetail: RulerSources['getKaiweiDetail'] = async (id, tenant) => {
  const answer = await tenantArticle(tenant, id)
  return (isOk(answer) && answer.data.info.content) || ''
}

export const { checkTxt, getCreateList2, chouBiaoChi } = rulerLibrary({
  tenant: libraryTenant,
  categoryId: globalData.kaiweiCate,
  ask: askOnce,
  getKaiweiList,
  getKaiweiDetail,
  random: Math.random,
})

export const { generatePrompt } = promptRouter({
  chouBiaoChi,
  random: Math.random,
  stored: (key) => String(getStorage(key)),
})

/** The prompt for an idea that goes on from a flow sheet's columns; rejects when no topic was found. */
export const getPrevContentThinkPromptLS = async (topic: string, thoughts: FlowThought[]) =>
  flowIdea(topic, thoughts, await chouBiaoChi(topic, 6))
