import type { GameStep } from '@/records/gameUtils'

/** The steps of the rainbow game, in their order, with the shades one draws with. */
export const rainbow = [
  {
    name: '赤',
    colour: '#e5484d',
    shades: ['#e5484d', '#b42a2f', '#ff7a70', '#ffb3ac', '#7a1c20'],
  },
  {
    name: '橙',
    colour: '#f2994a',
    shades: ['#f2994a', '#c96f1c', '#ffb877', '#ffd9b0', '#8a4a10'],
  },
  {
    name: '黄',
    colour: '#f2c94c',
    shades: ['#f2c94c', '#c99d12', '#ffe07a', '#fff0b8', '#8a6a08'],
  },
  {
    name: '绿',
    colour: '#4ea72e',
    shades: ['#4ea72e', '#2d7a12', '#86cf6b', '#c3e8b5', '#1c4d0b'],
  },
  {
    name: '青',
    colour: '#35b5c4',
    shades: ['#35b5c4', '#14828f', '#7ed6e0', '#bfecf1', '#0a4f58'],
  },
  {
    name: '蓝',
    colour: '#2f7be0',
    shades: ['#2f7be0', '#154fa3', '#75abf2', '#b9d4fa', '#0c2f63'],
  },
  {
    name: '紫',
    colour: '#8a4fc7',
    shades: ['#8a4fc7', '#5f2a99', '#b388e0', '#d9c2f1', '#3b185f'],
  },
] as const

/** The place of a step among the colours; -1 for what is none. */
export const colourOfStep = ({ title }: Pick<GameStep, 'title'>) =>
  rainbow.findIndex(({ name }) => title.startsWith(name))
