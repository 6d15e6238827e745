import { isOk, showRefusal } from '@/backend/answers'
import { cmsArticleCreateV2, cmsArticleDetail, type Id } from '@/backend/operations'
import { chatTitle, type AiChatMessage } from '@/ai/conversation'
import { toast } from '@/platform/dialogs'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { parseStored, writeStored } from '@/text/storedText'

const RETRY = 5000

/** Keeps one conversation as a private article of the user: made by the first save, then rewritten. */
export function useChatRecord(isFull: () => boolean) {
  let hisId: Id = 0
  let zhuti = ''
  let latest: AiChatMessage[] = []
  let writing: Promise<void> | undefined
  let isOutdated = false

  async function write() {
    const { token } = store
    const form = {
      token,
      categoryId: globalData.aichatCID,
      title: chatTitle(latest, zhuti),
      content: writeStored(latest),
      status2: Number(isFull()),
      descript: 'aichat',
    }
    const answer = await cmsArticleCreateV2(
      hisId
        ? { ...form, id: hisId }
        : {
            ...form,
            keywords: 'AI对话记录',
            isDraft: true,
            address: JSON.stringify(Array.from({ length: 6 }, () => [0, ''])),
          },
    )
    if (isOk(answer)) hisId ||= answer.data.id
    else showRefusal(answer)
  }

  /** One write at a time, so that a conversation never becomes two records. */
  async function writeAll() {
    let isTold = false
    while (isOutdated && store.token) {
      isOutdated = false
      try {
        await write()
      } catch {
        isOutdated = true
        if (!isTold) toast('对话还没有保存，网络恢复后会自动保存')
        isTold = true
        await new Promise((done) => setTimeout(done, RETRY))
      }
    }
    writing = undefined
  }

  function save(messages: AiChatMessage[]) {
    latest = messages
    isOutdated = true
    return (writing ??= writeAll())
  }

  /** The stored conversation, which is continued from now on; undefined when it can't be read. */
  async function load(id: Id) {
    const answer = await cmsArticleDetail(id, store.token).catch(() => undefined)
    const messages = isOk(answer) && parseStored(answer!.data.info.content)
    if (!Array.isArray(messages)) return undefined
    hisId = id
    return { messages: messages as AiChatMessage[], isFull: answer!.data.info.status2 === 1 }
  }

  return { save, load, setTopic: (topic: string) => (zhuti = topic) }
}
