import { getCurrentScope, onScopeDispose, shallowReactive } from 'vue'
import { usePaidAnswer, type PaidAnswer } from '@/ai/paidAnswer'
import { confirmed, toast } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { rememberPlace } from '@/platform/pages'
import { store as session } from '@/session/store'
import { hasOthersPrivate } from '../core/cellHtml'
import type { Sheet } from '../core/model'
import type { SheetStore } from '../store/sheetStore'
import { closeOpenCell } from '../ui/useOpenCell'
import type { CellTexts } from './answerCells'
import {
  isCut,
  outlineReader,
  sheetFill,
  type AnswerReader,
  type FillBase,
  type SheetFill,
} from './sheetFill'

/** An answer that a sheet is getting or has got, for the screen. */
export interface Filling {
  readonly store: SheetStore
  /** The key of the sheet's title cell. */
  readonly title: string
  phase: 'thinking' | 'writing' | 'over'
  /** The cell that grows at the moment. */
  cell: string
  /** How it ended, in words. */
  message: string
  /** How many cells kept what somebody wrote there meanwhile. */
  held: number
  stop: () => void
  readonly fill: SheetFill
  /** Part of a run, which shows its own progress. */
  readonly isStep: boolean
  /** The page shows where the AI writes. */
  readonly follows: boolean
  /** Nobody asked for it. */
  readonly byItself: boolean
  /** Whether its page is in front. */
  readonly isHere: () => boolean
}

/** The sheet that is written into. */
export interface FillPlace {
  store: SheetStore
  sheet: Sheet
  /** Whose document it is. */
  owner: string
}

export interface FillRequest extends FillPlace {
  prompt: string
  /** How the relay streams it. */
  model?: string
  /** Part of a run, whose price was told and which shows its own progress. */
  isStep?: boolean
  /** By default the page shows where the AI writes. */
  follows?: boolean
  /** By default the answer is an outline, laid out by the kind of the sheet. */
  read?: AnswerReader
  /** Lays the outline out as a chain whatever kind the sheet has. */
  chain?: boolean
  /** By default the answer may replace everything that stands in the sheet now. */
  base?: FillBase
  /** The old content goes where the new one leaves cells empty. */
  clears?: boolean
}

const LONGEST_SILENCE = 300_000
/** Cells are drawn a few times a second: as calm to watch as each sign, and light on the phone. */
const PAUSE = 250

const fillings = shallowReactive(new Set<Filling>())

/** What the AI does in a sheet, or did last. */
export function fillingOf(store: SheetStore, title: string): Filling | undefined {
  for (const one of fillings) if (one.store === store && one.title === title) return one
  return undefined
}

export const closeFilling = (filling: Filling) => fillings.delete(filling)

/** The sheets that an answer is on its way to: a second one would write between its lines. */
const claims = new WeakMap<SheetStore, Set<string>>()

const messages: Partial<Record<PaidAnswer['ending'], string>> = {
  done: 'AI写好了',
  stopped: '已停止',
}

export const isFilling = () =>
  [...fillings].some((one) => one.phase !== 'over' && !one.byItself && one.isHere())

/**
 * Lets the AI write into sheets, one answer at a time. What is under way ends with the page. Nobody
 * asked for an answer that comes `byItself`.
 */
export function useFill(byItself = false) {
  const answers = usePaidAnswer({ byItself })
  const own = new Set<Filling>()
  let isGone = false
  if (getCurrentScope()) {
    onScopeDispose(() => {
      isGone = true
      own.forEach(closeFilling)
    })
  }

  /** Writes into a sheet what `read` makes of an answer; nobody sees it before `show`. */
  function newFilling(request: Omit<FillRequest, 'prompt'>, read: AnswerReader): Filling {
    const { store, sheet, owner, base, isStep = false, follows = true } = request
    const isLocked = (html: string) => hasOthersPrivate(html, session.uid, owner)
    return shallowReactive({
      store,
      title: sheet.title.key,
      phase: 'thinking',
      cell: '',
      message: '',
      held: 0,
      stop: answers.stop,
      fill: sheetFill(store, sheet, read, base, isLocked),
      isStep,
      follows,
      byItself,
      isHere: rememberPlace(),
    })
  }

  function show(filling: Filling) {
    // Who writes is interrupted neither by an answer of its own accord nor by the next step of a run.
    if (!byItself && !filling.isStep) closeOpenCell()
    const earlier = fillingOf(filling.store, filling.title)
    if (earlier) closeFilling(earlier)
    fillings.add(filling)
    own.add(filling)
  }

  /** Lays ready texts into a sheet; they are taken back like an answer. */
  function put(place: FillPlace, texts: CellTexts, message = '填好了') {
    const filling = newFilling(place, () => texts)
    filling.fill.add('')
    filling.phase = 'over'
    filling.message = message
    show(filling)
  }

  async function write(request: FillRequest): Promise<PaidAnswer['ending'] | 'unread'> {
    const { sheet, chain, read = outlineReader(sheet, chain) } = request
    // A prompt that took its time may come when the page has gone.
    if (isGone || answers.running.size) return 'unasked'
    const filling = newFilling(request, read)
    const writing = filling.fill
    const take = (words: string) => {
      filling.phase = 'writing'
      filling.cell = writing.add(words) || filling.cell
      filling.held = writing.held.size
    }
    const { ending, text } = await answers.ask({
      messages: request.prompt,
      model: request.model,
      busyTime: LONGEST_SILENCE,
      isPriceShown: filling.isStep,
      onOrdered() {
        show(filling)
        // What others wrote since this phone last heard of them stays as well.
        void request.store.refresh?.().catch(() => {})
      },
      pause: PAUSE,
      onText: take,
      onFail: (message) => (filling.message = message),
    })
    // The last line has no end of its own.
    if (ending === 'done') take('\n')
    if (ending === 'done' && request.clears && writing.changed.length) writing.clearRest()

    filling.phase = 'over'
    filling.cell = ''
    filling.message ||= messages[ending] ?? ''
    if (ending !== 'done' && writing.changed.length) filling.message += '\n写好的都在'
    if (ending === 'done' && !request.read && isCut(sheet, text, chain))
      filling.message += '\n表格放不下的没有写'
    if (ending !== 'done' || request.read || (text.includes('##') && writing.isRead)) return ending
    // Something else than a sheet came: it was paid for, so it can at least be read.
    closeFilling(filling)
    void handRests().then(() => confirmed({ title: 'AI的回答', content: text, showCancel: false }))
    return 'unread'
  }

  /** Never rejects. Whatever arrived stays in the sheet, and can be taken back as a whole. */
  async function fill(request: FillRequest) {
    const { store, sheet } = request
    const claimed = claims.get(store) ?? new Set()
    claims.set(store, claimed)
    const { key } = sheet.title
    if (claimed.has(key)) {
      toast('AI正在写这张表')
      return 'unasked'
    }
    claimed.add(key)
    return write(request).finally(() => claimed.delete(key))
  }

  return { fill, put, stop: answers.stop, isAsking: answers.isAsking }
}
