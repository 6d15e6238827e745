import type { Id } from '@/backend/operations'
import { modeIds } from '@/settings/catalogue'
import type { GameChild } from './gameCatalogue'

/** What rounds with one's energy are called until somebody names them. */
export const roundTitle = 'rizez'

/** An entry of the menu of a game that is made of several steps. */
export interface GameStep {
  title: string
  /** The record of this step; 0 until it is played. */
  id: Id
  type?: string
  actived?: boolean
  subItems?: GameStep[]
  cateId?: Id
  /** The same in games of cards. */
  cateid?: Id
  pid?: Id
  helpid?: Id
  linkUrl?: string
  /** The deck of a step in which cards are drawn. */
  gameName?: string
  /** The groups of sheets that a shared step shows, by their places; "1+" are all from the second on. */
  groups?: string
}

export interface GameMenu {
  name: string
  items: GameStep[]
}

const numbered = (titles: string[], more: Partial<GameStep> = {}): GameStep[] =>
  titles.map((title) => ({ title, id: 0, ...more }))
const count = (name: string, length: number) =>
  Array.from({ length }, (_, place) => `${name}${place + 1}`)

const webParts = ['已知融化网', '原初粒子', '未知融合网']

/** The parts of a picture of everything: all three, or those that the kind names by number. */
function webSteps(type: string): GameStep[] {
  if (!type.startsWith('wanxiang')) return []
  const places = type === 'wanxiang' ? '123' : type.slice('wanxiang'.length)
  const chosen = [...places].flatMap((digit) => webParts[Number(digit) - 1] ?? [])
  return numbered(
    chosen.map((title, place) => `${place + 1}.${title}`),
    { actived: false },
  ).map((step) => ({ ...step, subItems: [] }))
}

/** What lies below a step, by its kind. */
const below: Record<string, () => GameStep[]> = {
  spacetime: () => webSteps('wanxiang13'),
  fields: () => numbered(count('子主题', 9), { actived: false }),
  energyjiegou: () => parts([...count('能量链', 7), '合一'], 'energy'),
  kedou: () => parts(count('能量链结构', 9), 'energyjiegou'),
  kedou2: () => parts(['新质产品', '新质品牌', '新质渠道'], 'kedou'),
}
const parts = (titles: string[], type: string) =>
  numbered(titles, { type, actived: false }).map((step) => ({ ...step, subItems: [] }))

/** What a step takes over from the catalogue, by its kind. */
const taken: Record<string, (keyof GameChild & keyof GameStep)[]> = {
  energy: ['cateId'],
  tuopu: ['cateId', 'pid', 'helpid'],
  zuhe: ['cateId', 'pid'],
  draw: ['cateId', 'pid'],
  link: ['linkUrl'],
}

/** The steps that a step of that kind is made of. */
export const stepsBelow = (type = ''): GameStep[] =>
  type.includes('wanxiang') ? webSteps(type) : (below[type]?.() ?? [])

function stepOf(child: GameChild): GameStep {
  const { type, title } = child
  const step: GameStep = { title, id: 0, type, actived: false, subItems: stepsBelow(type) }
  for (const name of taken[type] ?? [])
    if (child[name] !== undefined) Object.assign(step, { [name]: child[name] })
  return step
}

export const getWuJiegouData = (child: GameChild[] | undefined, name: string): GameMenu => ({
  name,
  items: [
    { title: '首页', id: 0, type: 'home', actived: true, subItems: [] },
    ...(child ?? []).map(stepOf),
  ],
})

const lifeLines =
  '6. 跨界领悟线、4. 敏锐直觉线、2. 挑战引领线、11. 务实规划线、9. 团队协作线、7. 创意找路线、5. 文化传承线、3. 暖心助人线、1. 规则守护线、12. 机会应变线、10. 自我突破线、8. 辩证洞察线'.split(
    '、',
  )

const webs = (parts: string, open: number): GameStep[] =>
  webSteps(`wanxiang${parts}`).map((step, place) => ({ ...step, actived: place < open }))

const defaults: Record<string, GameMenu | GameMenu[]> = {
  fields: {
    name: '能量场',
    items: numbered(count('子主题', 9)).map((step, place) =>
      place < 3 ? step : { ...step, actived: false },
    ),
  },
  stairs: { name: '热爱螺旋', items: numbered(['信念', '意志', '福田', '热爱']) },
  life: { name: '人生趋向十二线', items: numbered(lifeLines) },
  findway: {
    name: '灵活找路能量场',
    items: [
      ...numbered(['1. 能量流向', '2. 能量指向', '3. 能量归向']),
      { title: '人群问题需求流量轴线', id: 0, cateId: modeIds.needs, type: 'zuhe' },
      { title: '采微流水线', id: 0, cateId: modeIds.details, type: 'tuopu' },
      { title: 'deruz', id: 0, cateId: modeIds.growthSpiral, type: 'luoxuan' },
    ],
  },
  kehufields: [
    { name: '主题能量场', items: numbered(['主题原理', '主题在各领域应用', '主题在人文应用']) },
    { name: '客户能量场', items: numbered(count('主题', 3)) },
  ],
  spacetime: { name: '布局时空', items: webs('13', 1) },
  wanxiang: { name: '万象图', items: webs('123', 2) },
}

/** What some games start with; null for all others. */
export const getDefaultData = (kind: string): GameMenu | GameMenu[] | null =>
  structuredClone(defaults[kind] ?? null)
