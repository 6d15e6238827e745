/*
 * Feeds model answers, written as loose Markdown, to `OutlineReader` and compares the outline of
 * themes, points, summaries and closing words that comes out. Most cases hand over a whole answer
 * through `read` and compare it in the short notation of `themesOf`. The streaming cases add small
 * pieces to one reader and look at `outline` in between, since it must be usable at any moment.
 * The last test covers `thoughtFilter`, which works on the raw pieces of text.
 */
import { describe, expect, it } from 'vitest'
import { OutlineReader, thoughtFilter } from './answerReader'
import type { AnswerOutline } from './outline'

/**
 * Hands everything over in one piece. The newline at the end completes the last line too.
 */
function read(...lines: string[]): AnswerOutline {
  const reader = new OutlineReader()
  reader.add(`${lines.join('\n')}\n`)
  return reader.outline
}

/** Themes as "name[point=text/text]", with the summary behind. */
const themesOf = ({ themes }: AnswerOutline) =>
  themes.map(({ name, points, summary }) => {
    // `甲[乙=丙/丁 戊=]` is a theme 甲 whose point 乙 has two texts and whose point 戊 has none. A point
    // without a name begins with the equals sign, as in `丁[=戊]`.
    const all = points.map((point) => `${point.name}=${point.descriptions.join('/')}`)
    return `${name}[${all.join(' ')}]${summary.replace(/<\/?p>/g, '')}`
  })

// A number goes only where it counts headings: `## 1 8:00-9:00` becomes `8:00-9:00`, while `##
// 24小时` keeps its 24. Text before the first named point is dropped, like 引子, but a theme without
// named points keeps its text under a nameless one.
it.each<[what: string, lines: string[], themes: string[]]>([
  [
    'numbers of all kinds',
    ['## 1. 甲', '### 1.1、乙', '## 二、丙', '### 2.1：丁', '## （3）戊', '### 3.1. 己：'],
    ['甲[乙=]', '丙[丁=]', '戊[己=]'],
  ],
  [
    'names that begin with a number',
    ['## 1 8:00-9:00', '### 3个习惯', '## 24小时', '### 5G时代', '## 3 2027年'],
    ['8:00-9:00[3个习惯=]', '24小时[5G时代=]', '2027年[]'],
  ],
  [
    'bold print, code marks and quotes',
    ['## **1 甲**', '**闲话**', '### **1.1 乙**', '**描述**：好', '> `再`说', '1. **丙**：丁'],
    ['甲[乙=描述：好/再说/丙：丁]'],
  ],
  ['headings one level off', ['# 1 甲', '## 1.1 乙', '丙', '# 2 丁'], ['甲[乙=丙]', '丁[]']],
  [
    'a title and words around the answer',
    ['好的，这是方案：', '# 早起', '```markdown', '## 1 甲', '### 1.1 乙', '丙', '```', '再见'],
    ['甲[乙=丙]'],
  ],
  [
    'a goodbye below the last point',
    ['## 1 甲', '### 1.1 乙', '丙', '---', '## 2 丁', '戊', '', '希望以上内容有帮助！'],
    ['甲[乙=丙]', '丁[=戊]'],
  ],
  ['a title that looks like a theme', ['## 早起方案', '说明', '## 1 甲', '### 乙'], ['甲[乙=]']],
  [
    'points without headings',
    [
      '## 1 甲',
      '引子',
      '1. 乙：丙',
      '   - 丁',
      '- **戊**',
      '## 2 己',
      '**1. 庚**',
      '辛',
      '- 每天**一次**',
    ],
    ['甲[乙=丙/丁 戊=]', '己[庚=辛 每天一次=]'],
  ],
  [
    'text below an empty line',
    ['## 1 甲', '', '---', '### 1.1 乙', '', '如果你想早起，先早睡。', '', '如果需要细化，告诉我'],
    ['甲[乙=如果你想早起，先早睡。]'],
  ],
  [
    'advice that begins like a goodbye',
    [
      '## 1 甲',
      '### 1.1 乙',
      '丙',
      '',
      '希望孩子养成习惯，可以随时调整时间。',
      '',
      '如果太累，寻求家人的帮助。',
      '',
      '以上三步每周调整一次。',
      '- 丁',
    ],
    [
      '甲[乙=丙/希望孩子养成习惯，可以随时调整时间。/如果太累，寻求家人的帮助。/以上三步每周调整一次。/丁]',
    ],
  ],
  [
    'a goodbye that the answer goes on behind',
    [
      '## 1 甲',
      '乙',
      '',
      '如果需要，随时告诉我',
      '丙',
      '## 2 丁',
      '戊',
      '',
      '希望这些对你有帮助。',
    ],
    ['甲[=乙/如果需要，随时告诉我/丙]', '丁[=戊]'],
  ],
  [
    'a beginning with number 0',
    ['## 0 起初', '存量：时间', '## 1 甲'],
    ['起初[=存量：时间]', '甲[]'],
  ],
  [
    'summaries in a row below unnumbered themes',
    ['## 甲', '### 乙', '## 丙', '### 丁', '**主题1总结**：一', '**主题2总结**：二'],
    ['甲[乙=]一', '丙[丁=]二'],
  ],
  ['a theme with text alone', ['## 1 甲', '乙', '丙', '## 2 丁'], ['甲[=乙/丙]', '丁[]']],
  [
    'a table',
    ['## 1 甲', '| 事 | 怎么做 | 时间 |', '|:--|---|--|', '| 乙 | 丙 | 早上 |', '| 丁 | | |'],
    ['甲[乙=丙，早上 丁=]'],
  ],
  [
    'summaries by the number of their heading, else of the open theme',
    [
      '## 1 甲',
      '**主题1总结:** 一',
      '## 7 乙',
      '主题7总结：',
      '二',
      '## 丙',
      '### **主题三总结**：三',
    ],
    ['甲[]一', '乙[]二', '丙[]三'],
  ],
  [
    'words that elsewhere mark the end',
    ['## 1 诗歌创作的乐趣', '### 1.1 写最终总结', '总结提炼很重要'],
    ['诗歌创作的乐趣[写最终总结=总结提炼很重要]'],
  ],
])('reads %s', (_, lines, themes) => {
  // Where an answer stops matters as much as how its lines read. A goodbye is cut only at the end:
  // `如果需要，随时告诉我` stays as text when 丙 and another theme follow it, while the last line of the same
  // answer goes.
  expect(themesOf(read(...lines))).toEqual(themes)
})

