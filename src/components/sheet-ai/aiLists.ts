import { ownTenant, secondStudyEdition, studyEdition } from '@/settings/settings'
import type { SheetKind } from '@/sheets/core/model'

export interface AiList {
  /** What its button says. */
  button: string
  title: string
  columns: { head: string; entries: [text: string, code: number][] }[]
}

/** The entry that lets people type or draw their own words first. */
export const OWN_WORDS = 14
/** The entries that bring ready texts: from the library, and a hexagram. */
export const LIBRARY = 0
export const HEXAGRAM = 7
/** Heads that bring something to read. */
export const HAPPY = -1
/** The pages with the words that some entries let people choose from. */
export const wordPages: Readonly<Record<number, number>> = { 2: 50, 4: 49, [OWN_WORDS]: 73 }

const grid: AiList = {
  button: 'AI归纳',
  title: '选择一种归纳方式',
  columns: [
    {
      head: '归纳',
      entries: [
        ['AI归纳', 301],
        ['AI主题解构', 304],
        ['AI书单', 306],
        ['AI人群问题需求', 308],
      ],
    },
    {
      head: '计划',
      entries: [
        ['AI日计划', 302],
        ['AI周计划', 305],
        ['AI月计划', 307],
        ['AI阶段计划', 309],
      ],
    },
    { head: '清晰', entries: [['AI关系全景', 303]] },
  ],
}

/** Documents kept whole can also learn by feeling. */
const study = (isWhole: boolean): AiList => ({
  button: 'AI学习',
  title: '选择一种开维方式',
  columns: [
    {
      head: '补充全学习',
      entries: [
        ['向自然学习', 2],
        ['向社会学习', 4],
        ['专业学习', 1],
        ...(isWhole ? [['感性学习', 104] as [string, number]] : []),
      ],
    },
    {
      head: '原初粒子学习',
      entries: [
        [isWhole ? '解构为原初粒子' : '主题学习', 13],
        ['互联学习', OWN_WORDS],
      ],
    },
    {
      head: '创新文化',
      entries: [
        ['AI荐标尺', LIBRARY],
        ['随机一卦', HEXAGRAM],
      ],
    },
  ],
})

const think: AiList = {
  button: 'AI思考',
  title: '选择一种思考方式',
  columns: [
    {
      head: '进化',
      entries: [
        ['AI三量流水', 201],
        ['AI溯源规划', 204],
        ['AI和而不同', 207],
        ['AI吐槽', 214],
        ['AI我希望', 215],
      ],
    },
    {
      head: '视角',
      entries: [
        ['AI第三方', 212],
        ['AI多视角', 202],
        ['AI总结归零', 208],
        ['AI素养行', 210],
        ['AI全局二极', 211],
      ],
    },
    {
      head: '底气',
      entries: [
        ['AI原初粒子', 203],
        ['AI无属性', 206],
        ['AI三性分析', 213],
        ['AI创新想象', 209],
        ['AI开心思考', HAPPY],
      ],
    },
  ],
}

/** What a chain can be derived from. */
export const chainEntries: readonly [text: string, code: number][] = [
  ['AI推导问题形成', 11],
  ['AI推导解决问题', 10],
  ['AI推导知识演变', 12],
]

/** The steps that lead on from a spiral's topic. */
export const SPIRAL = 400

/** What the editions for learning offer instead, behind one button. */
const editions: Readonly<Record<string, AiList['columns'][0]['entries']>> = {
  [studyEdition]: [],
  ...(secondStudyEdition && { [secondStudyEdition]: [['AI荐标尺', LIBRARY]] }),
}

function flowLists(isWhole: boolean): readonly AiList[] {
  const more = editions[ownTenant]
  if (!more) return [study(isWhole), think]
  const learning: AiList['columns'][0]['entries'] = [
    ['向自然学习', 2],
    ['向社会学习', 4],
    ['人群问题需求学习', 3],
    ['专业学习', 1],
  ]
  return [{ ...study(isWhole), columns: [{ head: '学习', entries: [...learning, ...more] }] }]
}

export const aiLists = (kind: SheetKind, isWhole: boolean): readonly AiList[] =>
  kind === 'dan' ? [grid] : kind === 'liushui' ? flowLists(isWhole) : []

/** A course that is sold brings its own culture and readings. */
const notInCourses = new Set(['创新文化', 'AI荐标尺', 'AI原初粒子', 'AI无属性'])

export const courseList = ({ columns, ...list }: AiList): AiList => ({
  ...list,
  columns: columns.map(({ head, entries }) => ({
    head: notInCourses.has(head) ? '' : head,
    entries: entries.filter(([text]) => !notInCourses.has(text)),
  })),
})
