import type { GameStep } from '@/records/gameUtils'

/** The steps of the rainbow game, in their order, with what each asks and the shades one draws with. */
export const rainbow = [
  {
    name: '赤',
    ask: '什么事让你心头一热？',
    colour: '#e5484d',
    shades: ['#e5484d', '#b42a2f', '#ff7a70', '#ffb3ac', '#7a1c20'],
  },
  {
    name: '橙',
    ask: '哪一刻觉得暖洋洋的？',
    colour: '#f2994a',
    shades: ['#f2994a', '#c96f1c', '#ffb877', '#ffd9b0', '#8a4a10'],
  },
  {
    name: '黄',
    ask: '什么让你忍不住笑出来？',
    colour: '#f2c94c',
    shades: ['#f2c94c', '#c99d12', '#ffe07a', '#fff0b8', '#8a6a08'],
  },
  {
    name: '绿',
    ask: '在哪里能松一口气？',
    colour: '#4ea72e',
    shades: ['#4ea72e', '#2d7a12', '#86cf6b', '#c3e8b5', '#1c4d0b'],
  },
  {
    name: '青',
    ask: '想去哪里吹吹风？',
    colour: '#35b5c4',
    shades: ['#35b5c4', '#14828f', '#7ed6e0', '#bfecf1', '#0a4f58'],
  },
  {
    name: '蓝',
    ask: '安静下来，心里有什么？',
    colour: '#2f7be0',
    shades: ['#2f7be0', '#154fa3', '#75abf2', '#b9d4fa', '#0c2f63'],
  },
  {
    name: '紫',
    ask: '最近的一个梦，是什么形状？',
    colour: '#8a4fc7',
    shades: ['#8a4fc7', '#5f2a99', '#b388e0', '#d9c2f1', '#3b185f'],
  },
] as const

/** The place of a step among the colours; -1 for what is none. */
export const colourOfStep = ({ title }: Pick<GameStep, 'title'>) =>
  rainbow.findIndex(({ name }) => title.startsWith(name))
