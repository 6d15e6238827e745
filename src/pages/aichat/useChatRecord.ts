import { chatTitle, type AiChatMessage } from '@/ai/conversation'
import { answered, isOk, NO_ANSWER, showRefusal, type ApiResponse } from '@/backend/answers'
import { cmsArticleDetail, type Id } from '@/backend/operations'
import { toast } from '@/platform/dialogs'
import { emptyAddress } from '@/records/createDocument'
import { changesSaved, hold } from '@/records/rewrite'
import { textMark, writeTalk, type TalkPlace } from '@/records/talkArticle'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { parseStored, writeStored } from '@/text/storedText'

const RETRY = 5000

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
  let place: TalkPlace = { id: 0, known: [] }
  let zhuti = ''
  let owner = ''
  let latest: AiChatMessage[] = []

  async function write(): Promise<ApiResponse> {
    const form = {
      categoryId: globalData.aichatCID,
      title: chatTitle(latest, zhuti),
      content: writeStored(latest),
      status2: Number(isFull()),
      descript: 'aichat',
    }
    const { id } = place
    const answer = await writeTalk(place, form, {
      keywords: 'AI对话记录',
      address: emptyAddress(),
    })
    if (place.id !== id) made(place.id)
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
    hold(answer.data)
    place = { id, known: [textMark(answer.data.info.content)] }
    return { messages, isFull: answer.data.info.status2 === 1 }
  }

  /** What came to the conversation elsewhere, for a page that returns to it and can still show it. */
  async function loadGrown(canShow: () => boolean) {
    if (!place.id || writing || place.known.length > 1 || !canShow()) return undefined
    const { id, known } = place
    // What was written here since is newer than what is read.
    const isNews = (content: string) =>
      textMark(content) !== known[0] && place.known === known && !writing && canShow()
    return load(id, isNews)
  }

  return { save, load, loadGrown, setTopic: (topic: string) => (zhuti = topic) }
}
