import { answered, isNone, isOk, showRefusal } from '@/backend/answers'
import type { ArticleDetail, Id } from '@/backend/operations'
import { tenantArticle } from '@/backend/tenants'
import { toast } from '@/platform/dialogs'
import { parseAddress } from '@/platform/pages'
import { writeAudio } from '@/records/audioLink'
import { belonging } from '@/records/belonging'
import { documentRoute, type Route } from '@/records/documentKinds'
import { stepsBelow, type GameStep } from '@/records/gameUtils'
import { marks } from '@/records/marks'
import { newRecord, type NewRecord } from '@/records/newRecord'
import { lastKnown, readRecord } from '@/records/rewrite'
import { store } from '@/session/store'
import { modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { modeTenant } from '@/settings/settings'
import { readGrades } from './energyRound'
import { relaxRecord } from './joinPlay'
import { contentChange, contentOf, type Play } from './playRecord'

/** What is played step by step keeps its steps in its content. */
export interface Steps {
  name?: string
  items: GameStep[]
}

/** A friend's play may hold anything: what are no steps would break the menu over them. */
const areSteps = (list: unknown): list is GameStep[] =>
  Array.isArray(list) &&
  list.every(
    (step: Partial<GameStep> | null) =>
      typeof step?.title === 'string' && (!step.subItems || areSteps(step.subItems)),
  )

/** The steps of a content: card games keep nothing but their list. */
export function stepsIn(content: Steps | GameStep[] | undefined): GameStep[] {
  const steps = Array.isArray(content) ? content : content?.items
  return areSteps(steps) ? steps : []
}

/** Plays of old for one's customers: two fields side by side, each with its chains. */
export function fieldsIn(content: unknown): Steps[] | undefined {
  const isField = (one: Partial<Steps> | null) =>
    typeof one?.name === 'string' && areSteps(one.items)
  return Array.isArray(content) && content.length > 1 && content.every(isField)
    ? (content as Steps[])
    : undefined
}

const board: GameStep = { title: '首页', id: 0, type: 'home', actived: true, subItems: [] }
/** Plays of old have no entry for their board. */
export const hasBoard = (steps: GameStep[]) => steps[0]?.title === board.title

type Stored = Steps | GameStep[] | Steps[]

/** The steps of a record, or of one of its fields. Stairs of old were kept from the top down. */
export function stepsOf(record: Pick<Play, 'info'> | ArticleDetail, field?: number): GameStep[] {
  const content = contentOf<Stored>(record)
  if (field !== undefined) return fieldsIn(content)?.[field]?.items ?? []
  const steps = stepsIn(content as Steps | GameStep[])
  if (record.info?.income !== 'stairs' || !steps.length || hasBoard(steps)) return steps
  const stairs = steps.map(({ title, id }): GameStep => ({ ...board, title, id, type: 'energy' }))
  return [board, ...stairs.reverse().map((step) => ({ ...step, actived: false }))]
}

/** A content with these steps in place of its own. */
function withSteps(content: Stored, items: GameStep[], field?: number): Stored {
  if (!Array.isArray(content)) return { ...content, items }
  if (field === undefined) return items
  return (content as Steps[]).map((one, at) => (at === field ? { ...one, items } : one))
}

interface StepKind {
  /** The record behind such a step, made when it is first needed; a kind without one has none. */
  record?: (step: GameStep) => NewRecord
  /** Where it is played: on a scene of the hub, or on a page of its own. */
  scene?: string
  /** Gives the record that is played there, when that isn't the step's own. */
  recordOf?: (play: Play) => Promise<Id | undefined>
  route?: (step: GameStep) => Route | undefined
  /** Whether its player did it, where no record of its own says so. */
  isDone?: (play: Play) => boolean
}

const parentId = globalData.thinkCateId_tamrix
const nothing = { author: '', pic: '', video: '' }
const named = (name: string): NewRecord => ({ keywords: name, income: name })
/** A part of a web is called so without its number in the menu. */
const unnumbered = (title: string) => title.replace(/^\d+\.\s*/, '')

const chain =
  (name: string, modeId: Id) =>
  ({ cateId = modeId, type }: GameStep): NewRecord => ({
    ...named(name),
    ...nothing,
    descript: marks.part,
    audio: writeAudio({ kind: type === 'energy' ? 'energy' : 'zuhe', modeId: cateId, parentId }),
  })

const web =
  (name: string) =>
  (step: GameStep): NewRecord => ({
    ...chain(name, modeIds.knownWeb)(step),
    title: unnumbered(step.title),
  })

/** A step that is made of steps: they stand in its own content. */
const nested =
  (income: string, title?: string) =>
  (step: GameStep): NewRecord => ({
    ...named(income),
    ...(title && { title }),
    content: JSON.stringify({ name: step.title, items: stepsBelow(step.type) } satisfies Steps),
    audio: '',
    tags: '',
    video: '',
    status2: 0,
  })

const document = (kind: string, modeId: Id): StepKind => ({
  record: ({ cateId = modeId, pid = parentId }) => ({
    ...named(kind),
    audio: writeAudio({ kind, modeId: cateId, parentId: pid }),
    descript: marks.part,
  }),
  route: ({ id, cateId = modeId, pid = parentId, helpid }) =>
    documentRoute({ kind, id, modeId: cateId, parentId: pid }, helpid ? { helpid } : {}),
})

export const stepKinds: Record<string, StepKind> = {
  home: {},
  energy: { record: chain('energylian1', modeIds.energyChain), scene: 'energygame' },
  ronghua: { record: web('ronghua1'), scene: 'energygame' },
  keli: { record: web('keli1'), scene: 'energygame' },
  radar: {
    record: ({ title }) => ({
      ...named('radar1'),
      title: unnumbered(title),
      content: JSON.stringify({ items: [] }),
      tags: '',
    }),
    scene: 'radar',
  },
  spacetime: { record: nested('spacetime1', '布局时空'), scene: 'structure' },
  wanxiang: { record: nested('wanxiang1', '万象图'), scene: 'structure' },
  fields: { record: nested('fields1', '能量场'), scene: 'structure' },
  energyjiegou: { record: nested('energyjiegou1', '能量链结构'), scene: 'structure' },
  kedou: { record: nested('kedou1', '孕育种子'), scene: 'structure' },
  kedou2: { record: nested('kedou2', '新质找路'), scene: 'structure' },
  draw: {
    record: ({ cateId = modeIds.energyChain, pid = parentId }) => ({
      ...named('zuhe'),
      audio: writeAudio({ kind: 'zuhe', modeId: cateId, parentId: pid }),
      descript: marks.part,
    }),
    scene: 'draw',
  },
  zuhe: document('zuhe', modeIds.energyChain),
  tuopu: document('tuopu', modeIds.details),
  luoxuan: document('luoxuan', modeIds.growthSpiral),
  link: { route: ({ linkUrl = '' }) => parseAddress(linkUrl) },
  cards: {
    record: ({ title, gameName }) => ({
      ...nothing,
      income: `${gameName}1`,
      keywords: `${title}1`,
      audio: '',
      tags: '',
      status2: 0,
    }),
    scene: 'cards',
  },
  // Made with the play.
  document: { scene: 'document' },
  jiwang: { scene: 'jiwang' },
  // Played on the record of the play itself.
  grade1: { scene: 'round', isDone: ({ info }) => readGrades(info!.tags).start >= 0 },
  third: { scene: 'round', isDone: ({ ext }) => !!ext.cardList },
  mascot: { scene: 'round', isDone: ({ info }) => !!info!.video },
  grade2: { scene: 'round', isDone: ({ info }) => readGrades(info!.tags).end >= 0 },
  // Of games that several people play on one record.
  shared: { scene: 'shared' },
  quiet: { scene: 'relax', recordOf: relaxRecord },
  crossroads: { scene: 'crossroads' },
  benwei: {
    record: () => ({ ...named('wjg-benwei1'), title: '本位流动', audio: '', tags: '', status2: 0 }),
    route: ({ id }) => ({
      path: 'pages/game/index',
      query: { name: 'kaixin-benwei', gameId: id },
    }),
  },
}

/** The parts of a web carry no kind, only their names. */
const byTitle: Record<string, string> = {
  已知融化网: 'ronghua',
  原初粒子: 'keli',
  未知融合网: 'radar',
}

/** The name of a step's kind; words, fields and lines of one's life are energy chains. */
export function typeOfStep({
  type = '',
  title,
  gameName,
}: Pick<GameStep, 'type' | 'title' | 'gameName'>): string {
  if (type.includes('wanxiang')) return 'wanxiang'
  if (gameName) return 'cards'
  return type || (byTitle[unnumbered(title)] ?? 'energy')
}
export const kindOfStep = (step: GameStep): StepKind => stepKinds[typeOfStep(step)] ?? {}

export const isMade = ({ id }: GameStep) => Number(id) > 0
export const isDone = (step: GameStep, play: Play) =>
  kindOfStep(step).isDone?.(play) ?? isMade(step)

/** The letters that mark a step's text in the help of its game: 1 is a, 27 is aa. */
export function stepLetters(place: number): string {
  let letters = ''
  for (let rest = place; rest > 0; rest = Math.floor((rest - 1) / 26))
    letters = String.fromCharCode(97 + ((rest - 1) % 26)) + letters
  return letters
}

/** The text about a step in the help of its game; undefined where that says nothing. */
export function stepText(help: string, place: number): string | undefined {
  const letters = stepLetters(place)
  const [, after] = help.split(`<a id="${letters}1"></a>`)
  return letters && after !== undefined
    ? `<p>${after.split(`<a id="${letters}2"></a>`)[0]}</p>`
    : undefined
}

/** The same from the help article itself; undefined for a game without one. */
export async function readStepText(help: Id | undefined, place: number) {
  if (!Number(help)) return undefined
  const answer = await answered(tenantArticle(modeTenant, help!))
  return isOk(answer) ? stepText(answer.data.info.content, place) : undefined
}

async function read(id: Id): Promise<ArticleDetail | undefined> {
  const answer = await readRecord(id)
  if (isOk(answer)) return answer.data
  showRefusal(answer)
  return undefined
}

/** The steps of a record as a person reads them now; undefined when it can't be read. */
export async function readSteps(id: Id): Promise<GameStep[] | undefined> {
  const stored = await read(id)
  return stored && stepsOf(stored)
}

/**
 * A step with its record, which its owner makes by coming to it for the first time; `text` is what its
 * game's help says about it; `field` is that of an old play. Undefined, and the person was told why, when
 * there is none.
 */
export async function madeStep(
  parent: Id,
  place: number,
  text?: (place: number) => Promise<string | undefined>,
  field?: number,
): Promise<GameStep | undefined> {
  const stored = await read(parent)
  if (!stored) return undefined
  const items = stepsOf(stored, field)
  const step = items[Math.min(place, items.length - 1)]
  if (!step) {
    toast('没有数据')
    return undefined
  }
  const { record, route } = kindOfStep(step)
  // Steps with a page of their own stand among the person's documents, too, and may have been deleted there.
  const isGone = !!route && isMade(step) && isNone(await readRecord(step.id))
  if (!record || (isMade(step) && !isGone)) return step
  if (String(stored.info.uid) !== store.uid) {
    toast('没有数据')
    return undefined
  }
  const studyCon = typeOfStep(step) === 'zuhe' ? await text?.(place) : undefined
  const at = items.indexOf(step)
  const answer = await belonging(parent, `step ${field ?? ''} ${at}`, {
    known: (now) => {
      const id = Number(stepsOf(now, field)[at]?.id) || 0
      return isGone && id === Number(step.id) ? 0 : id
    },
    make: ({ info }) =>
      newRecord(info, {
        title: step.title,
        categoryId: globalData.gameCID.subRecords,
        ...record(step),
        ...(studyCon && { postJsonString: JSON.stringify({ studyCon }) }),
      }),
    naming: (id, now) =>
      contentChange<Stored>((content) => {
        const steps = stepsOf(now, field)
        return steps[at] && withSteps(content, steps.with(at, { ...steps[at], id }), field)
      })(now),
  })
  if (!isOk(answer)) {
    showRefusal(answer)
    return undefined
  }
  return stepsOf(lastKnown(parent) ?? stored, field)[at]
}
