import { isOk, showRefusal } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import type { Game, GameChild } from './gameCatalogue'
import { writeAudio } from './audioLink'
import { newRecord, type NewRecord, type Readers } from './newRecord'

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
  pid?: Id
  helpid?: Id
  linkUrl?: string
  /** The deck of a step in which cards are drawn. */
  gameName?: string
  /** The groups of sheets that a shared step shows, by their places. */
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

const webs = ['已知融化网', '原初粒子', '未知融合网']

/** The parts of a picture of everything: all three, or those that the kind names by number. */
function webSteps(type: string): GameStep[] {
  if (!type.startsWith('wanxiang')) return []
  const places = type === 'wanxiang' ? '123' : type.slice('wanxiang'.length)
  const chosen = [...places].flatMap((digit) => webs[Number(digit) - 1] ?? [])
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

const openWebs = (titles: string[], open: number): GameStep[] =>
  titles.map((title, place) => ({ title, id: 0, actived: place < open, subItems: [] }))

/** What some games start with; null for all others. */
export function getDefaultData(kind: string): GameMenu | GameMenu[] | null {
  switch (kind) {
    case 'fields':
      return {
        name: '能量场',
        items: numbered(count('子主题', 9)).map((step, place) =>
          place < 3 ? step : { ...step, actived: false },
        ),
      }
    case 'stairs':
      return { name: '热爱螺旋', items: numbered(['信念', '意志', '福田', '热爱']) }
    case 'life':
      return { name: '人生趋向十二线', items: numbered(lifeLines) }
    case 'findway':
      return {
        name: '灵活找路能量场',
        items: [
          ...numbered(['1. 能量流向', '2. 能量指向', '3. 能量归向']),
          { title: '人群问题需求流量轴线', id: 0, cateId: modeIds.needs, type: 'zuhe' },
          { title: '采微流水线', id: 0, cateId: modeIds.details, type: 'tuopu' },
          { title: 'deruz', id: 0, cateId: modeIds.growthSpiral, type: 'luoxuan' },
        ],
      }
    case 'kehufields':
      return [
        {
          name: '主题能量场',
          items: numbered(['主题原理', '主题在各领域应用', '主题在人文应用']),
        },
        { name: '客户能量场', items: numbered(count('主题', 3)) },
      ]
    case 'spacetime':
      return { name: '布局时空', items: openWebs(['1.已知融化网', '2.未知融合网'], 1) }
    case 'wanxiang':
      return { name: '万象图', items: openWebs(['1.已知融化网', '2.原初粒子', '3.未知融合网'], 2) }
    default:
      return null
  }
}

/** The records that a play is made of: linked flows first, then the play with their ids. */
interface Play {
  flows?: { title: string; modeId: Id }[]
  /** Of the play; its flows are their author's. */
  readers?: Readers
  record: (flows: Id[]) => NewRecord
}

const stepGames = new Set(['stairs', 'findway', 'kehufields'])
const presetGames = new Set(['spacetime', 'wanxiang', 'fields', 'life'])
/** Games in two acts, each with a flow of its own. */
const acts: Record<string, { title: string; modeId: Id }[]> = {
  mycreate: [
    { title: '继往', modeId: modeIds.story.past },
    { title: '开来', modeId: modeIds.story.future },
  ],
  myfilm: [
    { title: ' ', modeId: modeIds.film.known },
    { title: ' ', modeId: modeIds.film.future },
  ],
}
/** Games that are documents of a fixed title. */
const documents: Record<string, { title?: string; keywords: string; kind: string }> = {
  imagine: { title: '新的创新想象', keywords: '思考圈:创新想象', kind: 'hetu' },
  pocket: { title: '新的zevo', keywords: '思考圈:zevo', kind: 'zuhe' },
  periodsitcom: { keywords: '思考圈:时光情景剧', kind: 'zuhe' },
}

function playOf(game: Game): Play {
  const { en, name, child } = game
  const linked = (kind: string) =>
    writeAudio({ kind, modeId: game.cateid ?? 0, parentId: game.pid ?? 0 })
  const menu = () => JSON.stringify(getWuJiegouData(child, name))
  const plain = (fields: NewRecord): Play => ({ record: () => ({ title: name, ...fields }) })
  // Fields of the mascot, which a play begins without, and of the newest drawing.
  const picture = { pic: '', video: '' }
  const person = { ...picture, author: '' }

  if (en === 'relax')
    return plain({
      title: '心理松弛',
      keywords: ',',
      audio: '0',
      tags: '0',
      author: '0',
      ...picture,
    })
  if (en === 'hope') return plain({ tags: '0', author: '0', ...picture })
  if (en === 'scratch' || en === 'manifest') return plain({ audio: '', ...person })
  if (en === 'evolution' || en === 'forward' || en === 'jiegou') {
    const state = en === 'evolution' ? {} : { status2: 0 }
    const play = plain({ keywords: name, audio: linked('project'), ...person, ...state })
    return { ...play, readers: 'organisation' }
  }
  if (en === 'radar')
    return plain({ content: JSON.stringify({ items: [] }), keywords: en, tags: '', ...picture })
  const document = documents[en]
  if (document) {
    const { title = name, keywords, kind } = document
    return plain({ title, keywords, audio: linked(kind), status2: 0 })
  }
  if (en === 'acco') return plain({ keywords: name, audio: linked('zuhe'), ...picture })
  const isPreset = presetGames.has(en)
  if (isPreset || en.includes('wjg-') || stepGames.has(en)) {
    const content = isPreset ? JSON.stringify(getDefaultData(en)) : menu()
    return plain({ content, keywords: name, audio: '', tags: '', video: '', status2: 0 })
  }
  if (en.includes('kaixin'))
    return {
      flows: [{ title: `${name}流水`, modeId: game.cateid }],
      record: ([flow]) => ({
        title: name,
        keywords: name,
        audio: String(flow),
        tags: '',
        ...picture,
        status2: 0,
      }),
    }
  if (acts[en])
    return {
      flows: acts[en],
      record: ([first, second]) => ({
        title: name,
        keywords: name,
        audio: String(first),
        tags: String(second),
        ...picture,
        status2: 0,
      }),
    }
  if (en === 'newenergy')
    return {
      flows: [{ title: '大富翁Moravel', modeId: modeIds.boardGame }],
      record: ([flow]) => ({
        title: roundTitle,
        content: menu(),
        keywords: name,
        audio: String(flow),
        tags: '-1,-1,-1,-1',
        ...picture,
        status2: 0,
      }),
    }
  return plain({
    keywords: name,
    audio: linked('zuhe'),
    tags: '0,0,0,0',
    ...person,
    status2: 0,
  })
}

const boardGame = (): NewRecord => ({
  categoryId: globalData.gameCID.monopolyRecords,
  title: '大富翁游戏',
  keywords: ',',
  audio: '0',
  tags: '0',
  status2: 0,
  income: '',
  author: '',
  pic: '',
  video: '',
})

/** Gives the new record's id; a refusal is told and gives nothing. */
async function create(readers: Readers, record: NewRecord): Promise<Id | undefined> {
  const answer = await newRecord(readers, { descript: ' ', ...record })
  if (isOk(answer)) return answer.data.id
  showRefusal(answer)
  return undefined
}

/** Starts a new play of a game; gives its record's id, or nothing when it couldn't be made. */
export async function handleStartGame(game: Game | { en: 'energy' }): Promise<Id | undefined> {
  if (!('name' in game) || game.en === 'energy') return create('organisation', boardGame())
  const { flows = [], readers = 'author', record } = playOf(game)
  const ids: Id[] = []
  for (const { title, modeId } of flows) {
    const audio = writeAudio({ kind: 'zuhe', modeId, parentId: globalData.thinkCateId_tamrix })
    const id = await create('author', { categoryId: globalData.itemcate, title, audio })
    if (!id) return undefined
    ids.push(id)
  }
  const categoryId = globalData.gameCID.energyChainRecords
  return create(readers, { categoryId, income: game.en, ...record(ids) })
}
