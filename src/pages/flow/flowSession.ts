// How a conversation is stored: the content of its article.
import type { Id } from '@/backend/operations'
import type { AssistantQuestion } from '@/ai/answerServices'
import type { StoredGroups } from '@/sheets/core/contentGroups'
import { uuid } from '@/text/ids'
import { parseStored } from '@/text/storedText'
import { pathTo, START, type FlowStep, type Position, type StepRoot } from './flowSteps'

/** A next step that the person can tap; `action` names what it does. */
export interface Move {
  guide: string
  action?: string
  data?: Record<string, unknown>
  bold?: boolean
}

/** What messages hold that are more than a text. */
export interface MessageContents {
  image: {
    url?: string
    b64_json?: string
    /** Whose card it is, or "chat" for a plain picture. */
    type?: string
    /** The card is drawn: `url` is its picture. */
    haveCard?: boolean
    item?: { cateId?: Id; pic?: string; title?: string }
    words?: string
  }
  /** The steps themselves are stored with it for other readers. */
  steps: { title?: string }
  afterGuide: { type: 'afterGuide'; afterGuideList: Move[] }
  gameRadar: { type: string; gameName: string; keyWords: string; customTextKey?: string }
  link: { title: string; link: string }
  article: { type?: string; id: Id; cateId: Id }
  aiproduction: { title?: string; words?: string }
}

interface Frame {
  /** Tells messages apart however the list changes. */
  id: string
  role: 'ai' | 'my'
  my?: boolean
  fold?: boolean
  /** Follows the content, and isn't certain yet. */
  onlineContent?: string
  title?: string
  /** "partSummary", "allSummary": the words before it are summed up. */
  subType?: string
  /** The table that it shows. */
  tablesData?: string
  /** Tokens and points of an answer. */
  usage?: number
  points?: number
  /** A remark that goes when the person talks on. */
  isPassing?: boolean
}

type Spoken = { type: 'chat' | 'think'; content: string }
type Shown = {
  [Kind in keyof MessageContents]: { type: Kind; content: MessageContents[Kind] }
}[keyof MessageContents]
export type FlowMessage = Frame & (Spoken | Shown)
export type NewMessage = Omit<Frame, 'id' | 'my'> & (Spoken | Shown)

/** A question that is being answered, and where its answer goes. */
export interface Asking extends AssistantQuestion {
  /** "none": the answer is for the conversation itself. */
  into: 'talk' | 'table' | 'none'
  /** What follows: the step's own end, a game that was looked for, or nothing. */
  ends?: 'step' | 'game'
  /** The bubble and the table that it flows into, once they are there. */
  message?: string
  table?: string
  subType?: string
  /** The person has heard enough of it. */
  isStopped?: boolean
}

interface Usage {
  total_usage: number
  type: string
  thinkId: Id
}

/** What the page shows and the article keeps. */
export interface TalkState {
  messages: FlowMessage[]
  root: StepRoot | undefined
  position: Position
  /** The next words begin the step; later ones answer it. */
  isOpening: boolean | undefined
  curTaskCompleted: boolean
  asking: Asking | undefined
  /** An answer that didn't come, and why; it can be asked for again. */
  failed: { asking: Asking; message: string } | undefined
  /** By what each assistant remembers the conversation. */
  conversations: Record<string, string>
  usage: Usage
  /** Where the card game stands, or how many texts a way of thinking has got. */
  stage: number
  cards: number
  /** What was said last in a way of thinking: its prompts begin with it. */
  intro: string
}

export const emptyState = (): TalkState => ({
  messages: [],
  root: undefined,
  position: START,
  isOpening: true,
  curTaskCompleted: false,
  asking: undefined,
  failed: undefined,
  conversations: {},
  usage: { total_usage: 0, type: 'coze', thinkId: 0 },
  stage: 0,
  cards: 0,
  intro: '',
})

/** The four numbers under which a stored step names its place. */
const places = ['moduleIndex', 'itemIndex', 'subItemIndex', 'subSubItemIndex'] as const
type StoredPosition = Partial<Record<(typeof places)[number], number>>

interface StoredSession {
  messages?: FlowMessage[]
  tablesData?: StoredGroups
  thinkMode?: string
  aiWorkType?: string
  curTableIndex?: number
  curTableColIndex?: number
  curTaskModuleIndex?: number
  curTaskItemIndex?: number
  curTaskCompleted?: boolean
  curTaskItem?: (FlowStep & { task?: StoredPosition }) | null
  stepTaskList?: StepRoot | object
  coze_conversation_id2?: string
  ai_usage?: Usage
  isOpening?: boolean
  asking?: Asking
  failed?: TalkState['failed']
  conversations?: Record<string, string>
  stage?: number
  cards?: number
  intro?: string
}

