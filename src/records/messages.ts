import { answered, isNone, isOk } from '@/backend/answers'
import {
  cmsArticlesV3,
  initExtFields,
  newsExtFieldList,
  newsExtFieldSet,
  type CellField,
  type Id,
} from '@/backend/operations'
import { $showModal, Cancelled } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { openPage, openTarget } from '@/platform/pages'
import { createPlayer } from '@/platform/player'
import { notifyPhone } from '@/platform/system'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { oneByOne } from '@/text/oneByOne'
import { parseStored } from '@/text/storedText'
import { newRecord } from './newRecord'

// Members of an organisation tell each other things. Each has an inbox there: an article named after
// the user's id, with one keyed value for each message.

/** What a message's value holds. */
interface Envelope {
  isRead: boolean
  isShow: boolean
  /** Kind, value, text and page, with "|" between them. */
  data: string
}

export interface StoredMessage extends Omit<CellField, 'content'> {
  content: Envelope
  /** The inbox it lies in. */
  newsId: Id
}

export interface InboxMessage {
  key: string
  value: string
  txt: string
  url: string
  item: StoredMessage
  token: string
}

const titles: Record<string, string> = {
  '@': '工作协同',
  joinitem: '项目通知',
  joinitem2: '项目通知',
  remove: '项目通知',
  shop: '产品交易',
  jointhink: '工作沟通',
}
export const translateMsgTitle = (key: string) => titles[key] ?? ''

/** The text of a message; its parts can't break out of their place. */
export const messageText = (key: string, value: string, txt: string, url: string) =>
  [key, value, txt, url].map((part) => part.replaceAll('|', '｜')).join('|')

interface Person {
  token: string
  uid: Id
}

const inbox = ({ token, uid }: Person) =>
  answered(
    cmsArticlesV3({
      token,
      categoryId: globalData.messageCategoryID,
      organizeId: globalData.homechat,
      title: String(uid),
      page: 1,
      pageSize: 100,
    }),
  )

let lastKey = 0
/** Messages are named after the moment they are sent at; no two of one phone after the same. */
const newKey = () => String((lastKey = Math.max(Date.now(), lastKey + 1)))

/** Sends to a member of the current organisation; true when the message lies in the inbox. */
export const sendInboxMessage = ({
  token,
  uid,
  content,
}: Person & { content: string }): Promise<boolean> =>
  // One after the other, so that two first messages don't make two inboxes.
  oneByOne(`inbox|${uid}`, async () => {
    const organizeId = globalData.homechat
    const k = newKey()
    const envelope: Envelope = { isRead: false, isShow: true, data: content }
    const field = { k, content: JSON.stringify(envelope) }
    const found = await inbox({ token, uid })
    if (isOk(found)) {
      const newsId = found.data.result[0]!.id
      const form = { token, organizeId, newsId, ...field, version: 0 }
      return isOk(await answered(newsExtFieldSet(form)))
    }
    if (!isNone(found)) return false
    const categoryId = globalData.messageCategoryID
    const box = { categoryId, title: String(uid), descript: '消息' }
    const made = await newRecord({ isDraft: false, organizeId }, box, token)
    if (!isOk(made)) return false
    const form = { token, organizeId, newsId: made.data.id, content: JSON.stringify([field]) }
    return isOk(await answered(initExtFields(form)))
  })

/** The user's inbox in the current organisation; 0 when there is none. */
export async function getMsgArticleId(person: Person): Promise<Id> {
  const found = await inbox(person)
  return isOk(found) ? found.data.result[0]!.id : 0
}

/** The messages to show; undefined when they can't be read. */
export async function getMessage(person: Person): Promise<StoredMessage[] | undefined> {
  const newsId = await getMsgArticleId(person)
  if (!newsId) return []
  const list = await answered(newsExtFieldList(person.token, globalData.homechat, newsId))
  if (isNone(list)) return []
  if (!isOk(list)) return undefined
  return list.data.extFields.flatMap((field) => {
    const content = parseStored<Partial<Envelope>>(field.content)
    // All members write here: what is no message must not keep the others from being told.
    return content?.isShow && typeof content.data === 'string'
      ? [{ ...field, content: content as Envelope, newsId }]
      : []
  })
}

export function haveReadThisMessage({ token, ...item }: StoredMessage & { token: string }) {
  const { newsId, k, version } = item
  const content = JSON.stringify({ ...item.content, isRead: true })
  const organizeId = globalData.homechat
  return answered(newsExtFieldSet({ token, organizeId, newsId, k, content, version }))
}

export const playSound = () => void createPlayer('/static/sound/message.wav').play()

/** Where a message leads; one about joining is answered among the messages. */
function openMessage({ key, url }: InboxMessage) {
  if (key === 'joinitem') openPage('/pages/message/index')
  else openTarget(url)
}

/** False when it wasn't answered: another question took its place, or somebody else signed in. */
export async function MessagePopUp(message: InboxMessage): Promise<boolean> {
  await handRests()
  if (message.token !== store.token) return false
  const question = $showModal({
    title: translateMsgTitle(message.key),
    content: message.txt,
    confirmText: '去处理',
    cancelText: '知道了',
  })
  const answer = await question.then(
    () => 'open' as const,
    (error: unknown) => (error instanceof Cancelled ? error.how : 'back'),
  )
  if (answer === 'open') openMessage(message)
  return answer !== 'back'
}

/** Tells of one message: by the phone's notices, or in the app where those are refused. */
export async function sendPushMessage(message: InboxMessage) {
  playSound()
  const title = translateMsgTitle(message.key)
  const isTold = await notifyPhone(title, message.txt, () => openMessage(message))
  if (isTold || (await MessagePopUp(message)))
    await haveReadThisMessage({ ...message.item, token: message.token })
}

/** So many messages of one person are told at a time: a hundred would keep the phone from its owner. */
const MOST_OF_ONE = 3

function newestOfEach(messages: StoredMessage[]): StoredMessage[] {
  const counts = new Map<Id | undefined, number>()
  const isTold = ({ uidLast }: StoredMessage) => {
    const count = (counts.get(uidLast) ?? 0) + 1
    counts.set(uidLast, count)
    return count <= MOST_OF_ONE
  }
  return messages.toReversed().filter(isTold).toReversed()
}

/** Tells of what is unread and later than both times, one after the other. */
export async function processMessage(
  list: StoredMessage[],
  after: number,
  alsoAfter: number,
  token: string,
  tell = sendPushMessage,
) {
  const isNew = ({ k, content: { isShow, isRead } }: StoredMessage) =>
    Number(k) > Math.max(after, alsoAfter) && isShow && !isRead
  for (const item of newestOfEach(list.filter(isNew))) {
    const { data } = item.content
    const [key = '', value = '', txt = '', url = ''] = data.split('|')
    await tell({ key, value, txt, url, item, token })
  }
}

/** Tells the user what reached their inbox in the current organisation and wasn't told yet. */
export const deliverMessages = () =>
  // One look after the other, so that nothing is told twice.
  oneByOne('messages', async () => {
    const { token, uid } = store
    if (!token) return
    const list = await getMessage({ token, uid })
    if (list && token === store.token) await processMessage(list, 0, 0, token)
  })
