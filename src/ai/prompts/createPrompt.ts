/*
 * Writes the prompts for television stories, stage plays, free imagination and compositions. Most
 * builders give prompt() an opening that depends on the input, a list of themes and sometimes an
 * ending; those layouts are put together once, when the module loads. The script and the
 * composition are plain strings instead. Film dialogs arrive as one text that is split at
 * FIELD_SEPARATOR, while the play builders read the document's sheets, the script taking its
 * outline from the group after the materials.
 */
import { columnText, rowsText, sheetOf, textOf, type PromptPage, type PromptSheet } from './page'
import { definitions } from './sharedThemes'
import { numbered, points, prompt, theme, type Theme } from './template'

/**
 * The play builders read nothing of a page but its sheets, so an object with tablesData alone will
 * do.
 */
type Sheets = Pick<PromptPage, 'tablesData'>

/** Stands between the fields of a film dialog, which are stored as one text. */
export const FIELD_SEPARATOR = '————___'

/**
 * Ends without a stop, because both film prompts continue the sentence with what the stages are to
 * show.
 */
const sixStages =
  '请按讲述的顺序，分六个阶段呈现整个过程。每个阶段都有存量（起初的状态）、遇到的变量（冲击、变化和机会都是变量）和增量（怎么应对）'

/**
 * Lays out both film stories. Three stages are spelled out and a note asks for six, so the heading
 * after them carries a fixed 7; it has to change if the number of stages does.
 */
function filmThemes(variable: string, stageNote: string): (Theme | string)[] {
  const tell = '娓娓道来，引人入胜，80字'
  return [
    ...numbered(3, (n) =>
      theme(`{阶段${n}}`, [
        ['存量', `起初的状态，${tell}`],
        ['变量', variable],
        ['增量', `怎么应对，${tell}`],
      ]),
    ),
    `主线和支线清晰，生动，有画面感，留有悬念。${stageNote}一共写六个阶段`,
    theme('## 7 基础代码', points('{基础代码N}', '简短描述，20字')),
    '这个主题的基础代码，最少3个，最多9个',
    theme('编织原理', points('{编织原理N}', '写出本质，30字')),
    '编织原理是藏在剧情和人物里的生存策略和人生智慧，写最突出的三条，越接近本质越好',
    theme('编织过程', points('{编织过程N}', '描述这一步，30字')),
    '编织过程要用上基础代码，遵循编织原理，清晰而层层递进，有几步写几步',
  ]
}

/**
 * The poem's title counts as an entry of its own: filmEnding(2) gives three entries and
 * filmEnding(4) gives five.
 */
const filmEnding = (verses: number) => ({
  closing: ['一句有人文哲理的总结'],
  closingNote: '总结写几条，视情况而定',
  poem: ['诗的标题', ...numbered(verses, () => '一行诗，富有哲理')],
})

/**
 * The response goes into both increments of an act, so its wording must suit the first and the
 * second turn alike.
 */
const act = (name: string, response: string): Theme =>
  theme(`{${name}：这一幕的名称}`, [
    ['存量', '简要描述场景和开场'],
    ['变量1', '简要描述冲突怎样升级、设下什么悬念'],
    ['增量1', `简要${response}`],
    ['变量2', '简要描述冲突怎样再升级、设下什么悬念'],
    ['增量2', `简要${response}`],
  ])

