/*
 * Feeds `MarkdownParser` short answers, many of them with the deviations that a heading, item or
 * label may show, and compares what was read in a compact notation. The later tests cover the
 * sections that compete for the same lines, closing words and assistants, and then the way back
 * from an outline to Markdown.
 */
import { describe, expect, it } from 'vitest'
import { MarkdownParser, type AnswerOutline } from './outline'

const parse = (...lines: string[]) => new MarkdownParser().parse(lines.join('\n'))
/** Themes as "name[point=text/text]", with the summary after "=". */
const themesOf = ({ themes }: AnswerOutline) =>
  themes.map(({ name, points, summary }) => {
    // A point's name and its texts are joined by "/", so `甲/### 乙` means that the second heading
    // was read as text of the first point.
    const all = points.map((point) => [point.name, ...point.descriptions].join('/'))
    return `${name}[${all.join(' ')}]${summary}`
  })

// Some rows show limits of the patterns: a theme number is skipped but not the period behind it,
// an item mark needs a blank after it, so "1.五" stays whole, and a summary for theme 9 is dropped
// when there are two themes.
it.each<[what: string, lines: string[], themes: string[]]>([
  ['a theme and a point', ['## 1 存量', '### 1.1 能力', '1. 会写'], ['存量[能力/会写]']],
  ['headings without blanks', ['##2人群', '###1.2能力', '会写'], ['人群[能力/会写]']],
  ['"总结" after a theme name', ['## 1 主题一总结', '## 总结'], ['主题一[]', '总结[]']],
  ['a period after a theme number', ['## 1. 主题'], ['. 主题[]']],
  ['a bullet, a plain number, no name', ['## a', '### • 甲', '### 2 乙', '### 1.3'], ['a[甲 乙 ]']],
  ['an unnumbered point heading as text', ['## a', '### 1 甲', '### 乙'], ['a[甲/### 乙]']],
  [
    'text before the first point',
    ['## a', '### 1 甲', '## b', '闲话', '### 1 乙'],
    ['a[甲]', 'b[乙]'],
  ],
  [
    'item marks',
    ['## a', '### 1 甲', '2. 一', '- 二', '— 三', '* 四', '1.五', '**六**', '--七'],
    ['a[甲/一/二/三/四/1.五/--七]'],
  ],
  ['runs of blanks, Windows line ends', ['## 1   a\r', '  ### 1  甲  乙\r'], ['a[甲 乙]']],
  [
    'a summary filed by its number',
    ['## a', '## b', '### 1 甲', '**主题1总结**： 好', '**主题9总结**：无', '**主题2总结**:1<2'],
    ['a[]<p>好</p>', 'b[甲]<p>1&lt;2</p>'],
  ],
  ['a heading cut after its marks', ['## a', '### 1 甲', '乙', '##'], ['a[甲/乙]']],
  ['an answer that is no outline', ['你好', '### 1 甲', '**主题1总结**：好'], []],
])('reads %s', (_, lines, themes) => {
  expect(themesOf(parse(...lines))).toEqual(themes)
})

describe('closing words', () => {
  // For the summary an empty list means that its heading never came. In a poem even "## 夏" is a
  // line like the others, and "最终总结" hands the lines back to the summary that was still open.
  it.each<[string, string[], string | never[], string[]]>([
    ['none', ['## a'], [], []],
    [
      'a summary',
      ['**总结提炼**：丢弃', '甲', '', '乙 & 丙', '## b', '丁'],
      '甲<br /><br />乙 &amp; 丙',
      [],
    ],
    ['a poem to the end', ['**诗歌创作**：', '1. 春', '', '## 夏'], [], ['春', '', '## 夏']],
    [
      'a summary that goes on after the poem',
      ['总结提炼', '甲', '诗歌创作', '春', '最终总结', '乙'],
      '甲<br />乙',
      ['春'],
    ],
  ])('reads %s', (_, lines, oneSentence, poem) => {
    expect(parse(...lines).finalSummary).toEqual({ oneSentence, poem })
  })
})

describe('assistant sections', () => {
  // The indentation is harmless because each line is trimmed. The two spellings of "助手解构" give the
  // same name and so one section.
  const outline = new MarkdownParser().parse(
    `## a
    ### 1 甲
    ## 助手解构：主题
    落空
    **结论**：A
    继续
    **方案**：
    B
    ## 助手思考结论
    **结论**：C
    ## 助手解构 ：主题
    又
    ## 落空
    ### 2 乙`,
  )

  it('keep labelled texts; later text goes to the section made last', () => {
    const contents = Object.values(outline.thinkSummary).map(({ name, content }) => [name, content])
    // "落空" came before any label and is lost. "又" follows the reopened first section but is added
    // to the second, which was made last.
    expect(contents).toEqual([
      ['助手解构 ：主题', { 结论: 'A\n继续', 方案: 'B' }],
      ['助手思考结论', { 结论: 'C\n又' }],
    ])
    // "## 落空" only closes the assistant section and makes no theme, so "乙" joins theme "a".
    expect(themesOf(outline)).toEqual(['a[甲 乙]'])
  })

  it('come back from Markdown as they were', () => {
    const parser = new MarkdownParser()
    // Here `toMarkdown` gets the bare record of sections, not a whole outline.
    expect(parser.parse(parser.toMarkdown(outline.thinkSummary)).thinkSummary).toEqual(
      outline.thinkSummary,
    )
  })
})

it('writes an outline as Markdown', () => {
  const outline = parse('## a', '### 1 甲', '一', '总结提炼', '好', '诗歌创作', '春', '夏')
  // Numbers of points aren't kept, so "### 1 甲" comes out without one; poem lines are numbered
  // afresh from 1.
  expect(new MarkdownParser().toMarkdown(outline)).toBe(
    '## a\n### 甲\n- 一\n\n## 总结提炼\n好\n\n## 诗歌创作\n1. 春\n2. 夏',
  )
})
