import type { Component, Ref } from 'vue'
import type { Id } from '@/backend/operations'
import type { Play } from '@/games/playRecord'
import { fieldsIn, hasBoard, readStepText, stepsIn, typeOfStep, type Steps } from '@/games/steps'
import { isGame, type Game } from '@/records/gameCatalogue'
import type { GameStep } from '@/records/gameUtils'
import { modeIds } from '@/settings/catalogue'
import { lazyPart } from '@/ui/lazyPart'
import { picturesOf } from './drawing/useDrawing'
import type { Level } from './levels'

/** What a scene's props are made of. */
export interface Place {
  game: Game
  level: Level
  /** The record that the scene plays on, and the play that it belongs to; often they are one. */
  record: Play
  play: Play
  /** The entry of the menu that was opened, and the scene from which it was. */
  step?: GameStep
  parent?: Level
}

/** What a scene's events may ask of the hub. */
interface Host {
  top: Readonly<Ref<Level | undefined>>
  /** What lies over the scene, whichever it is. */
  panel: Ref<'mascot' | 'rate' | undefined>
  /** Shows a scene above the present one, on the same record if none is named. */
  open(scene: string, id?: Id): unknown
  /** Goes to a step of the menu. */
  openStep(path: number[]): unknown
  tellParts(path: number[], parts: GameStep[]): void
  nameStep(title: string): unknown
}

/** A scene of the hub. Its file is its picture and its taps: all else is told here and done outside it. */
export interface Scene {
  /** What levels call it. */
  key: string
  component: Component
  /** Keys of the games that begin on it; "wjg-*" stands for all that begin so. */
  games?: string
  /** Which of their plays begin there, by their content; all, if nothing is said. */
  reads?: (content: unknown) => boolean
  /** What it is given; its `record` if nothing is said. */
  props?: (place: Place) => Record<string, unknown>
  /** What its events do, by name. */
  events?: Record<string, (hub: Host, payload: never) => unknown>
  /** The scenes that open it on the record which they show themselves. */
  over?: readonly string[]
  /** A board of steps: the one that waits is offered below it. */
  offersNext?: true
  /** It reads and saves its record by itself, as documents do. */
  ownsRecord?: true
  /** Its record is a document, which the scene shows and doesn't change. */
  isDocument?: true
  /** It is drawn on: the phone's back is refused, and its `leave()` is awaited before another scene comes. */
  unsaved?: true
}

/** What a board tells: a tapped step, and the names of its parts for the menu. */
const board: Scene['events'] = {
  open: (hub, place: number) => hub.openStep([...hub.top.value!.path, place]),
  parts: (hub, steps: GameStep[]) => hub.tellParts(hub.top.value!.path, steps),
  named: (hub, title: string) => hub.nameStep(title),
}
const toDraw = (hub: Host) => hub.open('draw')
const toMascot = (hub: Host) => (hub.panel.value = 'mascot')
const looks: Record<string, string> = {
  'wjg-energyjiegou': 'cone',
  energyjiegou1: 'cone',
  'wjg-qicai': 'rainbow',
}