it.each<[what: string, lines: string[], sentence: string, poem: string[]]>([
  [
    'on the line of their marks',
    ['## 最终总结', '**总结提炼**：早睡 & 早起', '**诗歌创作：** 《晨》', '1. 天亮了'],
    '早睡 &amp; 早起',
    ['《晨》', '天亮了'],
  ],
  ['below the heading alone', ['## 最终总结', '', '早睡'], '早睡', []],
  [
    'without what follows them',
    ['### 诗歌创作', '', '春', '', '夏', '', '希望这些对你有帮助！', '还有别的吗？'],
    '',
    ['春', '', '夏', ''],
  ],
  ['up to a line across', ['**诗歌创作**', '春', '---', '好了', '## 备注'], '', ['春']],
])('reads closing words %s', (_, lines, sentence, poem) => {
  // A theme comes first, as closing words follow themes in an answer. `toEqual` wants both fields,
  // so a missing sentence must be "" and a missing poem []. The sentence is escaped for HTML, `&`
  // to `&amp;`, and a poem keeps its empty lines between and after verses, but not the one before
  // the first.
  expect(read('## 1 甲', ...lines).finalSummary).toEqual({ oneSentence: sentence, poem })
})

it('tells goodbyes from advice at the end of an answer', () => {
  // The text stands last, below an empty line, where a goodbye would be cut. Its first six signs
  // are enough to find it, as the rest of the answer is only 甲 and 乙.
  const isRead = (text: string) =>
    themesOf(read('## 1 甲', '乙', '', text))[0]!.includes(text.slice(0, 6))
  const goodbyes = [
    '希望这份方案能给你一些启发。',
    '希望对您有所帮助。',
    '以上内容仅供参考，请根据实际情况调整。',
    '如果你愿意，我还可以把它整理成表格。',
    '如有其他问题，欢迎继续提问！',
    '需要我帮你把它做成日程表吗？',
    '（注：每个要点均控制在60字以内）',
  ]
  const advice = [
    '希望每天多睡一小时，可以随时调整闹钟。',
    '希望你能在焦虑时用呼吸帮助自己平静。',
    '以上做法可以帮助你更快入睡。',
    '如果我觉得难，需要我自己先停下来。',
    '如果早上起不来，我会再睡十分钟。',
  ]
  // Comparing lists instead of single booleans makes a failure show the very sentences that were
  // judged wrongly.
  expect(goodbyes.filter(isRead)).toEqual([])
  expect(advice.filter(isRead)).toEqual(advice)
})

