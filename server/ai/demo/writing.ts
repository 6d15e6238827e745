/*
 * Turns a person's own words into the kind of text that an instruction orders, without any model.
 * writeToOrder first makes sure that the instruction is such an order, then takes the first entry
 * of the task list whose words occur in it and hands the text to that entry's writer. The writers
 * share two helpers: one cuts text into sentences, the other makes a short label of a line. What
 * they add around the person's words is fixed, so the same input gives the same output.
 */
import { poem } from './texts.ts'

/**
 * The end marks are lost in the split, so callers put their own “。” back. Commas don't split;
 * blank text gives an empty list.
 */
export const sentencesOf = (text: string) =>
  text
    .split(/[。！？!?\n；;]+/)
    .map((sentence) => sentence.trim())
    .filter(Boolean)

/**
 * Spreading the string counts whole code points, so an emoji outside the basic plane isn't cut in
 * half at the limit.
 */
const short = (text: string, length = 8) =>
  [...text.replace(/[\s，、,]/g, '')].slice(0, length).join('')

/**
 * A headline needs exactly one T: replace with a string as its pattern changes the first one and
 * leaves others standing.
 */
const headlines = [
  'T，有手就行！',
  '还不懂T？你会后悔的',
  '新手必看！T其实很简单',
  '亲测有效…T这样做就对了',
  'T的正确姿势，建议收藏',
  '万万没想到，T只要三分钟',
  '打工人的T清单，省时省力',
  '别再硬撑！T有更好的办法',
  '保姆级整理：T一看就懂',
  'T这件小事，治愈了我一整天',
]

/**
 * The comma after a filler goes with it, so “嗯嗯，我来了” becomes “我来了”.
 */
export const filler = /(这个|那个|然后呢|就是说|嗯+|呃+)[，,]?/g

/** What each task writes from the person's words; the words of the task tell which it is. */
const tasks: [words: RegExp, write: (text: string) => string][] = [
  [
    /爆款标题/,
    (text) => {
      // The order's own ending has to go before shortening, or it could fill up the eight
      // characters of a brief topic.
      const topic = short(text.replace('。帮写10个爆款标题', '')) || '这件事'
      return headlines.map((line, at) => `${at + 1}. ${line.replace('T', topic)}`).join('\n')
    },
  ],
  [
    /作词人/,
    (text) => {
      const lines = sentencesOf(text).flatMap((line) => line.split(/[，,]/))
      const verse = lines.slice(0, 6).map((line) => short(line, 14))
      const chorus = `${verse[0] ?? '慢慢走'}\n慢慢地唱给你听\n${poem[0]!}\n${poem[1]!}`
      return `（创作：Moravel）\n[Powerfulintro]\n\n[Verse]\n${verse.join('\n')}\n\n[Chorus]\n${chorus}\n\n[bridge]\n${poem[2] ?? poem[0]!}\n\n[Chorus]\n${chorus}\n\n[Ending]`
    },
  ],
  [
    /PPT 大纲/,
    (text) => {
      const all = sentencesOf(text)
      const parts = all.map((line, at) => `第${at + 1}章 ${short(line, 12)}\n- ${line}`)
      const contents = all.map((line, at) => `${at + 1}. ${short(line, 12)}`).join('\n')
      return `封面\n${short(text, 14)}\n\n目录\n${contents}\n\n${parts.join('\n\n')}\n\n结论\n- ${all.at(-1) ?? text}`
    },
  ],
  [
    /演讲者/,
    (text) => {
      const all = sentencesOf(text.replace(filler, ''))
      const joints = ['首先，', '接着，', '同时，', '最后，']
      // The last joint is kept for the last sentence: three sentences get “首先”, “接着” and “最后”. A
      // single one gets none.
      const told = all.map((line, at) =>
        all.length > 1 ? `${joints[at === all.length - 1 ? 3 : at % 3]!}${line}。` : `${line}。`,
      )
      return `各位好。\n\n${told.join('\n\n')}\n\n谢谢大家。`
    },
  ],
  [
    /流量轴报告/,
    (text) => {
      // A text of another form gives the empty array, so both parts fall back to their defaults
      // instead of failing.
      const [, topic = '', conclusion = ''] = /^主题：(.*?);结论：(.*)$/s.exec(text) ?? []
      const about = topic.trim() || '这件事'
      return `${about}：流量轴报告

存量1：说到${about}，眼下大家最常遇到的难处是什么？
存量2：已经有人在做的办法，哪些管用，哪些不管用？

变量1：和二十年前比，${about}变难了，还是变容易了？
变量2：这几年新冒出来的问题和新的办法各是什么？

补充增量1：别的领域有没有现成的道理可以借来用？

创新增量：${conclusion.trim() || '（写下你的结论）'}

这是报告的架子。数据和参考文献要有真实的来源，请查到以后再补上。`
    },
  ],
  [
    /工作报告/,
    (text) => {
      const done = sentencesOf(text).map((line, at) => `${at + 1}. ${line}。`)
      return `工作总结\n\n一、已有的进展\n${done.join('\n')}\n\n二、下一步的打算\n1. 巩固已有的做法，把没有做完的事列成清单。\n2. 每项工作定下负责的人和完成的日子。`
    },
  ],
  [
    /思想汇报/,
    (text) =>
      `思想汇报\n\n敬爱的党组织：\n\n${text.trim()}\n\n今后我会把学到的落到每天的工作里，请党组织继续帮助和监督我。\n\n汇报人：\n日期：`,
  ],
]

/** A text of the writing page, told by what the conversation began with. */
export function writeToOrder(instruction: string, text: string): string | undefined {
  // The instruction must end with this request, its quoted answer two to four characters long.
  // Otherwise the caller gets undefined, as it does when no task matches.
  if (!/请只回答“.{2,4}”。$/.test(instruction)) return undefined
  // Order in the list decides when the first 100 characters hold the words of two tasks.
  return tasks.find(([words]) => words.test(instruction.slice(0, 100)))?.[1](text)
}