export const scenes: Scene[] = [
  {
    key: 'relax',
    games: 'relax',
    component: lazyPart(() => import('./scene/RelaxScene.vue')),
    events: { toRelax: (hub) => hub.open('moon'), toThird: (hub) => hub.open('third') },
  },
  { key: 'third', over: ['relax'], component: lazyPart(() => import('./scene/ThirdScene.vue')) },
  {
    key: 'radar',
    games: 'radar',
    component: lazyPart(() => import('./scene/RadarScene.vue')),
    events: { ...board, toDraw },
    offersNext: true,
  },
  {
    key: 'life',
    games: 'life',
    component: lazyPart(() => import('./scene/LifeScene.vue')),
    events: { ...board, toZizhi: (hub) => hub.open('zizhi') },
  },
  {
    key: 'hope',
    games: 'hope',
    component: lazyPart(() => import('./scene/HopeScene.vue')),
    events: { toMascot },
  },
  {
    key: 'kaixin',
    games: 'kaixin*',
    component: lazyPart(() => import('./scene/KaixinScene.vue')),
    props: ({ record, game }) => ({ record, game }),
    events: { ...board, toCards: (hub) => hub.open('cards') },
  },
  {
    key: 'cards',
    over: ['kaixin'],
    component: lazyPart(() => import('./scene/CardScene.vue')),
    props: ({ record, play, game, step }) => ({
      record,
      play,
      game: game.en,
      deck: step?.gameName ?? game.en,
      modeId: step?.cateid ?? step?.cateId ?? game.cateid,
    }),
  },
  {
    key: 'energygame',
    games: 'energylian express ronghua acco doodle tozero',
    component: lazyPart(() => import('./scene/EnergyScene.vue')),
    props: ({ game, play, record, level, step, parent }) => ({
      thinkId: record.id,
      pictures: picturesOf(play),
      studyText: () => readStepText(game.helpid, level.path.at(-1) ?? 0),
      unites: step?.title === '合一' ? parent?.id : undefined,
      isWord: parent?.scene === 'radar',
      // The records of both parts of a web name the same mode.
      beginsIn: step && typeOfStep(step) === 'keli' ? modeIds.particles : undefined,
    }),
    events: {
      toMascot,
      toDraw,
      toRate: (hub) => (hub.panel.value = 'rate'),
      named: (hub, title: string) => hub.nameStep(title),
    },
    ownsRecord: true,
  },
  {
    key: 'moon',
    over: ['relax'],
    component: lazyPart(() => import('./scene/MoonScene.vue')),
    ownsRecord: true,
  },
  {
    key: 'customers',
    games: 'kehufields',
    reads: (content) => !!fieldsIn(content),
    component: lazyPart(() => import('./scene/CustomersScene.vue')),
    events: { toChain: (hub, id: Id) => hub.open('energygame', id) },
  },
  {
    key: 'oldway',
    games: 'findway',
    reads: (content) => !hasBoard(stepsIn(content as Steps)),
    component: lazyPart(() => import('./scene/StructureScene.vue')),
    props: ({ record }) => ({ record, look: 'spiral', middle: '生存发展' }),
    events: board,
    offersNext: true,
  },
  {
    key: 'structure',
    games: 'wjg-* stairs findway kehufields fields spacetime wanxiang newenergy',
    component: lazyPart(() => import('./scene/StructureScene.vue')),
    props: ({ record }) => ({ record, look: looks[record.info?.income ?? ''] ?? 'spiral' }),
    events: board,
    offersNext: true,
  },
  {
    key: 'draw',
    over: ['radar', 'energygame'],
    component: lazyPart(() => import('./scene/DrawScene.vue')),
    props: ({ record, play, step }) => ({ record, play, step }),
    unsaved: true,
  },
  {
    key: 'body',
    games: 'manifest scratch',
    component: lazyPart(() => import('./scene/BodyScene.vue')),
    props: ({ record, game }) => ({ record, isScratch: game.en === 'scratch' }),
    unsaved: true,
  },
  {
    key: 'acts',
    games: 'mycreate myfilm',
    component: lazyPart(() => import('./scene/ActsScene.vue')),
    props: ({ record, game }) => ({ record, isFilm: game.en === 'myfilm' }),
    events: { ...board, toMascot },
  },
  {
    key: 'jiwang',
    component: lazyPart(() => import('./scene/PastScene.vue')),
    props: ({ record, play }) => ({ record, play }),
    isDocument: true,
  },
  {
    key: 'museum',
    games: 'mymuseum',
    component: lazyPart(() => import('./scene/MuseumScene.vue')),
  },
  { key: 'zizhi', over: ['life'], component: lazyPart(() => import('./scene/ZizhiScene.vue')) },
  {
    key: 'shared',
    games: 'evolution',
    component: lazyPart(() => import('./scene/SharedScene.vue')),
    props: ({ play, game, step }) => ({ play, game, groups: step?.groups }),
  },
  {
    key: 'together',
    games: 'forward jiegou',
    component: lazyPart(() => import('./scene/TogetherScene.vue')),
    props: ({ record, game }) => ({ record, game }),
    events: board,
  },
  {
    key: 'crossroads',
    component: lazyPart(() => import('./scene/CrossroadsScene.vue')),
    ownsRecord: true,
  },
  {
    key: 'round',
    component: lazyPart(() => import('./scene/RoundScene.vue')),
    props: ({ record, step }) => ({ record, step }),
  },
  {
    key: 'document',
    component: lazyPart(() => import('./scene/DocumentScene.vue')),
    props: ({ record, game }) => ({
      record,
      ...(game.en === 'myfilm'
        ? { gameEnName: 'film', gameTitle: ' ' }
        : { gameEnName: 'kailai', gameTitle: '开来' }),
    }),
    isDocument: true,
  },
]

const byKey = new Map(scenes.map((one) => [one.key, one]))
export const sceneOf = (key: string) => byKey.get(key)

/** The scene on which plays of a game begin. */
export const sceneOfGame = (en: string, content: unknown): Scene | undefined =>
  scenes.find(({ games = '', reads }) => isGame(games, en) && (!reads || reads(content)))
