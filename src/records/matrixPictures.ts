import type { Article } from '@/backend/operations'
import { globalData } from '@/settings/globalData'

/** Records keep other things in the same field too. */
export const isAddress = (text: string | undefined) => /^(https?:|\/)/.test(text ?? '')

/** Plays and their turns keep a card of the game there, the folder of pictures any sheet. */
const others: readonly number[] = [
  ...Object.values(globalData.gameCID),
  globalData.fileDirectory.pictureCID,
]

const isCheckIn = ({ title }: Pick<Article, 'title'>) => title === '打卡'

/** Of a person's records those that show a matrix, newest first; each picture once. */
export function matrixPictures<
  T extends Pick<Article, 'title' | 'video' | 'keywords' | 'dateAdd' | 'categoryId'>,
>(records: readonly T[]): T[] {
  const byPicture = new Map<string, T>()
  for (const record of records) {
    const { video, keywords, categoryId } = record
    if (
      !isAddress(video) ||
      others.includes(categoryId) ||
      !keywords ||
      keywords.includes('我的作品')
    )
      continue
    // A check-in shows the picture of the document that it tells of.
    const known = byPicture.get(video)
    if (!known || (isCheckIn(known) && !isCheckIn(record))) byPicture.set(video, record)
  }
  return [...byPicture.values()].toSorted((a, b) => (a.dateAdd < b.dateAdd ? 1 : -1))
}
