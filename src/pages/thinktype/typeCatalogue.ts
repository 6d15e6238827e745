import type { Category } from '@/backend/operations'

export interface TypeGroup {
  name: string
  child: Category[]
}

/** What a kind of thinking shows, read from the categories of the tenant that keeps them. */
export interface TypeCatalogue {
  groups: TypeGroup[]
  colour: string
  cover: string
  helpId: string
}

export interface Visitor {
  /** Holds the coach certificate of this kind. */
  isCoach: boolean
  /** Grants certificates. */
  isAdmin: boolean
}

export interface Wanted {
  /** For those who come from a study tour. */
  isTour?: boolean
  /** Editors keep a list of places under the number of this kind. */
  hasMap?: boolean
}

const CERTIFICATION = '认证'
/** The kind that certificates are granted in. */
const GRANTS = 130332
/** Where the groups lie for those who come from a study tour. */
const TOUR = 163755

const grants: Category = {
  id: 0,
  pid: 0,
  name: '授权管理',
  type: 'link',
  icon: '/static/tool/lock.svg',
  linkUrl: '/pages/renzheng/manage',
}

const map = (typeId: number): Category => ({
  id: 0,
  pid: 0,
  name: '联盟地图',
  type: 'link',
  icon: '/static/image/lmmap.png',
  linkUrl: `/pages/square/shopMap?id=${typeId}`,
})

export function typeCatalogue(
  type: Category,
  categories: readonly Category[],
  { isCoach, isAdmin }: Visitor,
  { isTour, hasMap }: Wanted = {},
): TypeCatalogue {
  const rootId = Number(type.key)
  const root = categories.find(({ id }) => id === rootId)
  const below = (parent: number) => categories.filter(({ pid }) => pid === parent)
  const groups = below(isTour ? TOUR : rootId).map(({ id, name }) => {
    const entries = below(id)
    // The first one is for those who hold the certificate.
    return { name, child: name === CERTIFICATION && !isCoach ? entries.slice(1) : entries }
  })
  if (isAdmin && type.id === GRANTS) groups[0]?.child.push(grants)
  if (hasMap) groups[0]?.child.push(map(type.id))
  const colour = root?.link?.split(',')[1] ?? ''
  return {
    groups,
    colour: /^[\da-f]{3,8}$/i.test(colour) ? `#${colour}` : '#1296db',
    cover: root?.pic || type.pic || '',
    helpId: root?.key ?? '',
  }
}
