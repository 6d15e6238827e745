/*
 * Builds the functions that read, add, fold and remove the messages of one conversation, all
 * working on the shared `state.messages`. Additions end in `put`; `say`, `show` and `offer` only
 * shape the message for it. Those four and the two drops save nothing, so their callers must tell
 * the keeper, whereas `remove`, `fold` and `sayLineOf` do so themselves.
 */
import { isOwnService } from '@/ai/answerStream'
import { forgetWords } from '@/ai/forgetWords'
import { readPageText } from '@/backend/pageText'
import { confirmedLoss } from '@/platform/dialogs'
import { drawOne } from '@/text/draw'
import { uuid } from '@/text/ids'
import type { FlowMessage, MessageContents, Move, NewMessage, TalkState } from './flowSession'
import type { TalkKeeper } from './keepTalk'
import { isMine, plainWords } from './messageText'

const LINES_AFTER_WORDS = 1022

/** What stands in a conversation, and how something is added to it. */
export function talkMessages(
  state: TalkState,
  keeper: TalkKeeper,
  dropTable: (uuid: string) => unknown,
) {
  const find = (id: string | undefined) => state.messages.find((message) => message.id === id)

  function put(message: NewMessage): FlowMessage {
    const isBubble = message.role === 'my' && message.type === 'chat'
    // The id comes after the spread and replaces one that the message brought. A picture with role
    // 'my' gets no `my` flag, as its type isn't 'chat'.
    const added = { ...message, id: uuid(), ...(isBubble && { my: true }) }
    state.messages.push(added as FlowMessage)
    // Read back from the list: if the state is reactive, changes to the local object would go
    // unnoticed.
    return state.messages.at(-1)!
  }

  const say = (content: string, more: Partial<NewMessage> = {}) =>
    put({ role: 'ai', type: 'chat', content, ...more } as NewMessage)

  function show<Kind extends keyof MessageContents>(
    type: Kind,
    content: MessageContents[Kind],
    more: Partial<NewMessage> = {},
  ) {
    return put({ role: 'ai', type, content, ...more } as NewMessage)
  }

  // Callers can pass `condition && move`, since falsy entries fall out.
  const offer = (...moves: (Move | false | undefined)[]) =>
    show('afterGuide', { type: 'afterGuide', afterGuideList: moves.filter((move) => !!move) })

  /** What only led over to the next words goes when those come. */
  function dropPassing() {
    // Stops at the first message that isn't passing, so one further up stays.
    for (let last = state.messages.at(-1); last?.isPassing; last = state.messages.at(-1)) {
      state.messages.pop()
    }
  }

  /** Tables go with their messages: no summary and no later question has them. */
  function drop(isGone: (message: FlowMessage) => boolean) {
    // Gathered before the list is replaced, because their tables are still to be dropped.
    const gone = state.messages.filter(isGone)
    state.messages = state.messages.filter((message) => !gone.includes(message))
    for (const { tablesData } of gone) if (tablesData) dropTable(tablesData)
  }

  async function remove(id: string) {
    if (!(await confirmedLoss('确定要删除吗？'))) return
    // Looked up only after the answer, as the list can change while the dialog is open.
    const message = find(id)
    // Nobody asks again what was taken back.
    if (message === state.messages.findLast(isMine)) state.failed = undefined
    drop((one) => one === message)
    if (typeof message?.content === 'string' && message.content && isOwnService('dify')) {
      const { content } = message
      for (const known of Object.values(state.conversations)) void forgetWords(known, content)
    }
    // A table holds one sentence a line.
    if (message && isMine(message)) keeper.untitle(plainWords(message).split('\n')[0]!)
    keeper.began()
    keeper.keepNow()
  }

  function fold(message: FlowMessage) {
    message.fold = !message.fold
    keeper.saveSoon()
  }

  /** One of the lines that editors keep under a key. */
  async function sayLineOf(page: number, more: Partial<NewMessage> = {}) {
    // A failed read counts as an empty page, which leaves no lines to draw from.
    const lines = (await readPageText(page).catch(() => ''))
      .split('\n')
      .filter((line) => line.trim())
    const line = drawOne(lines)
    if (line) say(line.trim(), more)
    keeper.began()
    keeper.saveSoon()
  }

  return {
    find,
    put,
    say,
    show,
    offer,
    dropPassing,
    drop,
    remove,
    fold,
    sayLineOf,
    sayAfterWords: () => sayLineOf(LINES_AFTER_WORDS, { isPassing: true }),
  }
}

export type TalkMessages = ReturnType<typeof talkMessages>
