import { computed, shallowRef } from 'vue'
import type { Id } from '@/backend/operations'
import { joinPlay } from '@/games/joinPlay'
import { contentChange, contentOf, usePlay } from '@/games/playRecord'
import { circleWays, sharedSteps } from '@/games/sharedSteps'
import {
  isDone,
  isMade,
  kindOfStep,
  madeStep,
  readStepText,
  stepsOf,
  type Steps,
} from '@/games/steps'
import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { onPageShow, rememberPlace, usePage, useWaysOn } from '@/platform/pages'
import { parseAudio } from '@/records/audioLink'
import { documentRoute } from '@/records/documentKinds'
import { loadGames, type Game } from '@/records/gameCatalogue'
import type { GameStep } from '@/records/gameUtils'
import { openRoute } from '@/records/openRecord'
import { rewrite } from '@/records/rewrite'
import { documentOfPlay } from '@/records/startGame'
import { mayEndAnswers } from '@/ai/paidAnswer'
import { useBackSteps } from '@/ui/useBackSteps'
import {
  isStepOf,
  pathAfter,
  readLevels,
  stepAt,
  takesNames,
  withParts,
  writeLevels,
  type Level,
} from './levels'
import { sceneOf, sceneOfGame } from './scenes'

/** What a shown scene lets the hub ask. */
export interface ShownScene {
  /** Saves what it holds; false keeps it on screen. */
  leave?: () => Promise<boolean | void>
  /** Takes one step back inside it; false on the first. */
  stepBack?: () => boolean
}

