import { reactive, ref, shallowRef } from 'vue'
import { store } from '@/session/store'
import { askAssistant } from './askAssistant'
import { emptyState, type TalkState } from './flowSession'
import { flowTables, type FlowTables } from './flowTables'
import { keepTalk, type TalkStart } from './keepTalk'
import { talkMessages } from './talkMessages'

/**
 * One conversation, without a screen. An answer under way goes on whatever is on the screen, and is kept
 * when it is whole. Each word is in the phone's journal before it shows.
 */
export function createConversation(start: TalkStart) {
  const { mode } = start
  const state = reactive(start.state ?? emptyState()) as TalkState
  const keeper = keepTalk(start, state, () => tables)
  const tables: FlowTables = flowTables(start.tables ?? [], {
    uid: store.uid,
    changed: keeper.changed,
  })
  const groups = shallowRef<readonly unknown[]>(tables.store.groups)
  tables.store.listen(() => (groups.value = tables.store.groups))
  // The steps of a way of thinking go on with its sheets.
  const isFixed = mode.config.worktype === 'aithinkmode'
  const messages = talkMessages(state, keeper, isFixed ? tables.clear : tables.remove)
  return {
    mode,
    state,
    tables,
    /** Changes with every cell, for those who show them. */
    groups,
    /** The moves that the mode itself offers stand below the last message. */
    showGuide: ref(false),
    ...keeper,
    ...messages,
    ...askAssistant(mode, state, tables, messages, keeper),
  }
}

export type Conversation = ReturnType<typeof createConversation>
