import { isOk } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { writeAudio } from '@/records/audioLink'
import { newRecord, type NewRecord } from '@/records/newRecord'
import { getItemDetail } from '@/records/recordUpdates'
import { rewrite } from '@/records/rewrite'
import { store } from '@/session/store'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { oneByOne } from '@/text/oneByOne'

/** The round of an energy game that a document was made for. */
export function roundOf(keywords: string): string | undefined {
  const [, round] = keywords.split(',')
  return keywords.includes('大富翁') && round ? round : undefined
}

const dayLife = (topic: string, turn: Id) => ({
  title: '过日子',
  type: 'luoxuan',
  state: 'edit',
  cycle: 3,
  steps: Array.from({ length: 9 }, (_, at) => ({
    title: at ? `${at + 1}.` : `1. ${topic}`,
    moduletype: 'project',
    modetype: 0,
    children: [],
  })),
  functions: {
    liushui: {
      title: '过日子-流水说',
      subMain: 'tamrix',
      modeId: modeIds.gameFlow,
      cateId: categoryIds.thinking,
      type: 'zuhe',
      id: turn,
    },
  },
})

/**
 * Hands the first title of an energy-game document on to its game: a turn and a spiral of days are
 * made for it, once for each round. Silent, as the game asks for them itself when they are missing.
 */
export const saveThirdTitle = (title: string, round: Id): Promise<void> =>
  oneByOne(`round|${round}`, () => handOver(title, round))

async function handOver(title: string, round: Id) {
  const topic = title.replace(/[\r\n]/g, '')
  const read = await getItemDetail({ itemID: round, token: store.token })
  if (!topic || !isOk(read) || read.data.info.descript !== ' ') return

  const make = async (record: NewRecord): Promise<Id | undefined> => {
    const answer = await newRecord('organisation', { keywords: String(round), ...record })
    return isOk(answer) ? answer.data.id : undefined
  }
  const turn = await make({
    title: topic,
    categoryId: globalData.gameCID.monopolyRoundRecords,
    income: '|0',
    audio: '|0',
    video: '|0',
    tags: '#bfbfbf',
    content: '[]',
    descript: ' ',
  })
  if (!turn) return
  const spiral = await make({
    title: 'rizez——过日子',
    categoryId: globalData.itemcate,
    descript: '更新',
    audio: writeAudio({
      kind: 'luoxuan',
      modeId: modeIds.growthSpiral,
      parentId: categoryIds.thinking,
    }),
    content: JSON.stringify(dayLife(topic, turn)),
  })
  if (!spiral) return
  await rewrite(round, ({ info: { keywords } }) => ({
    descript: topic,
    keywords: keywords === ',' ? String(turn) : `${keywords}|${turn}`,
    content: ' ',
    tags: String(spiral),
  }))
}
