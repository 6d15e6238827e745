/** A step on the scale of energy: its colour, the shades that a board takes from it, and what it means. */
export interface EnergyLevel {
  readonly colour: string
  readonly inner: string
  readonly outer: string
  readonly name: string
}

const level = (name: string, colour: string, inner = colour, outer = inner): EnergyLevel => ({
  name,
  colour,
  inner,
  outer,
})

/** In the order in which they stand around a board. */
export const energyLevels: readonly EnergyLevel[] = [
  level('看懂 突破', '#00b050'),
  level('美好 创新', '#00f2d9', '#00c8ae'),
  level('愉悦 自在', '#0070c0'),
  level('觉醒 引领', '#78206e'),
  level('自弃 崩塌', '#0d0d0d', '#0d0d0d', '#78206e'),
  level('绝望 消沉', '#595959', '#595959', '#0070c0'),
  level('悲伤 无助', '#808080', '#808080', '#00c8ae'),
  level('压抑 焦虑', '#a1a1a1', '#a1a1a1', '#00b050'),
  level('失控 混乱', '#aeaeae', '#aeaeae', '#dfd32b'),
  level('对立 纠缠', '#bfbfbf', '#bfbfbf', '#ffc000'),
  level('固化 无趣', '#d9d9d9', '#d9d9d9', '#d80000'),
  level('放松 平静', '#f3f3f3'),
  level('独立 稳定', '#ff0000', '#d80000'),
  level('内驱 灵活', '#ffc000'),
  level('包容 坚定', '#ffff00', '#dfd32b'),
]

/** The same as a scale, from the highest down, with calm in the middle. */
export const levelsFromAbove: readonly number[] = [3, 2, 1, 0, 14, 13, 12, 11, 10, 9, 8, 7, 6, 5, 4]

/** What a play without a colour shows as in a calendar; some records hold it. */
export const NOT_RATED = '#f1f3f3'

/** Calm, which a play has until somebody says how much energy is there. */
const calm = energyLevels[11]!
export const levelOf = (colour: string) => energyLevels.find((one) => one.colour === colour) ?? calm

/** The parts of a life that energy is about, in the order of all their lists. */
export const energyCircles =
  '通用,健康,睡眠,饮食,休息,倾听,表达,学习,财富,自律,关系,家庭,社交,识人,业务,管理,教育,信服,敏捷,开路,夺秒'.split(
    ',',
  )

/** What the levels mean in one circle. */
export interface CircleTexts {
  readonly name: string
  /** `con` has "|" between its lines. */
  readonly data: readonly { readonly title: string; readonly con: string }[]
}

/** The lines of a level's text; one that begins with "|" is a single line. */
export const levelLines = (text: string) =>
  text.startsWith('|') ? [text] : text.split('|').filter(Boolean)
