import { extractTextFromHTML } from '@/text/html'

export type ReadingKind = 'card' | 'ruler' | 'idea'

const keywordMap = new Map<string, ReadingKind>([
  ['抽牌', 'card'],
  ['开心卡牌', 'card'],
  ['抽标尺', 'ruler'],
  ['创新标尺', 'ruler'],
  ['AI思路', 'idea'],
  ['增量AI', 'idea'],
])

/** What a head of a flow sheet stands for, when a tap on it brings something to read. */
export const readingKind = (head: string) => keywordMap.get(extractTextFromHTML(head))

/** The heads of a flow sheet for thinking lightly: own views, three inspirations, what is known now. */
export const happyHeads =
  '主观看法1、主观看法2、主观看法3、开心卡牌、创新标尺、增量AI、客观认知1、客观认知2、客观认知3'.split(
    '、',
  )
