import type { Id } from '@/backend/operations'
import type { AnswerService } from '@/ai/answerServices'
import { entriesOf } from '@/documents/projectTemplate'
import { getModeInfo } from '@/records/modes'
import {
  parseTemplate,
  type ModeTemplate,
  type SheetDefinition,
  type SheetGroup,
} from '@/records/modeTemplate'
import { agentTenant, modeTenant } from '@/settings/settings'

/** What becomes of the words that somebody says in a mode. */
export type WorkType = 'ailiushui' | 'aiAdaptChat' | 'aiChatFlow' | 'aiStepTasks' | 'aithinkmode'

/** Who answers, and what a conversation begins with. */
export interface AiConfig {
  type?: AnswerService
  key?: string
  /** Of the assistant behind the moves that the mode offers. */
  guidekey?: string
  /** Moves offered after each turn, by their texts. */
  guide?: string[]
  answer?: string
  answerpic?: string
  worktype?: WorkType
  thinkmode?: 'liushui' | 'answer'
  inputMode?: 'audio' | 'text'
  /** Some steps begin a conversation of their own. */
  newConversation?: boolean
  uploadFile?: string
}

/** A step as the template of a mode writes it. */
export interface RawStep {
  type: string
  title: string
  cateId?: Id
  subDomain?: string
  id?: string
  children?: RawStep[]
  /** "user": shows its opening and waits. */
  trigger?: string
  newConversation?: boolean
  inputTemplate?: string
  answer?: string
  answerpic?: string
  gameName?: string
  url?: string
  uploadFile?: string
  /** "text": its answers aren't laid into a table. */
  render?: string
  textToLiushui?: boolean
  aiConclusions_key?: string
  matchText?: string
  healthName?: string
  cardCategory?: Id
  studyType?: string
  hideStudyContent?: boolean
}

export interface FlowMode {
  id: Id
  name: string
  /** By these its conversations are found. */
  keywords: string
  helpId: string
  tenant: string
  config: AiConfig
  /** What its tables look like. */
  tables: SheetDefinition[]
  switch: SheetGroup[]
  steps: RawStep[]
}

export async function readMode(modeId: Id, tenant: string): Promise<FlowMode | undefined> {
  const found = await getModeInfo({ modeId, subMain: tenant })
  if (!found) return undefined
  const { modeInfo, modeData, modeKeywords, modeHelpId } = found
  const template: ModeTemplate = parseTemplate(modeData.extJson?.data) ?? {}
  return {
    id: modeInfo.id,
    name: modeInfo.name,
    keywords: modeKeywords || 'AI对话记录',
    helpId: modeHelpId,
    tenant,
    config: template.aiconfig ?? {},
    tables: entriesOf(template.switch?.[0]),
    switch: template.switch ?? [],
    steps: template.steps ?? [],
  }
}

/** The mode of a conversation: the agents' tenant goes before the one of all ways of thinking. */
export const findMode = async (modeId: Id) =>
  (await readMode(modeId, agentTenant)) ?? (await readMode(modeId, modeTenant))
