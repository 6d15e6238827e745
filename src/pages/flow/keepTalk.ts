import { ref, toRaw } from 'vue'
import { isOk, isUndecided, showRefusal } from '@/backend/answers'
import { toast } from '@/platform/dialogs'
import { writeAudio } from '@/records/audioLink'
import { emptyAddress } from '@/records/createDocument'
import { marks } from '@/records/marks'
import type { TalkPlace } from '@/records/talkArticle'
import { globalData } from '@/settings/globalData'
import type { StoredGroups } from '@/sheets/core/contentGroups'
import { later } from '@/text/later'
import { startOf } from '@/text/startOf'
import { writeStored } from '@/text/storedText'
import type { FlowMode } from './flowMode'
import { newestPlace, saveTalk, type Saved } from './flowRecord'
import { followChanges } from './followChanges'
import { writeSession, type TalkState } from './flowSession'
import type { FlowTables } from './flowTables'

/** A pause in which several changes become one save. */
const SAVE = 600
const RETRY = 5000

export interface TalkStart {
  mode: FlowMode
  /** Names the conversation on this phone: its article's id, once it has one. */
  key: string
  place: TalkPlace
  title?: string
  state?: TalkState
  tables?: StoredGroups
  /** Others' conversations, and copies of one, are never written. */
  isMine: boolean
  /** Everybody may read its article. */
  isOpen?: boolean
}

/** Stores a conversation: its words on the phone at once, all of it in its article soon after. */
export function keepTalk(start: TalkStart, state: TalkState, tables: () => FlowTables) {
  const { mode, isMine, place } = start
  const { config } = mode
  const key = ref(start.key)
  const title = ref(start.title || `新的${mode.name}`)
  const isOpen = ref(!!start.isOpen)

  let hasInput = false
  /** Since the last save, the person themselves did something here. */
  let isWanted = false
  let isHeld = false
  let hasNewTitle = !place.id
  const pause = later(SAVE)
  const retry = later(RETRY)
  /** The content that the back end has from here. */
  let stored = ''
  /** What was said last waits on this phone for the network. */
  const isUnsent = ref(false)

  function record() {
    const worktype = config.worktype ?? ''
    followChanges(state, tables())
    const content = writeStored(
      writeSession(toRaw(state), tables().store.records(), tables().place(), {
        key: config.key ?? '',
        worktype,
        thinkmode: config.thinkmode ?? 'liushui',
      }),
    )
    return {
      place: newestPlace(key.value, place),
      form: {
        content,
        ...(hasNewTitle && { title: title.value }),
      },
      first: {
        categoryId: globalData.aichatCID,
        title: title.value,
        keywords: mode.keywords,
        descript: marks.normal,
        audio: writeAudio({ kind: 'flow', modeId: mode.id, parentId: mode.id }),
        address: emptyAddress(),
      },
      isWanted,
    }
  }

  const mayKeep = () => isMine && hasInput && !isHeld

  async function save() {
    pause.cancel()
    if (!mayKeep()) return
    const newest = record()
    // Another phone may have gone on meanwhile: whoever only leaves writes nothing.
    if (newest.form.content === stored && !hasNewTitle && !saveTalk.waiting(key.value)) return
    const accepted = tables().store.sending()
    const sentTitle = title.value
    const answer = await saveTalk(key.value, newest)
    isUnsent.value = isUndecided(answer)
    if (isUnsent.value) return retry(() => void save())
    if (!isOk(answer)) return showRefusal(answer)
    accepted()
    isWanted = false
    stored = newest.form.content
    hasNewTitle &&= title.value !== sentTitle
    const { id, refused = [] } = answer.data as Saved
    if (refused.length) {
      isOpen.value = false
      showRefusal({ code: 1, msg: '内容含有违法违规内容', data: refused })
    }
    if (id && String(id) !== String(place.id)) {
      if (place.id) toast('这个对话在别处有了新内容，这里的另存了一份')
      place.id = id
      key.value = String(id)
    }
  }

  function saveSoon() {
    if (mayKeep()) pause(() => void save())
  }

  /** Words go into the phone's journal before anything shows them. */
  function keepNow() {
    if (mayKeep()) saveTalk.keep(key.value, record())
    saveSoon()
  }

  function rename(text: string) {
    if (!text.trim() || text === title.value) return
    title.value = text.trim()
    hasNewTitle = hasInput = true
    keepNow()
  }

  const titleOf = (words: string, length: number) =>
    startOf(words.trim().replace(/\s+/g, ' '), length).replace(/[\s，、；：]+$/, '')

  /** A conversation is called after its first words. */
  function titleBy(words: string, length = 15) {
    const isUnnamed =
      !title.value ||
      title.value === `新的${mode.name}` ||
      /^(新的)?AI对话(记录)?$/.test(title.value)
    if (!isUnnamed || !words.trim()) return
    title.value = titleOf(words, length)
    hasNewTitle = true
  }

  /** Where these were its first words, the next ones name it. */
  function untitle(words: string) {
    if (![10, 15].some((length) => titleOf(words, length) === title.value)) return
    title.value = `新的${mode.name}`
    hasNewTitle = true
  }

  return {
    isMine,
    place,
    key,
    title,
    isOpen,
    isUnsent,
    save,
    saveSoon,
    keepNow,
    rename,
    titleBy,
    untitle,
    /** The person has said something: from now on it is kept. */
    began: () => (hasInput = isWanted = true),
    /** Somebody wrote in a table, which may be all that they do here. */
    changed() {
      if (isHeld) return
      hasInput = true
      saveSoon()
    },
    /** Words that are still being said are in the text box's own journal. */
    hold: (held: boolean) => (isHeld = held),
  }
}

export type TalkKeeper = ReturnType<typeof keepTalk>
