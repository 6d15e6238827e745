import { dataOf, isOk } from '@/backend/answers'
import {
  cmsCategoryDetail,
  type Category,
  type CategoryDetail,
  type Id,
} from '@/backend/operations'
import { tenantCategory } from '@/backend/tenants'
import { agentTenant, modeTenant, ownTenant } from '@/settings/settings'
import { kindOf } from './documentKinds'

/** A way of thinking, as its category describes it. */
export interface ModeInfo {
  modeInfo: Category
  modeData: CategoryDetail
  /** By these the mode's records are found. */
  modeKeywords: string
  modeHelpId: string
  modeCaseId: string | number
}

/** The fields of a mode's remark that the app uses; the others are of no use any more. */
export function parseRemark(remark: string | undefined) {
  const fields = (remark ?? '').split(',')
  const [, colour = ''] = /^#?([\da-f]{6})$/i.exec(fields[1] ?? '') ?? []
  return {
    colour: colour && `#${colour}`,
    keywords: fields[2] ?? '',
    // Remarks say 0 for nothing.
    button: fields[3] === '0' ? '' : (fields[3] ?? ''),
    helpId: fields[8] ?? '',
    caseId: fields.length > 9 ? fields[9]! : 0,
  }
}

const tenants = new Map<string, Promise<string>>()

/** The tenant that owns the modes below a parent category; modes without a parent are the app's own. */
export function tenantOfModes(parentId: Id | undefined): Promise<string> {
  const id = String(parentId ?? '')
  if (!(Number(id) > 1)) return Promise.resolve(ownTenant)
  let tenant = tenants.get(id)
  if (!tenant) {
    tenant = dataOf(cmsCategoryDetail(id)).then(({ info }) => info.type || ownTenant)
    tenants.set(id, tenant)
    tenant.catch(() => tenants.delete(id))
  }
  return tenant
}

/** Null when there is no such mode or nobody answered. */
export async function getModeInfo(mode: { modeId: Id; subMain: string }): Promise<ModeInfo | null> {
  const answer = await tenantCategory(mode.subMain, mode.modeId).catch(() => null)
  if (!isOk(answer)) return null
  const { info } = answer.data
  if (!info.remark) {
    console.warn('mode without a remark', info.id)
    return null
  }
  const { keywords, helpId, caseId } = parseRemark(info.remark)
  return {
    modeInfo: info,
    modeData: answer.data,
    modeKeywords: keywords,
    modeHelpId: helpId,
    modeCaseId: caseId,
  }
}

/** Modes of flows belong to one of two tenants. */
export const getFlowModekeywords = async (modeId: Id): Promise<string | null> =>
  (
    (await getModeInfo({ modeId, subMain: agentTenant })) ??
    (await getModeInfo({ modeId, subMain: modeTenant }))
  )?.modeKeywords ?? null

/**
 * The kind under which a document is filed: flows of an organisation are projects, private flows and
 * overall sheets are combinations.
 */
export function getMappingModeComponent(isPrivate: boolean | number, kind: string) {
  if (!kind) return undefined
  const filedAs = kindOf(kind)?.filedAs
  return (Number(isPrivate) === 1 ? filedAs?.own : filedAs?.shared) ?? kind
}
