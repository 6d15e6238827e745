import type { Id } from '@/backend/operations'
import { isElsewhere } from '@/settings/settings'

/** The kinds of coaches: the item where people apply, its name, and the letter their certificates begin with. */
export const coachKindTable = [
  { itemId: 1329, application: 'vuva申请', letter: 'A' },
  { itemId: 1330, application: '健步教练申请', letter: 'B' },
  { itemId: 1331, application: '学习教练申请', letter: 'C' },
  { itemId: 1332, application: '咨询教练申请', letter: 'D' },
  { itemId: 1333, application: '心理教练申请', letter: 'E' },
  { itemId: 1334, application: '创新教练申请', letter: 'F' },
]

/** Here applicants name the base where they studied instead of cases. */
export const STUDIED_AT_BASE = 1330

export const coachKind = (itemId: Id) =>
  coachKindTable.find((kind) => kind.itemId === Number(itemId))

/** The first four signs of an application's name tell the kind. */
export const kindName = (title: string) => title.slice(0, 4)

export interface CertificateKind {
  /** Its line on the page of kinds; certificates name it. */
  index: number
  name: string
  type: string
  background: string
  color: string
}

/** The page of kinds: a line each, with name, type, picture and colour. Blank lines count. */
export const parseKinds = (page: string): CertificateKind[] =>
  page.split('\n').flatMap((line, index) => {
    const [name = '', type = '', background = '', color = ''] = line.trim().split(/[,，]/)
    return name ? [{ index, name, type, background, color: color || '#1296db' }] : []
  })

export const splitList = (text = '') => text.split(/[,，]/).filter(Boolean)

/** The pictures that an applicant has uploaded: others could stop the phone of whoever looks at them. */
export const uploadedPictures = (text?: string) =>
  splitList(text).filter((address) => !isElsewhere(address))
