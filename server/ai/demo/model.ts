/**
 * The model that answers while no real one is configured. It reads the layout that a prompt asks for
 * and fills it with fitting text; the same prompt always gets the same answer.
 *
 * Words in the last message steer it, for trying out what can go wrong:
 * - "ReachMaxLen", "otherError": the answer is this special piece alone
 * - "KeepSilent": the request is accepted and nothing follows
 * - "CutLine": the connection breaks in the middle of the answer
 */
import type { ChatMessage } from '../provider.ts'
import { topicTag } from '../topicTag.ts'
import { writeForGame } from './games.ts'
import { writeLetter } from './letters.ts'
import { polish, speakForParty } from './parties.ts'
import { talk } from './talk.ts'
import {
  lines,
  meanings,
  names,
  poem,
  sentences,
  times,
  wishes,
  type SentenceKind,
} from './texts.ts'
import { adviseTools } from './tools.ts'
import { writeToOrder } from './writing.ts'

export interface DemoAnswer {
  pieces: string[]
  end: 'done' | 'silence' | 'cut'
}

/** Short pieces, as a real model streams them. */
function split(text: string, size = 6): string[] {
  const characters = [...text]
  return Array.from({ length: Math.ceil(characters.length / size) }, (_, at) =>
    characters.slice(at * size, (at + 1) * size).join(''),
  )
}

/** Characters of a conversation; real models have such a limit too. */
const CONTEXT = 200_000

export function demoAnswer(messages: readonly ChatMessage[]): DemoAnswer {
  const prompt = messages.at(-1)?.content ?? ''
  const length = messages.reduce((sum, { content }) => sum + content.length, 0)
  if (length > CONTEXT) return { pieces: ['ReachMaxLen'], end: 'done' }
  for (const special of ['ReachMaxLen', 'otherError']) {
    if (prompt.includes(special)) return { pieces: [special], end: 'done' }
  }
  if (prompt.includes('KeepSilent')) return { pieces: [], end: 'silence' }
  const pieces = split(writeAnswer(prompt, messages.slice(0, -1)).slice(0, CONTEXT))
  if (!prompt.includes('CutLine')) return { pieces, end: 'done' }
  return { pieces: pieces.slice(0, Math.ceil(pieces.length / 2)), end: 'cut' }
}

/** The answer to a prompt, in the form that it asks for; a conversation also looks at what was said. */
export function writeAnswer(prompt: string, before: readonly ChatMessage[] = []): string {
  const tagged = prompt.indexOf('。对上述内容，你从以下几个标签中选择')
  if (tagged >= 0) return topicTag(prompt.slice(0, tagged))
  const instruction = before[0]?.content ?? ''
  const ordered = writeToOrder(instruction, prompt) ?? adviseTools(instruction, prompt)
  if (ordered) return ordered
  const brief = /简明回应，不要超过(\d+)字。$/.exec(prompt)
  if (brief) return new Writer(prompt).text(`${brief[1]}字`, 'act')
  const played = speakForParty(before, prompt) ?? polish(prompt)
  if (played) return played
  const account = /^沿着我的描述（([^]*)），根据我的思路/.exec(prompt)
  if (account) return new Writer(account[1]!).text('200字', 'change')
  const template = templateOf(prompt)
  if (template.length) return fillTemplate(template, new Writer(prompt))
  // What a script is about follows the examples of its format.
  if (prompt.includes('####'))
    return script(new Writer(prompt.split(/【情景剧大纲】：|大纲内容为：/).at(-1)!))
  const told = writeForGame(prompt)
  if (told) return told
  const list = /输出(\d+)个.*一行一个/.exec(prompt.slice(-2000))
  if (list) return lines.slice(0, Number(list[1])).join('\n')
  if (/写一首诗/.test(prompt)) return poem.join('\n')
  const summary = /^([^]*)请对前面所有内容做一个摘要总结[，。]不超过(\d+)字/.exec(prompt)
  if (summary) return summarise(summary[1]!, Math.min(Number(summary[2]), 80))
  // A cell asks with its head, and with what it holds behind a comma; a talk begins with a greeting.
  const cell = before.length ? null : /^([^\s,，。！？?：:（]{1,40})(,|$)/.exec(prompt)
  if (cell) return new Writer(`【${cell[1]}】`).text('100字', 'act')
  return writeLetter(prompt) ?? reply(prompt, before)
}

// ---------------------------------------------------------------- what the prompt is about

/**
 * What the task turns to after an introduction, else the first thing that it quotes, else its subject;
 * short enough to stand in a sentence.
 */
