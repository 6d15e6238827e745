/*
 * Checks typeCatalogue on one small list of categories, changing the kind, the visitor and the
 * wanted extras. The kind's key picks the root in that list, and pid links build the groups below
 * it.
 */
import { expect, it } from 'vitest'
import type { Category } from '@/backend/operations'
import { typeCatalogue } from './typeCatalogue'

const category = (id: number, pid: number, name: string, more = {}): Category => ({
  id,
  pid,
  name,
  type: '',
  ...more,
})
/**
 * Key '1' leads to the root, whose groups are 2 and 3; the colour is what follows the comma in its
 * link.
 */
const list = [
  category(1, 0, '根', { link: ',a0b1c2', key: '77' }),
  category(2, 1, '了解'),
  category(3, 1, '认证'),
  category(21, 2, '教练做什么'),
  category(31, 3, '教练交流'),
  category(32, 3, '我的认证'),
  category(9, 163755, '走读'),
]

// Groups are parted by | and entries by commas. Without the certificate the first entry of 认证 is
// missing; 授权管理 needs both isAdmin and the kind 130332.
it.each([
  ['a visitor', 7, { isCoach: false, isAdmin: false }, '教练做什么|我的认证'],
  ['a coach', 7, { isCoach: true, isAdmin: false }, '教练做什么|教练交流,我的认证'],
  ['who grants', 130332, { isCoach: false, isAdmin: true }, '教练做什么,授权管理|我的认证'],
])('%s sees', (_, id, visitor, wanted) => {
  const type = category(id, 0, '流水思考教练', { key: '1', pic: '/a.svg' })
  const { groups, ...rest } = typeCatalogue(type, list, visitor)
  expect(groups.map(({ child }) => child.map(({ name }) => name).join()).join('|')).toBe(wanted)
  expect(rest).toEqual({ colour: '#a0b1c2', cover: '/a.svg', helpId: '77' })
})

it('a kind with places has a map behind everything else in its first group', () => {
  const type = category(130332, 0, '素养', { key: '1' })
  const visitor = { isCoach: false, isAdmin: true }
  const [first] = typeCatalogue(type, list, visitor, { hasMap: true }).groups
  expect(first!.child.map(({ name }) => name)).toEqual(['教练做什么', '授权管理', '联盟地图'])
  expect(first!.child.at(-1)!.linkUrl).toBe('/pages/square/shopMap?id=130332')
})

// Nothing has pid 9, so the group is empty. Key '2' finds a root without a link, hence the default
// colour.
it('guests of a study tour see groups of their own', () => {
  const type = category(7, 0, '素养', { key: '2' })
  const { groups, colour } = typeCatalogue(
    type,
    list,
    { isCoach: false, isAdmin: false },
    { isTour: true },
  )
  expect(groups).toEqual([{ name: '走读', child: [] }])
  expect(colour).toBe('#1296db')
})