/** Stories, plays and free imagination. */
export const createPrompt = {
  generateAIPromptWordLS_filmyizhi: prompt(
    (input: string) => {
      // A field that is missing becomes "", and parts after the second are dropped. "拖延————___述"
      // gives the title 拖延 and the description 述.
      const [title = '', description = ''] = input.split(FIELD_SEPARATOR)
      // Brings its own final stop, so the places that quote it add none.
      const subject = `“${title}”。${description}。`
      return `请给我讲一个精彩的电视剧故事，讲得生动，让人听得入迷，被它打动。主题是：${subject}
${sixStages}，呈现的是：${subject}
${definitions}然后用这三个定义来拆解：${subject}`
    },
    filmThemes('遇到了什么，娓娓道来，引人入胜，80字', ''),
    filmEnding(2),
  ),

  generateAIPromptWordLS_filmweizhi: prompt(
    (input: string) => {
      // The order of the fields is the contract with the dialog. With two fields the conflicts are
      // "" and their sentence stays, with nothing after the colon.
      const [title = '', roles = '', conflicts = ''] = input.split(FIELD_SEPARATOR)
      return `请给我讲一个发生在未来的精彩电视剧故事，讲得生动，让人听得入迷，被它打动，对白要精彩。主题是：${title}。角色有：${roles}。冲突与增量是：${conflicts}。
${sixStages}，呈现的是“${title}”。
${definitions}然后用这三个定义来拆解“${title}”。`
    },
    filmThemes('抓人眼球的冲突和伏笔，80字', '适合的地方写出对白。'),
    filmEnding(4),
  ),

  /** From the materials in the first sheet of the third group. */
  generateAIPromptOutline: prompt(
    (page: Sheets) => {
      // Groups count from 0, so 2 is the third. A missing sheet throws here, before any text is
      // built.
      const sheet = sheetOf(page, 2)
      // Counts columns from 1, as the prompt below does: column(9) reads jilu[8]. A sheet with
      // fewer than nine columns makes columnText throw.
      const column = (n: number) => columnText(sheet, n - 1)
      // The line break after the last material is what puts point 3 of the prompt on a line of its
      // own.
      const materials = [3, 4, 5, 6, 7].map((n) => `${column(n)},\n`).join('')
      return `请根据下面的素材和要求，写一份舞台剧剧本大纲。
1. 主题和中心思想：【${column(1)},\n${column(2)}】。
2. 素材：${materials}3. 场景、人物和风格要求：${column(8)}。
4. 冲突和转折设置：${column(9)}。`
    },
    [
      theme('{能量主题}', [
        ['剧名', '剧名'],
        ['主题和中心思想', '简要描述'],
        ['类型和时长', '简要描述'],
        ['故事简述', '简要描述'],
      ]),
      theme('{人物设定}', points('{人物N}', '简要描述身份、性格和想要什么')),
      '最少3个人物，最多9个人物',
      act('第一幕', '描述怎么应对'),
      act('第二幕', '描述怎么应对'),
      act('第三幕', '描述落幕、高潮或尾声'),
      theme('{舞台基础代码}', [
        ['道具', '简要描述'],
        ['灯光', '简要描述'],
        ['音效', '简要描述'],
      ]),
      '还可以有更多，最少3个，最多9个',
      theme('{舞台编织原理}', points('{编织原理N}', '简要描述')),
      '编织原理是大纲这样设计的根本原因、构成原理和本质规律，最少3条，最多9条',
    ],
  ),

  /** From the outline in the first sheet of the fourth group. The answer is a script, no outline. */
  generateAIPromptScript: (page: Sheets) =>
    `请把下面的情景剧大纲写成一个让人满意、可以直接排练的剧本。要求如下：
1. 每个剧情节点都有具体的、看得见的场景。
2. 人物要更立体：台词符合各自的性格和身份，有动作和微表情，人物之间有互动。
3. 补足剧情细节：在关键的剧情节点之间加上过渡的小事件，让剧情顺畅。
4. 严格使用剧本格式：
   - 场景标题：全角方括号里写场次，后面依次是地点、时间和气氛，用“ - ”隔开。例如：【第一场】老街茶馆 - 清晨 - 安静
   - 人物名字靠左，加粗。例如：**林晓**
   - 台词写在名字下面，靠左。例如：这壶茶，我等了三年。
   - 动作和场景提示写在括号里，用斜体。例如：*（放下茶杯，看向窗外）*
   - 结尾写落幕提示：全角方括号里写落幕，后面是最后的画面。例如：【落幕】灯光渐暗，只剩茶杯上的热气
5. 全文不超过10000字。
6. 正文之前要有标题，在标题前面和正文前面各加上“####”。除此之外，不要再使用“####”。
【情景剧大纲】：${rowsText(sheetOf(page, 3).jilu.slice(1, -1))}`,

  generateAIPromptWordLS_imagine: prompt(
    (inspiration: string) =>
      `人会被触动，会惊喜，会无边无际地想象，于是有了创造。想象没有边界，出人意料，灵光一闪。
请就这个灵感或感受无边无际地想象：【${inspiration}】
先自由想象，想到什么说什么；再用三量来想：它的存量（起初的状态）、遇到的变量（冲击、变化和机会），以及增量，在这里就是创意；然后想它的基础代码（基本的构成或单元）和编织原理（根本原因、构成原理和本质规律）；最后创新地想象。`,
    [
      '用第一人称，像人一样去想象，把想到的说出来',
      theme('Moravel1', '自由想象，不少于130字', '一个感受词，10个字以内'),
      theme('Moravel2', '继续自由想象，不少于120字', '一个感受词，10个字以内'),
      theme(
        '三量思考',
        [
          ['存量', '起初的状态，不少于50字'],
          ['变量', '遇到的变化，不少于50字'],
          ['补充增量', '需要用到的知识或原理，不少于30字'],
          ['创新增量', '创意，不少于50字'],
        ],
        '一个感受词，10个字以内',
      ),
      theme(
        '基础代码编织原理',
        [['基础代码', '3到6个基础代码，用“、”隔开'], ...points('编织原理N', '描述这条原理')],
        '一个感受词，10个字以内',
      ),
      '写三到六个基础代码、三条编织原理',
      '接下来用第一人称写五次想象，每次都和前一次不同，越来越天马行空，越来越没有框架',
      theme(
        '0-1无限想象1',
        [
          [
            '{创意：创意名称}',
            '在自由想象、三量、基础代码和编织原理的基础上创新地想象，不少于150字',
          ],
        ],
        '简短总结',
      ),
      ...numbered(4, (n) =>
        theme(`0-1无限想象${n + 1}`, [['{创意：创意名称}', '继续想象，不少于120字']], '简短总结'),
      ),
    ],
  ),
}

/** From the flow sheet that stands before a composition. The answer is a text, no outline. */
export const compositionPrompt = ({ jilu }: PromptSheet) =>
  `根据大纲内容，帮我形成一个满意的作文。要求：
1.小学生初中生能看懂的作文，让场景有画面感，段落清晰，生僻字少；
2.人物塑造深化。有一定的台词互动；
3.中心思想明确，立意正确。
4.字数不要超过2000字
5.正文前要有一个题目，题目和正文前都要加####

大纲内容为：${jilu
    .filter((cells) => cells.some(textOf))
    .map((cells) => `${cells.map(textOf).join('：')}。`)
    .join('\n')}`
