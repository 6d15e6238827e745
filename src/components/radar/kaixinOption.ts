import type { EChartsCoreOption } from 'echarts/core'

// The happy radar: eight rings of six words, from what is thought in the middle to what is lost outside.

const bands = [
  '#f1f1f1',
  '#d9d9d9',
  '#a06cab',
  '#83ccc9',
  '#00b0f0',
  '#98c845',
  '#f5eb80',
  '#f7bb7d',
  '#ec6d5d',
]

/** From where to where a ring reaches, in percent of the radius, and the colour of its words. */
const rings: readonly (readonly [from: number, to: number, color: string])[] = [
  [12.5, 20.5, '#000'],
  [21, 29, '#ffffff'],
  [30, 38, '#ffffff'],
  [39, 47, '#ffffff'],
  [48.5, 56.5, '#ffffff'],
  [57, 65, '#333333'],
  [66.5, 74.5, '#333333'],
  [76, 84, '#333333'],
]

/** The words of each ring. The middle of some has larger or smaller letters, and begins further in. */
const games = {
  kaixin: {
    inner: { from: 12.5, letters: 1 },
    words: [
      '思考 能量 感觉 文化 心理 精神',
      '本质 自我革命 同频 教化 心理觉醒 卓越天才',
      '灵感 灵活应变 热爱 进化 心理愉悦 纯粹无染',
      '全景 内驱动力 愿意 自化 心理乐观 信念坚定',
      '独立 客观认知 松弛 融化 心理平和 聚精会神',
      '逻辑 懒惰懈怠 抗拒 物化 心理纠结 内耗混乱',
      '表浅 固执己见 空虚 退化 心理痛苦 无序迷茫',
      '碎片 争执冲突 麻木 腐化 心理崩溃 混沌破碎',
    ],
  },
  'kaixin-liuchang': {
    inner: { from: 11, letters: -2 },
    words: [
      '心理/不亮 不能/包容 食理/不化 无效/融合 心理/狭小 心理/主观',
      '守本心 无伤态 全化合 火涅槃 全流畅 自进化',
      '明真相 敢自壮 活学用 全谋局 全视角 求实证',
      '有自信 留空间 融碎片 能应变 全时空 能自知',
      '无结构 会解构 原初粒子 统一场 全系统 无成见',
      '心自卑 爱控制 硬背记 乱决策 心片面 心傲慢',
      '心不亮 不包容 很教条 瞎组合 心局限 心主观',
      '心缺爱 不原谅 认死理 抄现成 心狭隘 心武断',
    ],
  },
}

/** The chart of a game; undefined for games that have none. */
export function getKaixinOption(game: string, fontSize: number): EChartsCoreOption | undefined {
  if (!Object.hasOwn(games, game)) return undefined
  const { inner, words } = games[game as keyof typeof games]
  const series = rings.map(([start, end, color], ring) => {
    const isInner = ring === 0
    // The words of the sixth ring stand there whole, whatever room they have.
    const isWhole = ring === 5
    return {
      type: 'pie',
      radius: [`${isInner ? inner.from : start}%`, `${end}%`],
      startAngle: 0,
      avoidLabelOverlap: !isWhole,
      emphasis: { disabled: true },
      labelLine: { show: false },
      itemStyle: { color: 'transparent', borderColor: '#f1f1f1', borderWidth: 0 },
      label: {
        position: 'inside',
        rotate: 'tangential',
        color,
        fontSize: fontSize + (isInner ? inner.letters : 0),
        fontWeight: isInner ? 'bold' : 'normal',
        ...(!isWhole && { overflow: 'truncate' }),
      },
      data: words[ring]!.split(' ').map((word) => ({ value: 1, name: word.replace('/', '\n') })),
    }
  })
  return {
    backgroundColor: 'transparent',
    animation: false,
    radar: {
      center: ['50%', '50%'],
      radius: ['5%', '99%'],
      startAngle: 0,
      splitNumber: bands.length,
      indicator: Array.from({ length: 6 }, () => ({ name: '', max: 8 })),
      axisLine: { lineStyle: { color: '#f1f1f1' } },
      splitArea: { areaStyle: { color: bands, shadowColor: '#685c8c', shadowBlur: 3 } },
    },
    series,
  }
}

/** The size of its letters in a window of that width. */
export const kaixinLetters = (width: number) =>
  width < 270 ? 6 : width < 310 ? 7 : width < 360 ? 8 : width < 500 ? 10 : 13
