import { chatTitle, type AiChatMessage } from '@/ai/conversation'
import { answered, isOk, NO_ANSWER, showRefusal, type ApiResponse } from '@/backend/answers'
import { cmsArticleDetail, type Id } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { emptyAddress } from '@/records/createDocument'
import { newRecord } from '@/records/newRecord'
import { changesSaved, hold, rewrite } from '@/records/rewrite'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { parseStored, writeStored } from '@/text/storedText'

const RETRY = 5000
const GONE = 404

const readMessages = (content: string) => {
  const messages = parseStored(content)
  return Array.isArray(messages) ? (messages as AiChatMessage[]) : undefined
}

/**
 * Keeps one conversation as a private article of the user: made by the first save, then rewritten.
 * When the same conversation went on elsewhere meanwhile, this one becomes an article of its own.
 * `made` hears the id of each new article.
 */
export function useChatRecord(isFull: () => boolean, made: (id: Id) => void) {
  let hisId: Id = 0
  let zhuti = ''
  let owner = ''
  let latest: AiChatMessage[] = []
  /** What the article held when it was last read or written here, then what nobody answered to. */
  let known: string[] = []

  async function write(): Promise<ApiResponse> {
    const form = {
      categoryId: globalData.aichatCID,
      title: chatTitle(latest, zhuti),
      content: writeStored(latest),
      status2: Number(isFull()),
      descript: 'aichat',
    }
    if (hisId) {
      const mine = [...known, form.content]
      let isForeign = false
      const answer = await rewrite(hisId, ({ info }) => {
        isForeign = !mine.includes(info.content)
        return isForeign ? undefined : form
      })
      if (!isForeign && answer.code !== GONE) {
        known = isOk(answer) ? [form.content] : mine.slice(-5)
        return answer
      }
    }
    const more = { keywords: 'AI对话记录', address: emptyAddress() }
    const answer = await newRecord('author', { ...form, ...more })
    if (isOk(answer)) {
      hisId = answer.data.id
      known = [form.content]
      made(hisId)
    }
    return answer
  }

  let writing: Promise<void> | undefined
  let isOutdated = false
  let isTold = false
  /** One write at a time, so that a conversation never becomes two articles. */
  async function writeAll() {
    while (isOutdated && store.uid === owner) {
      isOutdated = false
      const answer = await write()
      if (answer.code === NO_ANSWER) {
        if (!isTold) toast('对话还没有保存，网络恢复后会自动保存')
        setTimeout(() => void save(latest), RETRY)
      } else if (!isOk(answer)) showRefusal(answer)
      isTold = answer.code === NO_ANSWER
    }
    writing = undefined
  }

  function save(messages: AiChatMessage[]) {
    owner ||= store.uid
    latest = messages
    isOutdated = true
    return (writing ??= writeAll())
  }

  /** The stored conversation, unless it can't be read or is no longer wanted; it is continued from now on. */
  async function load(id: Id, isWanted = (_content: string) => true) {
    await changesSaved() // the page below may still be storing its last answer
    const answer = await answered(cmsArticleDetail(id, store.token))
    const messages = isOk(answer) ? readMessages(answer.data.info.content) : undefined
    if (!messages || !isWanted(answer.data.info.content)) return undefined
    hisId = id
    hold(answer.data)
    known = [answer.data.info.content]
    return { messages, isFull: answer.data.info.status2 === 1 }
  }

  /** What came to the conversation elsewhere, for a page that returns to it and can still show it. */
  async function loadGrown(canShow: () => boolean) {
    if (!hisId || writing || known.length > 1 || !canShow()) return undefined
    const before = known
    // What was written here since is newer than what is read.
    const isNews = (content: string) =>
      content !== before[0] && known === before && !writing && canShow()
    return load(hisId, isNews)
  }

  return { save, load, loadGrown, setTopic: (topic: string) => (zhuti = topic) }
}
