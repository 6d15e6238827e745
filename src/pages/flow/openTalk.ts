import { ref } from 'vue'
import { answered, isOk, isUndecided } from '@/backend/answers'
import { cmsArticleDetail, type Article, type Id } from '@/backend/operations'
import { readShareCopy } from '@/documents/shareCopy'
import { changesSaved, hold } from '@/records/rewrite'
import { parseAudio } from '@/records/audioLink'
import { textMark } from '@/records/talkArticle'
import { store } from '@/session/store'
import { modeIds } from '@/settings/catalogue'
import { uuid } from '@/text/ids'
import { createConversation } from './conversation'
import { findMode, type FlowMode } from './flowMode'
import { createGuide } from './guide'
import { articleOf, learnPlace, newestPlace, saveTalk } from './flowRecord'
import { readSession } from './flowSession'
import type { TalkStart } from './keepTalk'
import { takeCard } from './linkGame'
import { createSteps } from './steps'
import { moved, START } from './flowSteps'
import { thinkTables } from './thinkMode'
import { createWords } from './words'

export interface TalkLink {
  cateId: Id
  /** Its article. */
  id?: Id
  /** A copy that somebody shared for a while. */
  tempid?: Id
  /** The phone's name for it while it has no article. */
  talk?: string
}

function assemble(start: TalkStart & { isCopy?: boolean; asksFirst?: boolean }) {
  const talk = createConversation(start)
  const steps = createSteps(talk)
  const guide = createGuide(talk, steps)
  const words = createWords(talk, { step: steps.current, answer: guide.answer })
  let uses = 0
  const hasSpoken = talk.state.messages.some(({ role }) => role === 'my')
  talk.showGuide.value = hasSpoken && start.isMine && guide.texts.length > 0
  const view = {
    ...talk,
    name: uuid(),
    owner: store.uid,
    isAsking: ref(!!start.asksFirst),
    /** Begins at a step of the first level, with a question if there is one. */
    async startWith(step: number) {
      view.isAsking.value = false
      await steps.moveTo(moved(START, 0, step))
      const question = words.text.value.trim()
      if (question.length < 2) return
      talk.titleBy(question, 10)
      await words.send()
    },
    /** Somebody shared it for a while: it is only read. */
    isCopy: !!start.isCopy,
    steps,
    guide,
    words,
    open: () => void (uses += 1),
    /** Its answer goes on without a screen; speech and timers end with the last one. */
    close() {
      uses -= 1
      if (uses > 0) return
      words.leave()
      void talk.save()
    },
    isUsed: () => uses > 0,
  }
  return view
}

export type Talk = ReturnType<typeof assemble>

/** Conversations on a screen, or with an answer under way, so that whoever opens one finds it as it is. */
const live = new Set<Talk>()

function keepLive(talk: Talk): Talk {
  for (const one of live) if (!one.isUsed() && !one.isBusy.value) live.delete(one)
  live.add(talk)
  return talk
}

/** A new conversation of a mode; `key` is the phone's name for it. */
async function begin(mode: FlowMode, more: Partial<TalkStart> = {}): Promise<Talk> {
  const place = { id: 0, known: [] }
  const asksFirst = modeIds.asksFirst.includes(Number(mode.id))
  const { answer, answerpic, worktype } = mode.config
  const tables = worktype === 'aithinkmode' ? thinkTables(mode.switch) : []
  const talk = assemble({ mode, key: uuid(24), place, tables, isMine: true, asksFirst, ...more })
  talk.say(answer ?? '你好，我是AI全陪伴师。', { subType: 'partSummary' })
  if (answerpic) talk.show('image', { url: answerpic, type: 'chat' })
  await talk.steps.begin(!asksFirst)
  return talk
}

/** What couldn't be opened, in words for the person. */
export class NotOpened extends Error {}

const modes = new Map<string, Promise<FlowMode | undefined>>()
async function modeOf(cateId: Id): Promise<FlowMode> {
  const key = String(cateId)
  const reading = modes.get(key) ?? findMode(cateId)
  modes.set(key, reading)
  const mode = await reading
  if (mode) return mode
  modes.delete(key)
  throw new NotOpened('这个对话方式没有打开，请检查网络后重试')
}

function read(article: Pick<Article, 'content'>, mode: FlowMode) {
  const session = readSession(article.content, mode.config.key ?? '')
  if (!session) throw new NotOpened('这个对话的内容读不出来，它没有被改动')
  return session
}

