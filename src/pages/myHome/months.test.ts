/*
 * Checks how a list of records becomes monthly ratings, tool groups, matrix pictures and counts
 * per month. The records are bare objects with just the fields under test. Dates and links go
 * through the real parsers, so a change there can show up here.
 */
import { expect, it } from 'vitest'
import { matrixPictures } from '@/records/matrixPictures'
import { globalData } from '@/settings/globalData'
import { perMonth, ratingsOf, usedTools } from './months'

it('shows the ratings of a month in the order of the calendar', () => {
  // Given newest first, so the expected days prove the sorting. Each series follows one score: the
  // first is 3 on the 2nd and 5 on the 9th, with mean 4.
  const records = [
    { dateAdd: '2025-03-09 10:00:00', tags: '5,4,3' },
    { dateAdd: '2025-03-02 22:10:00', tags: '3,4,5' },
  ]
  expect(ratingsOf(records)).toEqual({
    days: ['2025-03-02', '2025-03-09'],
    series: [
      [3, 5],
      [4, 4],
      [5, 3],
    ],
    averages: [4, 4, 4],
    average: 4,
  })
  // Without records the mean is 0, not the NaN of a division by zero.
  expect(ratingsOf([]).average).toBe(0)
})

it('puts the most used tool first, and what was studied together', () => {
  // The two entries ending in 77 and 78 share group "0", though their modes differ. Groups "2" and
  // "0" tie at two records; the stable sort keeps "2" first, as it was met first.
  const audios = ['zuhe,1,9,0', 'zuhe,2,9,0', 'zuhe,3,9,77', 'zuhe,2,9,0', 'tuopu,4,9,78']
  const groups = usedTools(
    audios.map((audio) => ({ audio })),
    new Map([['2', '流水说']]),
  )
  expect(groups.map(({ key, name, records }) => [key, name, records.length])).toEqual([
    ['2', '流水说', 2],
    ['0', '学习消化', 2],
    ['1', '', 1],
  ])
})

it('shows each matrix once, by its document rather than by a check-in', () => {
  const record = (title: string, day: number, video: string, keywords = 'x', categoryId = 1) => ({
    title,
    categoryId,
    dateAdd: `2025-0${day}-01 08:00:00`,
    video,
    keywords,
  })
  // The first two share a.png and give one picture, titled by the January record. The last four
  // are left out, because of their keywords, a video that is no file path, or their category.
  const found = matrixPictures([
    record('打卡', 3, '/files/a.png'),
    record('出差', 1, '/files/a.png'),
    record('搬家', 2, 'https://files/b.png'),
    record('故事', 4, '/files/c.png', '我的作品'),
    record('别的', 5, '17,3'),
    record('一局游戏', 6, '/files/card.png', 'x', globalData.gameCID.gameRecords),
    record('保存的表', 7, '/files/sheet.png', '7', globalData.fileDirectory.pictureCID),
  ])
  expect(found.map(({ title }) => title)).toEqual(['搬家', '出差'])
  expect(perMonth(found)).toEqual([1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0])
})
