import type { Article } from '@/backend/operations'
import { parseAudio } from '@/records/audioLink'
import { marks } from '@/records/marks'

/** What a kind of coach must have done, by name in the order given by its item. */
export type Requirements = [name: string, value: string][]

export interface CheckedLine {
  text: string
  /** Undefined for a tool that wasn't used: that alone fails nothing. */
  state: 'passed' | 'failed' | 'used' | undefined
}

type Work = Pick<Article, 'title' | 'audio' | 'descript'>

const isKept = ({ descript }: Work) => descript === marks.normal || descript === marks.pinned

/** Whether an article was made with the tool, as it says itself. */
export function isMadeWith(article: Work, modeId: string): boolean {
  const made = parseAudio(article.audio)
  // The record of somebody else's document holds the way there, with its key: it is no case to show.
  return isKept(article) && made.modeId === modeId && !made.stored
}

/** The tools among the requirements; the first three are about other things. */
export const toolsOf = (requirements: Requirements) =>
  requirements.slice(3).map(([title, id]) => ({ title, id }))

/** How long the experience text is asked to be. */
export const wantedLength = (requirements: Requirements) =>
  Number.parseInt(requirements[2]?.[1] ?? '', 10) || 0

/** Compares what somebody has done with the requirements, line by line. */
export function checkRequirements(
  requirements: Requirements,
  articles: readonly Work[],
  juzhenNum: number,
): CheckedLine[] {
  const tools = requirements.filter(([name]) => !['应变矩阵', '打卡', '心得'].includes(name))
  const isUsed = ([, id]: [string, string]) => articles.some((article) => isMadeWith(article, id))
  const done = tools.filter(isUsed).length
  const line = (text: string, isPassed: boolean): CheckedLine => ({
    text,
    state: isPassed ? 'passed' : 'failed',
  })
  return requirements.flatMap((requirement) => {
    const [name, value] = requirement
    const count = Number.parseInt(value, 10) || 0
    if (name === '应变矩阵') {
      return count ? line(`${count}个应变矩阵（完成${juzhenNum}）`, juzhenNum >= count) : []
    }
    if (name === '打卡') {
      const days = articles.filter(({ title }) => title === '打卡').length
      return count ? line(`${count}次打卡`, days >= count) : []
    }
    if (name === '心得') {
      if (!value.includes(',')) return []
      const wanted = Number.parseInt(value.split(',')[1]!, 10) || 0
      return line(`以下工具${tools.length}选${wanted} (完成${done})`, done >= wanted)
    }
    return { text: name, state: isUsed(requirement) ? 'used' : undefined }
  })
}
