// Themes and definitions that several prompt libraries ask for in the same words.
import { numbered, points, theme, type Ending, type Theme } from './template'

export const quantities =
  '存量是起初的状态；变量是中途遇到的冲击、变化、机会或挑战；增量是对变量的应对'
export const codes = '基础代码是构成一个事物的基本单元'
export const principles = '编织原理是单元组成整体的规律'
export const definitions =
  '先学习三个定义：基础代码是一个事物或空间的基本组成部分或单元；编织原理是它的构成规律、组合规则；编织是它形成的过程，以及形成以后的布局。'

/** What six stages of a history were woven from: themes 7 to 9. */
export const woven: (Theme | string)[] = [
  theme('## 7 基础代码', points('### N {基础代码N}', '描述，15字')),
  `写三到六个基础代码，每个15字；${codes}`,
  theme('编织原理', points('### N {编织原理N}', '用大白话解释，50字')),
  `${principles}。想一想它们对我们自己的生存和发展有什么启发`,
  theme('编织过程', [
    ...points('### N {过程N：名称}', '描述这一步，30字'),
    ['### 4 {最终布局：名称}', '这个过程最后形成的布局，30字'],
  ]),
  '三个步骤层层递进，最终布局要清晰，每条30字',
]

/** A thing or a space in five parts. */
export const takenApart: (Theme | string)[] = [
  theme('基础代码', points('{基础代码N}')),
  '只写名称，不用描述，最多9个',
  theme('编织原理', points('{编织原理N}', '用日常用语简短描述')),
  '最多6个',
  theme('编织过程', points('{步骤N}', '描述这一步，不超过60字')),
  '一步接一步，前后相连，最多6步',
  theme('结构布局', points('{布局N}', '简短描述')),
  '最多6个',
  theme('功效功能', points('{核心功效功能N}', '简短描述')),
  '只写三个最核心的功效功能',
]

export const takenApartEnding: Ending = {
  closing: ['一句点睛的总结，用人人都懂的大白话，要有人文情怀，60字'],
}

export const inspirations: Ending = {
  closing: numbered(3, (n) => `第${n}条启发，写成真诚、打动人心的金句`),
}

interface Chain {
  /** The heading of stage n, with its "##". */
  stage: (n: number) => string
  variable?: (n: number) => readonly [name: string, label: string]
  /** What stands between "###" and the number of a stage's second and third point. */
  mark?: string
  stock: string
  limit: string
  supplement?: string
  supplementNote?: string
  notes: readonly string[]
}

/** A starting state and stages of three points each: chain sheets read the points by their place. */
export function chain({
  stage,
  variable = (n) => ['变量', `变量${n}`],
  mark = ' ',
  stock,
  limit,
  supplement,
  supplementNote,
  notes,
}: Chain): (Theme | string)[] {
  return [
    '存量是起初的状态；变量是出现的变化、问题或机会；增量是对变量的应对，分两种：补充增量是引入的知识和规律，创新增量是由此进化出的新应对',
    theme('## 0 {初始状态}', [['### 1 存量', `存量：{${stock}}`]]),
    ...numbered(3, (n) => {
      const [name, label] = variable(n)
      return theme(stage(n), [
        [`### ${n}.1 ${name}`, `${label}：{出现了什么，${limit}}`],
        [`###${mark}${n}.2 补充增量`, supplement ?? `补充增量${n}：{用到的知识或规律，${limit}}`],
        ...(supplementNote && n === 1 ? [supplementNote] : []),
        [`###${mark}${n}.3 创新增量`, `创新增量${n}：{新的应对，${limit}}`],
      ])
    }),
    ...notes,
  ]
}

/** A problem thought ahead: what is known first, then what may come. */
export const deductions = chain({
  stage: (n) => `## ${n} {推演${n}}`,
  variable: (n) => [n === 1 ? '变量' : '可能变量', `${n < 3 ? '已知' : '可能'}变量${n}`],
  stock: '我现在的状态，不超过40字',
  limit: '不超过40字',
  notes: ['一共推演九次：前两次复述我已有的增量，后面的推演未来，一环扣一环'],
})
