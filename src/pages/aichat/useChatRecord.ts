import { toRaw } from 'vue'
import { chatTitle, reopened, type AiChatMessage } from '@/ai/chatTurns'
import { answered, isOk, isUndecided, showRefusal, type ApiResponse } from '@/backend/answers'
import { keptCall, sendKept } from '@/backend/keptCall'
import { cmsArticleDetail, type Id } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { emptyAddress } from '@/records/createDocument'
import type { NewRecord } from '@/records/newRecord'
import { changesSaved, hold, type Change } from '@/records/rewrite'
import { textMark, writeTalk, type TalkPlace } from '@/records/talkArticle'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { uuid } from '@/text/ids'
import { parseStored, writeStored } from '@/text/storedText'

const RETRY = 5000
/** The mark of a conversation's article. */
const CHAT = 'aichat'

const readMessages = (content: string) => {
  const messages = parseStored(content)
  return Array.isArray(messages) ? reopened(messages as AiChatMessage[]) : undefined
}

interface Sent {
  place: TalkPlace
  form: Change & { content: string }
  first: NewRecord & { once: string }
}

/** What is said waits on the phone until it is stored, also for the next visit. Answers with its place. */
const sendTalk = keptCall<Sent>(
  'chat',
  async (_, { place, form, first }) => {
    const answer = await writeTalk(place, form, first)
    return isOk(answer) ? { ...answer, data: place } : answer
  },
  { isWhole: true },
)

/** A conversation as this phone keeps it. */
interface Talk {
  place: TalkPlace
  /** Names it until it has an article, so that a lost answer makes no second one. */
  once: string
  owner: string
  topic: string
  messages: AiChatMessage[]
  isFull: boolean
  isOutdated: boolean
  isTold: boolean
  writing?: Promise<void>
}

const newTalk = (more: Partial<Talk> = {}): Talk => ({
  place: { id: 0, known: [] },
  once: uuid(24),
  owner: '',
  topic: '',
  messages: [],
  isFull: false,
  isOutdated: false,
  isTold: false,
  ...more,
})

/**
 * The conversations of this visit by their articles. Pages that show the same one add to one list: an
 * answer goes on after its page was closed, and nobody may overtake it.
 */
const talks = new Map<string, Talk>()
const talkOf = (id: Id) => talks.get(String(id))

/**
 * Keeps one conversation as a private article of the user: made by the first save, then rewritten.
 * When the same conversation went on elsewhere meanwhile, this one becomes an article of its own.
 * `made` hears the id of each new article.
 */
export function useChatRecord(isFull: () => boolean, made: (id: Id) => void) {
  let talk = newTalk()
  /** The list that this page added to last. */
  let shown: AiChatMessage[] | undefined

  async function write(one: Talk): Promise<ApiResponse> {
    const { place, messages } = one
    const form = {
      categoryId: globalData.aichatCID,
      title: chatTitle(messages, one.topic),
      content: writeStored(messages),
      status2: Number(one.isFull),
      descript: CHAT,
    }
    const { id, known } = place
    const first = { keywords: 'AI对话记录', address: emptyAddress(), once: one.once }
    // Its answer may be lost: the text counts as stored from now on.
    place.known = [...new Set([...known, textMark(form.content)])]
    const answer = await sendTalk(id || one.once, { place: { id, known }, form, first })
    if (isOk(answer)) Object.assign(place, answer.data)
    if (place.id !== id) {
      talks.set(String(place.id), one)
      if (one === talk) made(place.id)
    }
    return answer
  }

  /** One write at a time, so that a conversation never becomes two articles. */
  async function writeAll(one: Talk) {
    while (one.isOutdated && store.uid === one.owner) {
      one.isOutdated = false
      const answer = await write(one)
      if (isUndecided(answer)) {
        if (!one.isTold) toast('对话还没有保存，网络恢复后会自动保存')
        setTimeout(() => void keep(one), RETRY)
      } else if (!isOk(answer)) showRefusal(answer)
      one.isTold = isUndecided(answer)
    }
    one.writing = undefined
  }

  function keep(one: Talk) {
    one.owner ||= store.uid
    one.isOutdated = true
    return (one.writing ??= writeAll(one))
  }

  function save(list: AiChatMessage[]) {
    const messages = toRaw(list)
    // Another page has cleared it meanwhile.
    if (messages === shown && messages !== talk.messages) return
    shown = talk.messages = messages
    talk.isFull = isFull()
    return keep(talk)
  }

  function show(one: Talk) {
    talk = one
    shown = one.messages
    return { messages: one.messages, isFull: one.isFull }
  }

  /** The stored conversation, unless it can't be read or is no longer wanted; it is continued from now on. */
  async function load(id: Id, isWanted = (_content: string) => true) {
    if (sendTalk.waiting(id)) await sendKept()
    await changesSaved() // the page below may still be storing its last answer
    const answer = await answered(cmsArticleDetail(id, store.token))
    if (!isOk(answer) || !isWanted(answer.data.info.content)) return undefined
    const { uid, descript, content, status2 } = answer.data.info
    // What is said here is written there: a link may name a diary, or a stranger's article.
    if (String(uid) !== store.uid || descript !== CHAT) return undefined
    const mark = textMark(content)
    const live = talkOf(id)
    if (live?.place.known.includes(mark)) return show(live)
    const messages = readMessages(content)
    if (!messages) return undefined
    hold(answer.data)
    const read = newTalk({ place: { id, known: [mark] }, messages, isFull: status2 === 1 })
    talks.set(String(id), read)
    return show(read)
  }

  /** What came to the conversation elsewhere, for a page that returns to it and can still show it. */
  async function loadGrown(canShow: () => boolean) {
    const { place, writing } = talk
    if (!place.id || !canShow()) return undefined
    const isStored = !writing && place.known.length < 2
    const live = talkOf(place.id)
    const isChanged = live && (live.messages !== shown || live.isFull !== isFull())
    if (isChanged && (live === talk || isStored)) return show(live)
    if (!isStored) return undefined
    const { id, known } = place
    // What was written here since is newer than what is read.
    const isNews = (content: string) =>
      textMark(content) !== known[0] && place.known === known && !talk.writing && canShow()
    return load(id, isNews)
  }

  return { save, load, loadGrown, setTopic: (topic: string) => (talk.topic = topic) }
}
