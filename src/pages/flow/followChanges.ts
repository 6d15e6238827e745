// What was said or answered is known in three places: its message, its table and the step that it belongs to.
// People change and delete what they see; the others follow.
import { textMark } from '@/records/talkArticle'
import type { FlowMessage, TalkState } from './flowSession'
import type { FlowStep } from './flowSteps'
import type { FlowTables } from './flowTables'
import { isMine, plainWords } from './messageText'

type Tables = Pick<FlowTables, 'textOf'>

/** What a message says now. */
export const standingWords = (message: FlowMessage, tables: Tables) =>
  message.tablesData ? tables.textOf(message.tablesData) : plainWords(message)

const wordsIn = (messages: readonly FlowMessage[], tables: Tables) =>
  messages.flatMap((message) => standingWords(message, tables) || []).join('\n')

/** Notes which messages show a text that a step keeps. */
export function noteShown(
  step: FlowStep,
  text: string,
  messages: readonly FlowMessage[],
  tables: Tables,
) {
  if (!messages.length) return
  const note = { text: textMark(text), shown: textMark(wordsIn(messages, tables)) }
  step.shown = [...(step.shown ?? []), { ...note, messages: messages.map(({ id }) => id) }]
}

/** Puts other words in place of a text, once in each list that has it; what a game counts on stays in order. */
function replaceText(past: unknown, mark: string, words: string): void {
  if (typeof past !== 'object' || past === null) return
  const entries = Object.entries(past)
  const found = entries.find(([, text]) => typeof text === 'string' && textMark(text) === mark)
  if (found) Object.assign(past, { [found[0]]: words })
  else for (const [, inner] of entries) replaceText(inner, mark, words)
}

function followIn(steps: readonly FlowStep[], state: TalkState, tables: Tables): void {
  for (const { shown = [], records, history, children = [] } of steps) {
    for (const one of shown) {
      const standing = state.messages.filter(({ id }) => one.messages.includes(id))
      const words = wordsIn(standing, tables)
      const mark = textMark(words)
      if (mark === one.shown) continue
      for (const past of [records, history]) replaceText(past, one.text, words)
      one.text = one.shown = mark
    }
    followIn(children, state, tables)
  }
}

/** No later question, and nobody who reads the conversation, gets words that were changed or taken back. */
export function followChanges(state: TalkState, tables: Tables): void {
  for (const message of state.messages) {
    if (message.type === 'think' && isMine(message))
      message.content = standingWords(message, tables)
  }
  followIn(state.root?.children ?? [], state, tables)
}
