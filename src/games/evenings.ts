import { answered, isOk, type ApiResponse } from '@/backend/answers'
import { cmsArticleDeleteV2, type Id } from '@/backend/operations'
import { keptCall } from '@/backend/keptCall'
import { writeAudio } from '@/records/audioLink'
import { belonging } from '@/records/belonging'
import { marks } from '@/records/marks'
import { newRecord, type NewRecord } from '@/records/newRecord'
import { lastKnown, readRecord, rewrite, type Change } from '@/records/rewrite'
import { store } from '@/session/store'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { changedIn } from '@/text/changedIn'
import { parseStored } from '@/text/storedText'
import { MOST_TURNS, eveningChange, readEvening, withTurn, type Evening } from './evening'
import { topicChange, withSpeech, type Speech, type Topic } from './turns'

// A play's record and what belongs to it: its turns, the document one thinks on in, the spiral of days.
// All of it is the play's organisation's, also when a guest from another one begins it.

export const changeEvening = (id: Id, values: Parameters<typeof eveningChange>[0]) =>
  rewrite(id, eveningChange(values))

const inSpiral = (title: string) => ({ title, moduletype: 'project', modetype: 0, children: [] })

interface Spiral {
  /** Those who play along may have stored anything among them. */
  steps?: ({ title: string; children?: unknown[] } | null)[]
}

/** A spiral of days with a ring for each turn. */
const daySpiral = (topic: string, thinkingId: Id) => ({
  title: '过日子',
  type: 'luoxuan',
  state: 'edit',
  cycle: 3,
  steps: Array.from({ length: MOST_TURNS }, (_, at) => inSpiral(at ? `${at + 1}.` : `1. ${topic}`)),
  ...(Number(thinkingId) && {
    functions: {
      liushui: {
        title: 'rizez——过日子-流水说',
        subMain: 'tamrix',
        modeId: modeIds.gameFlow,
        cateId: categoryIds.thinking,
        type: 'liushui',
        id: thinkingId,
      },
    },
  }),
})

const parentId = categoryIds.thinking

/** A document of the play; gives its id, 0 when there is none and none could be made. */
async function documentOf(
  play: Id,
  name: 'thinkingId' | 'spiralId',
  make: (play: Evening) => NewRecord,
): Promise<number> {
  const answer = await belonging(play, name, {
    known: ({ info }) => readEvening(info)[name],
    naming: (id) => eveningChange({ [name]: id }),
    make({ info }) {
      const record = make(readEvening(info))
      const categoryId = globalData.itemcate
      return newRecord(info, { categoryId, descript: marks.normal, ...record })
    },
  })
  return isOk(answer) ? answer.data : 0
}

const THINKING = '大富翁Moravel'
/** What somebody typed as the title of that document, which begins with its own name. */
export const typedTitle = (title: string) => title.replace(THINKING, '').trim()

/** The project document in which a play is thought on; it knows the play by its keywords. */
export const thinkingOf = (play: Id) =>
  documentOf(play, 'thinkingId', () => ({
    title: THINKING,
    keywords: `大富翁游戏,${play}`,
    audio: writeAudio({ kind: 'project', modeId: modeIds.gameFlow, parentId }),
  }))

export const spiralOf = (play: Id) =>
  documentOf(play, 'spiralId', ({ thinkingId, turns }) => ({
    title: 'rizez——过日子',
    keywords: String(play),
    audio: writeAudio({ kind: 'luoxuan', modeId: modeIds.growthSpiral, parentId }),
    content: JSON.stringify(daySpiral(turns[0]?.topic ?? '', thinkingId)),
  }))

/** The ring of a turn bears its topic, until somebody gave it another name; `before` was the last topic. */
async function nameRing(spiral: Id, at: number, topic: string, before: string) {
  await rewrite(spiral, ({ info }): Change | undefined => {
    const stored = parseStored<Spiral>(info.content)
    const title = `${at + 1}. ${topic}`
    if (!stored?.steps || stored.steps[at]?.title === title) return undefined
    const ring = stored.steps[at]
    const given = ['', `${at + 1}.`, `${at + 1}. ${before}`]
    if (ring && !given.includes(String(ring.title ?? '').trim())) return undefined
    const steps = ring
      ? stored.steps.with(at, { ...ring, title })
      : [...stored.steps, inSpiral(title)]
    return { content: JSON.stringify({ ...stored, steps }) }
  })
}

/** The turns in whose rings something happened. */
export async function livedTurns(spiral: Id): Promise<ReadonlySet<number>> {
  const answer = await readRecord(spiral)
  const steps = (isOk(answer) && parseStored<Spiral>(answer.data.info.content)?.steps) || []
  return new Set(steps.flatMap((ring, at) => (ring?.children?.length ? at : [])))
}

/**
 * Stores what a turn is about. Without an id it is a new one, which goes to the end of the play as that
 * is stored by then. The answer names the turn also when only the play couldn't be written: with that
 * id the next try goes on. What is still as it was `known` stays as others may have changed it since.
 */
export async function saveTopic(
  play: Evening,
  topic: Topic,
  id?: Id,
  known?: Topic,
): Promise<ApiResponse & { turn?: Id }> {
  const change = topicChange(topic, play.colour)
  const before: Change = known ? topicChange(known, play.colour) : {}
  const saved = id
    ? await rewrite(id, () => ({ ...changedIn(change, before), tags: change.tags }))
    : await newRecord(play, {
        ...change,
        categoryId: globalData.gameCID.monopolyRoundRecords,
        keywords: String(play.id),
        content: '[]',
      })
  if (!isOk(saved)) return { ...saved, turn: id }
  const turn = id ?? (saved as ApiResponse<{ id: Id }>).data.id
  const title = (id && lastKnown(id)?.info.title.trim()) || topic.topic
  let isFull = false
  let former = ''
  const written = await rewrite(play.id, ({ info }) => {
    former = readEvening(info).turns.find((one) => one.id === String(turn))?.topic ?? ''
    const next = withTurn(info, { id: String(turn), topic: title })
    isFull = !next
    return next
  })
  if (isFull) {
    if (!id) void answered(cmsArticleDeleteV2(store.token, turn))
    return { code: 1, msg: `每次最多玩${MOST_TURNS}局，可以开始新的一次游戏`, data: null }
  }
  if (isOk(written)) void followInSpiral(play.id, turn, former)
  return { ...written, turn }
}

async function followInSpiral(play: Id, turn: Id, before: string) {
  const spiral = await spiralOf(play)
  const answer = await readRecord(play)
  if (!spiral || !isOk(answer)) return
  const { turns } = readEvening(answer.data.info)
  const at = turns.findIndex(({ id }) => id === String(turn))
  if (at >= 0) await nameRing(spiral, at, turns[at]!.topic, before)
}

/** Adds a speech to a turn as it is stored by then; twice the same one stands once. */
export const speak = (turn: Id, speech: Speech) =>
  rewrite(turn, ({ info }) => withSpeech(info, speech))

/** A speech of the AI, which was paid for: it waits on the phone until it is stored. */
export const speakSurely = keptCall('speech', speak)