/** The same for others: what its owner still waits for, or asked in vain, is none of their questions. */
function readOthers(article: Pick<Article, 'content'>, mode: FlowMode) {
  const session = read(article, mode)
  // The assistants know the whole talk of its owner: a reader begins one of their own.
  Object.assign(session.state, { conversations: {}, asking: undefined, failed: undefined })
  return session
}

/** A link may name a conversation alone, which knows its mode. */
async function modeIdOf({ cateId, id, tempid }: TalkLink): Promise<Id> {
  if (Number(cateId) || !(id || tempid)) return cateId
  const answer = await (id ? answered(cmsArticleDetail(id, store.token)) : readShareCopy(tempid!))
  if (!isOk(answer)) throw new NotOpened(answer.msg)
  return parseAudio(answer.data.info.audio).modeId
}

async function openCopy(id: Id, mode: FlowMode): Promise<Talk> {
  const answer = await readShareCopy(id)
  if (!isOk(answer)) throw new NotOpened(answer.msg)
  const { info } = answer.data
  const place = { id, known: [] }
  return assemble({
    mode,
    key: `copy-${id}`,
    place,
    title: info.title,
    isMine: false,
    isCopy: true,
    ...readOthers(info, mode),
  })
}

/** A conversation that waits on this phone goes before what the back end last heard of it. */
function openWaiting(
  key: string,
  mode: FlowMode,
  waiting = saveTalk.waiting(key),
): Talk | undefined {
  if (!waiting) return undefined
  const { place, form, first } = waiting
  const title = form.title ?? first.title
  return assemble({ mode, key, place, title, isMine: true, ...read(form, mode) })
}

async function openStored(id: Id, mode: FlowMode): Promise<Talk> {
  const key = String(id)
  // It may be on its way while the article is read.
  const left = saveTalk.waiting(key)
  await changesSaved()
  const answer = await answered(cmsArticleDetail(id, store.token))
  if (!isOk(answer)) {
    const waiting = isUndecided(answer) ? openWaiting(key, mode, left) : undefined
    if (waiting) return waiting
    throw new NotOpened(answer.msg)
  }
  const { info } = answer.data
  const isMine = String(info.uid) === store.uid
  const waiting = isMine ? openWaiting(key, mode, left) : undefined
  if (waiting) return waiting
  hold(answer.data)
  const place = { id, known: [textMark(info.content)] }
  learnPlace(place)
  const shared = { mode, key, place, title: info.title, isMine, isOpen: !info.isDraft }
  // Made empty, for instance from a cell. Other documents have their words elsewhere.
  const isEmpty = ['', 'think'].includes(info.content.replace(/<[^>]*>/g, '').trim())
  if (isEmpty && parseAudio(info.audio).kind === 'flow') return begin(mode, shared)
  return assemble({ ...shared, ...(isMine ? read : readOthers)(info, mode) })
}

/** Whether another phone went on with a conversation that rests here. */
export async function hasGrown({ isMine, place, key, isBusy, words }: Talk): Promise<boolean> {
  const rests = () => !isBusy.value && !words.isSpeaking.value && !saveTalk.waiting(key.value)
  if (!isMine || !place.id || !rests()) return false
  const answer = await answered(cmsArticleDetail(place.id, store.token))
  const { known } = newestPlace(key.value, place)
  return isOk(answer) && rests() && !known.includes(textMark(answer.data.info.content))
}

/** Opens the conversation that a link names, or begins one. Throws `NotOpened`. */
export async function openTalk(link: TalkLink): Promise<Talk> {
  const { id, tempid, talk } = link
  // Stored conversations are known by their numbers: a new one that bears such a name would replace it.
  const key = Number(talk) ? undefined : talk
  const article = id || (key && articleOf(key)) || ''
  const isSame = ({ owner, isCopy, place, key: own, isUsed, isBusy }: Talk) =>
    owner === store.uid &&
    !isCopy &&
    (isUsed() || isBusy.value) &&
    (article ? String(place.id) === String(article) : !!key && own.value === key)
  const known = [...live].find(isSame)
  if (known) return known
  const mode = await modeOf(await modeIdOf(link))
  if (tempid && !article) return openCopy(tempid, mode)
  // Its last words may still wait under the phone's name, or have got their article just now.
  const waiting = key && openWaiting(key, mode)
  const own = article || (key && articleOf(key))
  const stored = waiting || (own && (await openStored(own, mode)))
  if (!stored) return keepLive(await begin(mode, key ? { key } : {}))
  if (stored.state.messages.some(({ role }) => role === 'my')) await stored.steps.restore()
  if (takeCard(stored)) stored.steps.cameBack()
  stored.resume()
  return keepLive(stored)
}
