import { entriesOf } from '@/documents/projectTemplate'
import { useAiRun } from '@/documents/useAiRun'
import { store as session } from '@/session/store'
import { textToHtml } from '@/text/html'
import type { SheetGroup } from '@/records/modeTemplate'
import type { StoredGroups } from '@/sheets/core/contentGroups'
import { processAllSwitch } from './allSwitch'
import type { Conversation } from './conversation'
import { generateShortUUID } from './flowTables'
import { isMine, plainWords } from './messageText'

/** What the person says in each step stands in the sheet of this group, column by column. */
const SAID = 7

const paragraph = (words: string) => `<p>${textToHtml(words)}</p>`

/** All sheets of a way of thinking, each with a name by which messages show it. */
export const thinkTables = (groups: readonly SheetGroup[]): StoredGroups =>
  processAllSwitch(groups.slice(0, 1)).flatMap(({ data }) =>
    data.map((sheets) =>
      sheets.map((sheet) => ({ ...(sheet as object), uuid: generateShortUUID() })),
    ),
  )

/** A document's steps in a conversation: each typed text begins the next one, whose sheet the AI fills. */
export function createThinkMode(talk: Conversation) {
  const { mode, state, tables, title, put, keepNow } = talk
  const groups = () => tables.store.groups
  const run = useAiRun({
    modeId: () => mode.id,
    store: () => tables.store,
    groups,
    owner: () => session.uid,
    about: () => {
      const thinkIntro = state.intro
      return { thinkTitle: title.value, thinkIntro, extJson: { thinkIntro } }
    },
    follows: () => false,
    show: () => {},
  })

  /** The sheet has these words, and those of earlier messages that nobody has taken back. */
  function note(words: string) {
    const sheet = groups()[SAID]?.[0]
    if (!sheet || !('columns' in sheet)) return
    const said = new Set(state.messages.filter(isMine).map((one) => paragraph(plainWords(one))))
    sheet.columns.forEach(({ flow: { key, html } }, at) => {
      const kept = html.replace(/<p>.*?<\/p>/g, (one) => (said.has(one) ? one : ''))
      const next = at === state.stage ? kept + paragraph(words) : kept
      if (next !== html) tables.store.edit(key, { html: next })
    })
  }

  return {
    async answer(words: string) {
      const steps = run.allAiSteps.value
      const at = Math.min(state.stage, steps.length - 1)
      const step = steps[at]
      if (!step) return
      note(words)
      state.intro = words
      const tablesData = String(groups()[step.group]?.[0]?.rest?.uuid ?? '')
      const { title } = entriesOf(mode.switch[0])[step.group] ?? {}
      // A table that a reload left half written goes on below the newest words.
      const others = state.messages.filter((message) => message.tablesData !== tablesData)
      const isNew = others.length === state.messages.length
      state.messages = others
      const { id } = put({ role: 'ai', type: 'think', content: '', title, tablesData })
      keepNow()
      const before = tables.textOf(tablesData)
      run.close()
      await talk.work(() => run.start(at), run.stop)
      // Where nothing was written, the next words begin the same step.
      if (tables.textOf(tablesData) !== before) state.stage += 1
      else if (isNew) {
        state.messages = state.messages.filter((message) => message.id !== id)
        talk.say('这一步还没有写出来。再说一句，我接着写。', { isPassing: true })
      } else if (run.state.value === 'idle' && at < steps.length - 1) {
        // Somebody keeps what a reload has left of it.
        state.stage += 1
        talk.say('这张表留着。再说一句，我写下一步。', { isPassing: true })
      }
      keepNow()
    },
  }
}
