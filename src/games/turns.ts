import type { RelayMessage } from '@/ai/relay'
import type { Article } from '@/backend/operations'
import type { Change } from '@/records/rewrite'
import { parseStored } from '@/text/storedText'
import { levelOf } from './energyLevels'
import { withoutBars } from './evening'

/** Who speaks in a turn, in the order of the board, and where the turn's record names them. */
export const parties = ['主动方', '第三方', '被动方'] as const
export type Party = (typeof parties)[number]
const partyFields = { 主动方: 'income', 被动方: 'audio', 第三方: 'video' } as const

export interface Speaker {
  /** Who it is, with a few words about them. */
  name: string
  /** The AI speaks for them. */
  useAI: boolean
}

/** What a turn is about. */
export interface Topic {
  topic: string
  description: string
  speakers: Readonly<Record<Party, Speaker>>
}

export interface Speech {
  /** Tells a speech that arrives twice from two of the same words; older ones have none. */
  id?: string
  role: Party
  content: string
}

export interface Turn extends Topic {
  speeches: readonly Speech[]
}

export const emptyTopic = (): Topic => ({
  topic: '',
  description: '',
  speakers: {
    主动方: { name: '', useAI: false },
    被动方: { name: '', useAI: false },
    第三方: { name: '', useAI: false },
  },
})

function readSpeaker(field = ''): Speaker {
  const [name = '', flag] = field.split('|')
  return { name, useAI: flag === '1' }
}

const readSpeeches = (content = ''): Speech[] => {
  const stored = parseStored(content.replace(/^<p>|<\/p>$/g, ''))
  if (!Array.isArray(stored)) return []
  // Each of those who play writes turns: one of another form must not hide the others' words.
  return (stored as (Partial<Speech> | null)[]).filter(
    (one): one is Speech => typeof one?.content === 'string',
  )
}

export const readTurn = (article: Article): Turn => ({
  topic: article.title.trim(),
  description: article.descript.trim(),
  speakers: {
    主动方: readSpeaker(article.income),
    被动方: readSpeaker(article.audio),
    第三方: readSpeaker(article.video),
  },
  speeches: readSpeeches(article.content),
})

/** The fields of the turn's record for what it is about; its speeches stay as they are. */
export const topicChange = ({ topic, description, speakers }: Topic, colour: string): Change => ({
  title: topic || ' ',
  descript: description || ' ',
  tags: levelOf(colour).inner,
  ...Object.fromEntries(
    parties.map((party) => {
      const { name, useAI } = speakers[party]
      return [partyFields[party], `${withoutBars(name)}|${useAI ? 1 : 0}`]
    }),
  ),
})

/** The record with a speech more; one that has arrived before takes its own place again. */
export function withSpeech({ content }: Pick<Article, 'content'>, speech: Speech): Change {
  const speeches = readSpeeches(content)
  const at = speeches.findIndex(({ id }) => id && id === speech.id)
  return { content: JSON.stringify(at < 0 ? [...speeches, speech] : speeches.with(at, speech)) }
}

const wishes: Readonly<Record<Party, string>> = {
  主动方: '现在你来扮演主动方发言。要简洁明了，300字左右',
  被动方: '现在你来扮演被动方发言。要简洁明了，300字左右',
  第三方: '现在你来扮演第三方发言，要客观理性，公平公正，有理有据，言之有物。要简洁明了，300字左右',
}

/**
 * What the AI is told so that it speaks for a party: the game, what was said, and whose turn it is. In a
 * turn that has just begun the passive party may still turn the tables.
 */
export function conversation(turn: Turn, party: Party, isNew = false): RelayMessage[] {
  const { topic, description, speakers, speeches } = turn
  const game =
    '这是一个三方游戏。三方分别为主动方，被动方，第三方。主动方是游戏中占主动的一方，通常比较强势；' +
    `被动方是被动承受的一方，心理上会有${isNew ? '不适，但也可反客为主' : '别扭，甚至委屈，愤怒，痛苦等'}；` +
    '第三方是没有利益和冲突的第三方，相对能客观理性地看待事情。' +
    `本次游戏的主题是：${topic}。补充描述为：${description}。` +
    `本次游戏的主动方是:${speakers.主动方.name}。本次游戏的被动方是：${speakers.被动方.name}` +
    `本次游戏的第三方是${speakers.第三方.name}`
  return [
    { role: 'system', content: game },
    ...speeches.flatMap(({ role, content }): RelayMessage[] => [
      { role: 'user', content: `现在你来扮演${role}发言。` },
      { role: 'assistant', content },
    ]),
    { role: 'user', content: wishes[party] },
  ]
}

/** A text on up to two lines, the first of so many signs: "1. 周末去哪" on a board. */
export function onTwoLines(text: string, first: number): string[] {
  const signs = [...text]
  if (signs.length <= first) return [text]
  const isLong = signs.length > 10
  const second = signs.slice(first, isLong ? 9 : undefined).join('')
  return [signs.slice(0, first).join(''), second + (isLong ? '...' : '')]
}

/** What a party is called for short: "张三，公司经理" is 张三. */
export function shortName(text: string): string {
  const plain = text.replace(/[，：；。]/g, ',')
  const end = plain.indexOf(',')
  return [...(end > 0 ? plain.slice(0, end) : plain)].slice(0, 5).join('')
}
