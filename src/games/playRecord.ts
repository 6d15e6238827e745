import { computed, reactive, ref, shallowRef } from 'vue'
import { useLater } from '@/platform/useLater'
import { isOk, isUndecided, showRefusal, whyClosed } from '@/backend/answers'
import { keptCall } from '@/backend/keptCall'
import type { ArticleDetail, ExtJson, Id } from '@/backend/operations'
import { formerPlace, isInBin } from '@/records/recordActions'
import { lastKnown, readRecord, rewrite, type Change, type Changing } from '@/records/rewrite'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { isBlankHtml } from '@/text/html'
import { parseStored, writeStored } from '@/text/storedText'

/** Fields of the record, and keys of its free record beside which others keep theirs. */
interface PlayChange {
  fields: Change
  ext: ExtJson
}

const sendPlay = keptCall<PlayChange>(
  'play',
  (id, { fields, ext }) =>
    rewrite(id, ({ info, extJson }) => {
      const { content, ...others } = fields
      // A play gets its content once: another phone may have begun it meanwhile, and made its steps.
      const isNew = content !== undefined && isBlankHtml(info.content)
      const change: Change = {
        ...others,
        ...(isNew && { content }),
        ...(Object.keys(ext).length && { postJsonString: JSON.stringify({ ...extJson, ...ext }) }),
      }
      return Object.keys(change).length ? change : undefined
    }),
  { isWhole: true },
)

const joined = (earlier: PlayChange | undefined, { fields, ext }: PlayChange): PlayChange => ({
  fields: { ...earlier?.fields, ...fields },
  ext: { ...earlier?.ext, ...ext },
})

/** Evenings and their turns have pages of their own, and other things in their fields. */
const { monopolyRecords: _, monopolyRoundRecords: __, ...played } = globalData.gameCID
const categories = new Set<number>(Object.values(played))
const placeOf = ({ info }: ArticleDetail) => (isInBin(info) ? formerPlace(info) : info).categoryId
/** A link may name any record: a game would write over what stands there. */
const isPlay = (detail: ArticleDetail) => categories.has(placeOf(detail))

/** The quiet corner of a shared play: it names that in its address. */
const isCornerOf = ({ info }: ArticleDetail, play: Id) => info.address === String(play)
/** Nor does another play open as a step, which would write what that one says there into its fields. */
function isStep(detail: ArticleDetail, play: Id) {
  const { energyChainRecords, subRecords } = globalData.gameCID
  const place = placeOf(detail)
  // Steps of old lie among the plays; their games are called "kaixin1".
  const isOld = place === energyChainRecords && detail.info.income?.endsWith('1')
  return place === subRecords || isOld || isCornerOf(detail, play)
}

/** Of what is shown as a part of another play. */
interface Part {
  of: { id: Id; isMine: boolean }
  isDocument?: boolean
}

/**
 * The record of a play, or of one of its steps. Scenes show it and say what changed; it is read, kept on
 * the phone and saved here. Nothing is written to a record that wasn't read, nor by anybody but its owner.
 * That of a step that is a document is only read here: the document saves itself. So are one's own records where
 * somebody else's play names them.
 */
export function usePlay(id: Id, part?: Part) {
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const refusal = ref('')
  const detail = shallowRef<ArticleDetail>()
  const info = computed(() => detail.value?.info)
  const ext = computed(() => detail.value?.extJson ?? {})
  const isMine = computed(() => {
    if (!detail.value || String(detail.value.info.uid) !== store.uid) return false
    return !part || (!part.isDocument && (part.of.isMine || isCornerOf(detail.value, part.of.id)))
  })
  const title = ref('')
  const resting = useLater(1000)

  function show(found: ArticleDetail) {
    const waiting = sendPlay.waiting(id)
    detail.value = waiting
      ? {
          ...found,
          info: { ...found.info, ...(waiting.fields as object) },
          extJson: { ...found.extJson, ...waiting.ext },
        }
      : found
    title.value = detail.value.info.title
  }

  function isShown(found: ArticleDetail) {
    if (!part) return isPlay(found)
    return !!part.isDocument || isStep(found, part.of.id)
  }

  async function load(): Promise<boolean> {
    const answer = await readRecord(id)
    const isFound = isOk(answer) && isShown(answer.data)
    if (isFound) show(answer.data)
    else refusal.value = isOk(answer) ? '这不是一次游戏' : whyClosed(answer)
    state.value = isFound ? 'ready' : detail.value ? state.value : 'failed'
    return isFound
  }

  /** Changes fields, and keys of the free record. What the line loses is sent again later. */
  async function save(fields: Change, more: ExtJson = {}): Promise<boolean> {
    const known = detail.value
    if (!known || !isMine.value) return false
    const change = { fields, ext: more }
    detail.value = {
      ...known,
      info: { ...known.info, ...(fields as object) },
      extJson: { ...known.extJson, ...more },
    }
    const answer = await sendPlay(id, joined(sendPlay.waiting(id), change))
    if (!isOk(answer) && !isUndecided(answer)) showRefusal(answer)
    return isOk(answer)
  }

  /** A change that depends on what is stored, such as that of a list; true when it is saved. */
  async function change(changing: Changing): Promise<boolean> {
    if (!detail.value || !isMine.value) return false
    const answer = await rewrite(id, changing)
    if (!isOk(answer)) showRefusal(answer)
    follow()
    return isOk(answer)
  }

  /** Shows what other modules have written to the record meanwhile. */
  function follow() {
    const stored = lastKnown(id)
    if (detail.value && stored) show({ ...stored, info: { ...stored.info, title: title.value } })
  }

  /** What is being typed is on the phone with each key, and saved when the hand rests. */
  function type(fields: Change, more: ExtJson = {}) {
    if (!detail.value || !isMine.value) return
    sendPlay.keep(id, joined(sendPlay.waiting(id), { fields, ext: more }))
    resting(() => {
      // What was saved since is newer than what was typed.
      const waiting = sendPlay.waiting(id)
      return waiting && save(waiting.fields, waiting.ext)
    })
  }

  function rename(text: string) {
    if (!detail.value || !isMine.value) return
    title.value = text
    type({ title: text })
  }

  return reactive({
    id,
    state,
    refusal,
    info,
    ext,
    isMine,
    /** Others may open it by its link. */
    isOpen: computed(() => info.value?.isDraft === false),
    title,
    load,
    save,
    change,
    follow,
    type,
    rename,
  })
}

export type Play = ReturnType<typeof usePlay>

/** What a play keeps as JSON in its content; undefined while there is none. */
export const contentOf = <T>(play: Pick<Play, 'info'> | ArticleDetail): T | undefined =>
  parseStored<T>(play.info?.content)

/** A change of that JSON as it is stored now. */
export const contentChange =
  <T>(edit: (stored: T) => T | undefined): Changing =>
  (stored) => {
    const content = contentOf<T>(stored)
    const edited = content && edit(content)
    return edited && { content: writeStored(edited) }
  }