describe('while it streams', () => {
  // One complete theme with a heading, a point, a text of 60 signs and a summary, so that every
  // kind of line gets cut in the streaming tests.
  const theme = (n: number) =>
    `## ${n} 主题${n}\n### ${n}.1 要点\n1. ${'想一想'.repeat(20)}\n**主题${n}总结**：好\n`

  it('shows nothing that a longer answer takes back', () => {
    const answer = `${theme(1)}${theme(2)}## 最终总结\n**总结提炼**：\n1. 甲\n**诗歌创作**：\n1. 春\n`
    const reader = new OutlineReader()
    let before = ''
    // One sign at a time, so the outline is also read in the middle of a number, a mark or a
    // heading.
    for (const sign of answer) {
      reader.add(sign)
      const { themes, finalSummary } = reader.outline
      // Only the Chinese signs are compared, because the quotes and brackets of the JSON move
      // behind each addition and would break the prefix.
      const shown = JSON.stringify([themes, finalSummary]).replace(/[^\u4e00-\u9fa5]/g, '')
      // What is shown may grow but not change. If `**主题1` appeared as a text before its line
      // turned out to be a summary, the next state would no longer begin with the earlier one.
      expect(shown.startsWith(before)).toBe(true)
      before = shown
    }
  })

  it('drops copied braces and keeps finished themes as they are', () => {
    const reader = new OutlineReader()
    reader.add('## 1 {甲}\n### 1.1 {乙}\n## 2 丙\n')
    const finished = reader.outline.themes[0]
    reader.add('### 2.1 丁\n')
    expect(themesOf(reader.outline)).toEqual(['甲[乙=]', '丙[丁=]'])
    // `toBe` asks for the same object, so an equal copy would fail. 甲 was finished when 丙 began,
    // and later pieces must not build it anew.
    expect(reader.outline.themes[0]).toBe(finished)
  })

  it('costs its length, not its square', () => {
    // Reading all of it again for each piece takes half a minute at this length.
    const answer = Array.from({ length: 1000 }, (_, n) => theme(n + 1)).join('')
    const reader = new OutlineReader()
    const start = performance.now()
    let seen = 0
    // The whole is over 100,000 signs, which makes more than 20,000 pieces. Reading `outline`
    // after each one puts its cost into the measured time as well.
    for (let at = 0; at < answer.length; at += 5) {
      reader.add(answer.slice(at, at + 5))
      seen = reader.outline.themes.length
    }
    // Makes sure that the time below was spent on reading all the themes, not won by skipping
    // some.
    expect(seen).toBe(1000)
    expect(performance.now() - start).toBeLessThan(2000)
  })
})

it('leaves out what a model thinks aloud before its answer', () => {
  // `thoughtFilter()` runs once for each call of `heard`, and the function it gives sees all the
  // pieces in order. It has to remember what came before, since a tag may be split between two of
  // them.
  const heard = (...pieces: string[]) => pieces.map(thoughtFilter()).join('')
  // Both tags arrive in halves. The empty lines behind the thoughts go too, but `<起>` is no such
  // tag and stays.
  expect(heard('<thi', 'nk>先想', '一想</th', 'ink>\n\n早', '<起>')).toBe('早<起>')
  // Without thoughts nothing is lost: the newline at the start stays, and so does `<b>`, although
  // it also comes in two pieces.
  expect(heard('\n', '<b', '>早')).toBe('\n<b>早')
})