const writePosition = (position: Position): StoredPosition =>
  Object.fromEntries(places.map((name, at) => [name, position[at]!]))

/** The step that is on, with the way to it. */
function writeCurrent(root: StepRoot, position: Position): StoredSession['curTaskItem'] {
  const path = pathTo(root, position)
  const step = path.at(-1)
  if (!step) return null
  const taskPath = path.map(({ title }, at) => ({ index: position[at]!, title, level: at + 1 }))
  const way = { moduleTitle: path[0]!.title, taskPath, currentLevel: path.length }
  return { ...step, task: { ...writePosition(position), ...way } }
}

/** What the list of steps shows of them. */
const listed = (steps: readonly FlowStep[]): object[] =>
  steps.map(({ type, title, cateId, completed, fold, children }) => {
    const row = { type, title, cateId, completed, fold }
    return children ? { ...row, children: listed(children) } : row
  })

/** Every field is there each time, whoever reads it. */
export function writeSession(
  state: TalkState,
  tables: StoredGroups,
  place: readonly [table: number, column: number],
  mode: { key: string; worktype: string; thinkmode: string },
): StoredSession {
  const { root, position, usage, messages, ...more } = state
  const list = root && { children: listed(root.children), ...writePosition(position) }
  return {
    messages: messages.map((message) =>
      message.type === 'steps' ? { ...message, content: { ...message.content, ...list } } : message,
    ),
    tablesData: tables,
    thinkMode: mode.thinkmode,
    aiWorkType: mode.worktype,
    curTableIndex: place[0],
    curTableColIndex: place[1],
    curTaskModuleIndex: position[0],
    curTaskItemIndex: position[1],
    curTaskCompleted: more.curTaskCompleted,
    curTaskItem: root ? writeCurrent(root, position) : null,
    stepTaskList: root ? { ...root, ...writePosition(position) } : {},
    coze_conversation_id2: more.conversations[mode.key] ?? '',
    ai_usage: usage,
    isOpening: more.isOpening,
    asking: more.asking,
    failed: more.failed,
    conversations: more.conversations,
    stage: more.stage,
    cards: more.cards,
    intro: more.intro,
  }
}

const numberOf = (value: unknown) => (Number.isSafeInteger(value) ? (value as number) : 0)

/** Reads a stored conversation; undefined when the text holds none. `key` is that of the mode's assistant. */
export function readSession(
  text: unknown,
  key: string,
): { state: TalkState; tables: StoredGroups } | undefined {
  const stored = parseStored<StoredSession>(text)
  if (!stored || typeof stored !== 'object' || !Array.isArray(stored.messages)) return undefined
  const at = [numberOf(stored.curTaskModuleIndex), numberOf(stored.curTaskItemIndex)]
  const task = stored.curTaskItem?.task ?? {}
  // The deeper numbers count only where they still belong to the step.
  const isDeep = task.moduleIndex === at[0] && task.itemIndex === at[1]
  const known = stored.coze_conversation_id2
  const state = emptyState()
  Object.assign(state, {
    messages: stored.messages
      // The steps are known without what is stored in their list; other messages are nothing without it.
      .filter((message) => message?.type === 'steps' || message?.content !== undefined)
      .map((message) => ({
        ...message,
        type: message.type || 'chat',
        id: message.id || uuid(),
        content: message.content ?? {},
      })),
    position: places.map((name, level) => at[level] ?? (isDeep ? numberOf(task[name]) : 0)),
    curTaskCompleted: !!stored.curTaskCompleted,
    isOpening: stored.isOpening,
    asking: stored.asking,
    failed: stored.failed,
    conversations: stored.conversations ?? (known ? { [key]: known } : {}),
    usage: stored.ai_usage ?? state.usage,
    stage: numberOf(stored.stage),
    cards: numberOf(stored.cards),
    intro: stored.intro ?? '',
  })
  const steps = stored.stepTaskList
  if (steps && 'children' in steps && Array.isArray(steps.children)) state.root = steps
  const tables = Array.isArray(stored.tablesData) ? stored.tablesData : []
  return { state, tables }
}

/** Names that each phone gives by itself to messages, tables and cells. */
const ownNames = /"(?:id|uuid|k|tablesData|gameLine|gameRadar)":"[^"]*"|"messages":\["[^\]]*\]/g

/** Whether two phones have written down the same. */
export const isSameTalk = (one: string, other: string) =>
  one.replace(ownNames, '') === other.replace(ownNames, '')