/** A play on screen: its scenes, one above the other, and the menu of its steps. */
export function useHub(
  game: Game,
  gameId: Id,
  { at = '', leave, keep }: { at?: string; leave: () => void; keep: (at: string) => void },
) {
  const { redirectPage } = useWaysOn()
  const play = usePlay(gameId)
  const address = usePage()?.address ?? ''
  const levels = shallowRef<Level[]>([])
  const top = computed(() => levels.value.at(-1))
  const topScene = computed(() => sceneOf(top.value?.scene ?? ''))
  const shown = shallowRef<ShownScene | null>(null)
  /** What lies over the scene, whichever it is. */
  const panel = shallowRef<'mascot' | 'rate'>()
  const isRound = game.en === 'newenergy'
  const steps = computed(() => sharedSteps[game.en] ?? stepsOf(play))

  /** On a play's own record only scenes of its game: a link may name any, and others would write into it. */
  function belongs({ scene, id, path }: Level, below: Level): boolean {
    const found = sceneOf(scene)
    if (!found || Number(id) !== Number(gameId)) return !!found
    const step = stepAt(steps.value, path)
    return !!found.over?.includes(below.scene) || (!!step && kindOfStep(step).scene === scene)
  }

  /** Plays from elsewhere only say in `status2` which step they have reached. */
  function reachedBy(scene: string): string {
    const step = Number(play.info!.status2)
    if (!(step > 0)) return ''
    if (isRound) return `round-${gameId}-${step}`
    if (scene !== 'kaixin') return ''
    const list = stepsOf(play)
    if (!list.length) return `cards-${gameId}-`
    const reached = list[step - 1]
    return reached && isMade(reached) ? `cards-${reached.id}-${step - 1}` : ''
  }

  async function load() {
    if (!(await play.load())) return
    // A link may name another game, which would write over what stands in this one's play.
    const own = play.info!.income.replace(/1$/, '') // so the steps of a play are called
    if (own !== game.en && (await loadGames()).some(({ en }) => en === own))
      return redirectPage('pages/game/index', { name: own, gameId })
    const asDocument = documentOfPlay(game, gameId)
    if (asDocument) {
      const stored = documentRoute({ ...parseAudio(play.info!.audio), id: gameId })
      const { path, query } = stored ?? asDocument
      return redirectPage(path, query)
    }
    const first = sceneOfGame(game.en, contentOf(play))
    if (!first) return
    if (circleWays[game.en] && !play.isMine) void joinPlay(play, address)
    const level = { scene: first.key, id: gameId, path: [] }
    // A friend's link says where to look; where its owner has gone since is no matter.
    const place = at || (play.isMine ? (play.ext.at ?? reachedBy(first.key)) : '')
    levels.value = readLevels(level, place, belongs)
  }

  /** Lists open the step that `status2` names. */
  function reaching(next: Level[]) {
    const { scene, path } = next.at(-1)!
    if (isRound) return { status2: path[0] ?? 0 }
    const isDealt = scene === 'cards' && next[0]!.scene === 'kaixin'
    return isDealt ? { status2: (path[0] ?? 0) + 1 } : {}
  }

  /** Another phone, or the next visit, goes on here. */
  function show(next: Level[]) {
    levels.value = next
    const place = writeLevels(next)
    keep(place)
    if (!play.isMine || (play.ext.at ?? '') === place) return
    void play.save(reaching(next), { at: place })
  }

  async function mayLeave() {
    // What is being typed belongs to this scene, not to the next.
    ;(document.activeElement as HTMLElement | null)?.blur()
    return (await mayEndAnswers()) && (await shown.value?.leave?.()) !== false
  }

  /** Shows a scene above the present one. */
  async function open(scene: string, id: Id = top.value?.id ?? gameId) {
    const path = top.value?.path ?? []
    if (await mayLeave()) show([...levels.value, { scene, id, path }])
  }

  async function back() {
    if (shown.value?.stepBack?.() || !(await mayLeave())) return
    if (levels.value.length < 2) return leave()
    show(levels.value.slice(0, -1))
    // Those who play together may have given it another name in its sheets.
    if (sharedSteps[game.en]) void play.load()
  }

  /** The phone's own way back is the hub's, but for a finger that slips while it draws. */
  async function phoneBack() {
    if (!topScene.value?.unsaved) await back()
  }
  useBackSteps(
    computed(() => Math.max(0, levels.value.length - 1)),
    phoneBack,
  )

  /** Who comes back from a step with a page of its own stands on the board again, before the next one. */
  let board: Level[] | undefined
  onPageShow(() => {
    if (board) show(board)
    board = undefined
    // While this phone slept, another one may have gone on with the play.
    if (play.state === 'ready') void play.load()
  })

  /** Goes to a step of the menu, over those that it is part of. */
  async function openStep(path: number[]) {
    if (!(await mayLeave())) return
    const isHere = rememberPlace()
    showLoading('')
    const way = levels.value.slice(0, 1)
    let step: GameStep | undefined
    const tapped = steps.value[path[0] ?? -1]?.title
    for (const [depth, place] of path.entries()) {
      const above = way.at(-1)!.id
      step =
        sharedSteps[game.en]?.[place] ??
        (await madeStep(above, place, depth ? undefined : (at) => readStepText(game.helpid, at)))
      if (!step) return 'closed'
      if (!depth && tapped && step.title !== tapped) {
        // Another phone named or moved the steps: this one shows them first.
        play.follow()
        return toast('同步中')
      }
      const { scene, recordOf } = kindOfStep(step)
      // A step without a record is played on that of which it is part.
      const id = recordOf ? await recordOf(play) : Number(step.id) || above
      if (!id || (!scene && depth < path.length - 1)) return hideLoading()
      if (scene) way.push({ scene, id, path: path.slice(0, depth + 1) })
    }
    hideLoading()
    if (!isHere()) return
    play.follow()
    const route = step && kindOfStep(step).route?.(step)
    if (route) {
      board = way
      openRoute(route)
    } else show(way)
  }

  /** The menu shows the parts of the step on screen as they are stored with it. */
  function tellParts(path: number[], parts: GameStep[]) {
    if (!path.length || !play.isMine || !isStepOf(steps.value, top.value!)) return
    if (!withParts(steps.value, path, parts)) return
    void play.change(
      contentChange<Steps>((stored) => {
        const items = withParts(stored.items, path, parts)
        return items && { ...stored, items }
      }),
    )
  }

  /** Some boards call their steps what the player makes of them: in the step's record, and in the menu. */
  async function nameStep(title: string) {
    const { path } = top.value!
    const place = path.at(-1)
    const parent = levels.value.at(-2)
    if (place === undefined || !parent || !takesNames(game.en, steps.value, path)) return
    if (parent.id !== gameId && !isStepOf(steps.value, parent)) return
    const named = (at: number[]) =>
      contentChange<Steps>((stored) => {
        const step = stepAt(stored.items, at)
        if (!step || step.title === title) return undefined
        step.title = title
        return stored
      })
    if (parent.id !== gameId) await rewrite(parent.id, named([place]))
    await play.change(named(path))
  }

  const nextPath = computed(() => pathAfter(steps.value, top.value?.path ?? []))
  /** Goes on; who visits a play passes over the steps that its player never opened. */
  async function openNext() {
    let path = nextPath.value
    while (path && (await openStep(path)) === 'closed' && !play.isMine)
      path = pathAfter(steps.value, path)
  }

  return {
    game,
    play,
    levels,
    top,
    shown,
    panel,
    steps,
    load,
    open,
    openStep,
    openNext,
    mayLeave,
    back,
    phoneBack,
    tellParts,
    nameStep,
    /** The step that waits on the board of a game made of steps. */
    waiting: computed(() => {
      if (!topScene.value?.offersNext || top.value!.path.length) return undefined
      // The board itself, and what only leads elsewhere, are never done.
      const isPlayed = (step: GameStep) => !!(kindOfStep(step).record ?? kindOfStep(step).scene)
      const place = steps.value.findIndex((step) => isPlayed(step) && !isDone(step, play))
      const isFirst = !steps.value.some((step) => isDone(step, play))
      return steps.value[place] && { place, title: steps.value[place].title, isFirst }
    }),
    nextPath,
    current: computed(() => stepAt(steps.value, top.value?.path ?? [])),
  }
}

export type Hub = ReturnType<typeof useHub>