function topicOf(task: string, isQuestion: boolean): string {
  const start = task.slice(0, 4000)
  const quoted = [...start.matchAll(/【([^【】]*)】|“([^“”]*)”/g)].map(
    (found) => found[1] ?? found[2]!,
  )
  const named = /^现在请[就从](.+?)(?:，[先用]|中学习)/m.exec(start)?.[1] ?? ''
  const subject = /^请把(.{1,20}?)的/.exec(start)?.[1] ?? (isQuestion ? start : '')
  for (const text of [named, ...quoted, subject]) {
    const plain = text
      .replace(/<[^<>]*>|[#*{}[\]“”]/g, '')
      .replace(/(?<!\s)\s*\n\s*/g, '，')
      // "我想解决的是：" only leads to the topic, and a list of earlier answers names none.
      .replace(/^(?:[。\s]*(?:现在)?我[^，。：:]{1,16}[：:]\s*)+|^1\. [^]*/, '')
    const first = [
      ...(plain.split(/[，。！？；：,.!?;:、]/).find((part) => /\p{L}/u.test(part)) ?? '').trim(),
    ]
    if (first.length) return first.length > 12 ? `${first.slice(0, 11).join('')}…` : first.join('')
  }
  return '这件事'
}

function seedOf(text: string): number {
  let seed = 0
  for (const character of text) seed = (seed * 31 + character.codePointAt(0)!) % 1_000_003
  return seed
}

/** Characters of one answer, whatever lengths its layout asks for. */
const LONGEST = 100_000

/** Beyond these any text does: nobody reads on, and to look for the least used one takes its time. */
const MOST_CHOICES = 5000

/** Hands out texts for one answer, each once before any comes again. */
class Writer {
  readonly topic: string
  /** The time slots that fill the span which the task names. */
  readonly times: string[]
  readonly #seed: number
  #left = LONGEST
  #choices = MOST_CHOICES
  readonly #used = new Map<string, number>()

  constructor(prompt: string) {
    const task = prompt.split('格式要求如下', 1)[0]!
    this.topic = topicOf(task, task === prompt)
    this.times = times.find(([fits]) => fits.test(task))![1]
    this.#seed = seedOf(this.topic)
  }

  /** The next text that was used least, beginning at a place that depends on the topic. */
  next(choices: readonly string[], start = 0): string {
    this.#choices -= 1
    if (this.#choices < 0) return choices[0]!
    const turned = choices.map((_, at) => choices[(at + start) % choices.length]!)
    const uses = (text: string) => this.#used.get(text) ?? 0
    const text = turned.reduce((best, one) => (uses(one) < uses(best) ? one : best))
    this.#used.set(text, uses(text) + 1)
    return text
  }

  name(hint: string): string {
    if (hint.includes('时间段')) return this.next(this.times)
    if (/事项名称/.test(hint)) return this.topic
    return this.next(names.find(([fits]) => fits.test(hint || '要点'))![1])
  }

  sentence(kind: SentenceKind): string {
    return this.next(sentences[kind], this.#seed).replace('T', () => this.topic)
  }

  /** What a name stands for, when the model knows it. */
  meaning(name: string): string {
    const known = meanings.get(name) ?? ''
    return typeof known === 'string' ? known : this.next(known)
  }

  /** Sentences up to the length that a hint like "不超过60字" asks for, first what is `known`. */
  text(hint: string, kind: SentenceKind, { taken = 0, known = '' } = {}): string {
    const wish = wishes.find(([fits]) => fits.test(hint))
    if (wish) return wish[1]
    const asked = Number(/(?<!\d)(\d+)\s*个?字/.exec(hint)?.[1] ?? 0)
    const room = asked - taken
    if (asked && asked <= 6) return this.name('感受')
    const fits = known !== '' && (!asked || known.length <= room)
    if (asked && room < 24 && !fits)
      return this.next(
        lines.filter((line) => line.length <= Math.max(room, 6)),
        this.#seed,
      )
    const least = /不少于|至少/.test(hint) ? room : 0
    const goal = fits && asked < 100 ? least : Math.max(least, room - 21)
    let text = fits ? known : this.sentence(kind)
    while (text.length < Math.min(goal, this.#left)) text += this.sentence(kind)
    this.#left -= text.length
    return text
  }
}

// ---------------------------------------------------------------- outlines

const isNote = (line: string) => /^(\.{3}|…)+\s*[（(]/.test(line)
const isClosing = (line: string) => /最终总结|总结提炼|诗歌创作/.test(line)
const isLayout = (line: string) => /^(#{2,3}(?!#)|\*\*|\{|\d+\.\s|[-—*]\s|-{2})/.test(line)

/** The lines of the answer layout in a prompt: what follows its first "##" heading. */
function templateOf(prompt: string): string[] {
  // What users wrote stands before this sentence and may hold headings of its own.
  const asked = prompt.lastIndexOf('格式要求如下')
  const all = prompt.slice(Math.max(asked, 0)).split('\n')
  const layout = all.map((line) => line.trim())
  const start = layout.findIndex((line) => /^##(?!#)/.test(line))
  return start < 0 ? [] : layout.slice(start).filter((line) => isNote(line) || isLayout(line))
}

interface Theme {
  number: number
  lines: string[]
  /** What the notes under the theme say to the model. */
  notes: string
}

function readThemes(layout: string[]): Theme[] {
  const themes: Theme[] = []
  for (const line of layout) {
    const heading = /^##(?!#)\s*(\d+)?/.exec(line)
    const last = themes.at(-1)
    if (heading) {
      const number = heading[1] ? Number(heading[1]) : (last?.number ?? 0) + 1
      themes.push({ number, lines: [line], notes: '' })
    } else if (last && isNote(line)) last.notes += line
    else last?.lines.push(line)
  }
  return themes
}

const digits = '一二三四五六七八九'

/** How many themes the notes after the last one ask for: "一共九个核心点", "最少五个阶段". */
function wantedThemes(notes: string): number {
  const count =
    /(?:一共|最少|至少)(?!.{0,3}要点)[^，。；]{0,4}?([\d一二三四五六七八九])(?:到\S)?(?:个(?!要点|字)|次)/
  const found = count.exec(notes)?.[1]
  return found ? Number(found) || digits.indexOf(found) + 1 : 0
}

/** The same theme under another number, wherever it names its own. */
function renumber(theme: Theme, number: number): Theme {
  const own = new RegExp(`(^#{2,3}\\s*|主题|[\\u4e00-\\u9fa5])${theme.number}(?!\\d)`, 'g')
  const change = (line: string) =>
    line.replace(/\{[^{}]*\}|[^{]+/g, (part) =>
      part.startsWith('{') ? part : part.replace(own, `$1${number}`),
    )
  return { number, notes: '', lines: theme.lines.map(change) }
}

/** Templates write out a few themes and count on: the gaps are filled with the theme before them. */
function closeGaps(themes: Theme[], slots: number): Theme[] {
  return themes.flatMap((theme, at) => {
    const next = themes[at + 1]
    // The first theme of a time list is no slot.
    const isSlot = theme.lines[0]!.includes('时间段')
    const wanted = isSlot ? slots + 1 : wantedThemes(theme.notes)
    const last = next ? next.number - 1 : wanted
    // A theme with a name of its own stands once.
    const isOpen = /[{\d]/.test(theme.lines[0]!.replace(/^##\s*\d+/, ''))
    const missing = isOpen ? Math.min(Math.max(last - theme.number, 0), 12) : 0
    return [
      theme,
      ...Array.from({ length: missing }, (_, more) => renumber(theme, theme.number + more + 1)),
    ]
  })
}

function kindOf(text: string): SentenceKind | undefined {
  if (/补充|学习|知识|规律|原理|代码/.test(text)) return 'learn'
  if (/变量|负|困难|冲击|遇到/.test(text)) return 'change'
  if (/增量|创新|方案|规划|步|计划|正|路径|应对|落地|重塑|启发|事项\d/.test(text)) return 'act'
  return /存量|现状|起初|现在的|溯源|处境/.test(text) ? 'stock' : undefined
}

function fillTemplate(layout: string[], writer: Writer): string {
  const end = layout.findIndex(isClosing)
  const themes = closeGaps(readThemes(end < 0 ? layout : layout.slice(0, end)), writer.times.length)
  const closing = end < 0 ? [] : layout.slice(end).filter((line) => !isNote(line))
  const rotation = Object.keys(sentences) as SentenceKind[]
  const written = themes.flatMap(({ lines: template }, at) => {
    const themeKind = kindOf(template[0]!) ?? rotation[at % 4]!
    let pointKind: SentenceKind | undefined
    let known = ''
    return template.map((line) => {
      const isPoint = line.startsWith('###')
      const own = kindOf(line)
      if (isPoint) pointKind = own
      const kind = own ?? pointKind ?? themeKind
      const filled = fillLine(line, writer, kind, known)
      if (isPoint) known = writer.meaning(filled.split(/[\s：]/).at(-1)!)
      return filled
    })
  })
  return [...written, ...fillClosing(closing, writer)].join('\n')
}

function fillLine(line: string, writer: Writer, kind: SentenceKind, known = ''): string {
  const isHeading = line.startsWith('#')
  const taken = line.split('{', 1)[0]!.endsWith('：') ? 5 : 0
  const filled = line.replace(/\{([^{}]*)\}/g, (_, hint: string) => {
    if (line.startsWith('**主题')) return writer.text(hint.includes('字') ? hint : '15字', kind)
    if (!isHeading) return writer.text(hint, kind, { taken, known })
    if (!hint) return ''
    // "视角1：视角名称" keeps its label; a quantity is its own name.
    const [label = ''] = /^(?!格式)[^：，]{1,8}：/.exec(hint) ?? []
    return /^[存变增]量$/.test(hint) ? hint : label + writer.name(hint)
  })
  // A sentence in the middle of a line ends with the line's own mark.
  return filled.replace(/。(?=[；，。])/g, '')
}

/** The closing words; a poem always gets its title and enough lines to be one. */
function fillClosing(layout: string[], writer: Writer): string[] {
  const at = layout.findIndex((line) => line.includes('诗歌创作'))
  const words = at < 0 ? layout : layout.slice(0, at)
  const filled = words.map((line) => fillLine(line, writer, kindOf(line) ?? 'act'))
  if (at < 0) return filled
  const verses = [writer.name('诗'), ...poem].map((verse, index) => `${index + 1}. ${verse}`)
  return [...filled, layout[at]!, ...verses]
}

// ---------------------------------------------------------------- other answers

/** A title and a body, each behind "####". */
function script(writer: Writer): string {
  const turns = (['stock', 'change', 'learn', 'act', 'act'] as const).map(
    (kind, at) => `${at % 2 ? '阿青' : '小林'}：${writer.sentence(kind)}`,
  )
  const scene = '（傍晚，小店里亮着一盏灯，两个人隔着桌子坐下。）'
  return ['####', `${writer.topic}的一天`, '####', scene, ...turns, '（灯光慢慢亮起来。）'].join(
    '\n',
  )
}

/** Clauses of the text itself, evenly taken, as many as fit. */
function summarise(text: string, limit: number): string {
  const parts = text.split(/[，。！？；,!?;\s]+/)
  const clauses = parts.filter((part) => /\p{L}/u.test(part)) // the numbers of a list say nothing
  for (let step = 1; step <= clauses.length; step += 1) {
    // A clause has a sign at least, and another one after it.
    if ((2 * clauses.length) / step - 1 > limit) continue
    const taken: string[] = []
    for (let at = 0; at < clauses.length; at += step) taken.push(clauses[at]!)
    const summary = taken.join('，')
    if (summary.length <= limit) return summary
  }
  return (clauses[0] ?? lines[0]!).slice(0, limit)
}

/** What a question is about, without the words that make it one. */
function subjectOf(question: string): string {
  const bare = question
    .replace(/^(请问|请|帮我|给我|我想要?|我要|你能|能不能|可以|关于)+/, '')
    .replace(/(怎么|如何|怎样)(才能|开始|去|做好?|办)?|[吗呢吧啊]?(?<![？?])[？?]+$/g, '')
  return topicOf(bare, true)
}

/** A message without the addresses of its pictures, which this model can't see. */
const saidIn = (message: string) => message.replace(/（图片：[^（）]*）/g, '').trim()
const unseen = '图片收到了，不过我看不见图里有什么。说说上面是什么、让你想到什么，我陪你理一理。'

function reply(message: string, before: readonly ChatMessage[]): string {
  const question = saidIn(message)
  const asked = before.filter(({ role }) => role === 'user').map(({ content }) => saidIn(content))
  const earlier = asked.filter((text) => [...text].length > 4).map(subjectOf)
  const answer =
    message && !question
      ? unseen
      : talk({ question, topic: subjectOf(question), earlier: earlier.reverse() })
  if (before.some(({ role }) => role === 'assistant')) return answer
  // Said once: who speaks, and that no real model does.
  const role = /扮演【([^】，,。]+)/.exec(before[0]?.content ?? '')?.[1]
  const note = '（这是本机的演示回答；接入模型后，回答会更贴合你的问题。）'
  return [...(role ? [`我是${role}。`] : []), answer, note].join('\n\n')
}
