import type { Article } from '@/backend/operations'
import { globalData } from '@/settings/globalData'
import { parseAudio } from './audioLink'
import * as kinds from './cloudFolders'
import { marks } from './marks'

/** Games whose plays are listed with the documents. */
const gameThink = ['energylian', 'spacetime', 'wjg-energyjiegou', 'wjg-kedou', 'wjg-xinzhi']
const isThought = ({ income }: Article) => gameThink.includes(income)

const documentMarks: string[] = Object.values(marks)

/** Steps of somebody's larger document, which are listed there. */
function isPart({ descript, audio }: Article) {
  const { kind, parentId } = parseAudio(audio)
  const isNowhere = !Number(parentId) || Number(parentId) === globalData.thinkCateId_tamrix
  return descript === marks.part && ['project', 'zuhe', 'energy'].includes(kind) && isNowhere
}

/** Whether a record is a document of its own; parts of others, and marks, lie among them. */
export const standsAlone = ({ keywords, audio }: Article) =>
  !/^-?\d+$/.test(kinds.withoutPlace(keywords)) && !['高', '中', '低'].includes(audio)

/** What of the records found for a folder is shown in it. */
export function filterDataList<T extends Article>(dirType: string, records: T[]): T[] {
  const filters: Record<string, (record: T) => boolean> = {
    [kinds.MY_FOLDER]: (record) =>
      isThought(record) || (documentMarks.includes(record.descript) && !isPart(record)),
    [kinds.SHARE_MY_FOLDER]: ({ audio }) => parseAudio(audio).kind === 'tuopu',
    [kinds.GAME_FOLDER]: (record) => !isThought(record),
  }
  return records.filter(filters[dirType] ?? (() => true))
}
