/*
 * Writes the prompts that lead one problem through successive rounds of thinking, with each round
 * quoting what the page's sheets hold at the moment of the call. Small readers at the top turn
 * title, intro, added columns, summaries and plans into plain text, and the entries of stepPrompt
 * set these into their openings. Sheets that a later prompt quotes must therefore be filled before
 * it is called. Prompts that need learning text wait for chouBiaoChi first and return a promise;
 * the others return their text directly.
 */
import { drawOne } from '@/text/draw'
import { columnText, rowsText, sheetOf, textOf, withoutTags, type PromptPage } from './page'
import { deductions } from './sharedThemes'
import { askFor, numbered, points, prompt, theme, writeTemplate } from './template'
import { thinkPrompt } from './thinkPrompt'

/**
 * Passed in by the caller, so the prompts hold no library access or source of chance of their own.
 * If chouBiaoChi rejects, the prompt that waits for it rejects too and yields no text.
 */
export interface StepTools {
  /** Draws learning text for a topic: so many articles of the ruler library. */
  chouBiaoChi: (topic: string, count: number) => Promise<string>
  /**
   * Handed to drawOne for two choices: the nature word of the six-layer study and the way of
   * thinking in the second step.
   */
  random: () => number
}

/**
 * Splitting at "、" means that no word may contain that sign, and a trailing one would add an empty
 * word. The list must not become empty, because the draw from it is asserted to give a word.
 */
const natureWords =
  '月亮、北极星、宇宙、超新星、雪山、山、空气、雨露、火、风、水、雷、湖泽、长江、黄河、闪电、台风、冰川、狐狸、狼群、鲲鹏、青松、人参、黄精、小麦、大米'.split(
    '、',
  )

/** Ways of thinking for the second step; summing up comes twice as often as the others. */
const patterns = [
  { build: thinkPrompt.generateAIPromptWordLS_suYuanGuiHua, learns: true },
  { build: thinkPrompt.generateAIPromptWordLS_doubleViews, learns: true },
  { build: thinkPrompt.generateAIPromptWordLS_SuYangXing },
  { build: thinkPrompt.generateAIPromptWordLS_QuanJuErJi },
  { build: thinkPrompt.generateAIPromptWordLS_ZongJieGuiLing },
  { build: thinkPrompt.generateAIPromptWordLS_QingXuGuiLing },
  { build: thinkPrompt.generateAIPromptWordLS_HerButong, learns: true },
  { build: thinkPrompt.generateAIPromptWordLS_ZongJieGuiLing },
]

/**
 * A page without extJson or without an intro counts as having an empty description.
 */
const description = ({ extJson }: PromptPage) => withoutTags(extJson?.thinkIntro ?? '')
const title = ({ thinkTitle }: PromptPage) => withoutTags(thinkTitle)
/**
 * Empty parts keep their place in the join: title "T", no description and an extra "S" give
 * "T..S".
 */
const problem = (page: PromptPage, ...more: string[]) =>
  [title(page), description(page), ...more].join('.')

/** What the user added for the later steps: a column each. */
const added = (page: PromptPage, column: number) => columnText(sheetOf(page, 7), column)
/**
 * The group is the sheet number: sheets 1 to 3 hold the summaries of the three rounds of thinking.
 */
const summary = (page: PromptPage, group: number) => textOf(sheetOf(page, group).onezong)
/**
 * Quoted by both the weiguan and the jicheng prompt, so a change here alters what both compare
 * with the user's wishes.
 */
const firstPlan = (page: PromptPage) => rowsText(sheetOf(page, 4).jilu)

/**
 * The template is fixed when the module loads; page and learning text enter only through the
 * opening. The notes between the themes tell the model where each theme gets its material, so they
 * must stay directly before the theme they explain.
 */
const sanLiang = prompt(
  (page: PromptPage, learning: string) =>
    `我遇到的问题是：【${problem(page)}】。
我新的想法和疑问是：【${added(page, 2)}】。
请先学习这些内容：【${learning}】。然后在此基础上，结合你自己的知识，像人一样思考，全程用口语表达。`,
  [
    '存量1是我一开始就有的存量：手里的能力、资源、计划和想法',
    theme('存量1', points('{要点N}', '描述，60字'), '一句金句'),
    '存量2是我新的想法里的存量',
    theme('存量2', points('{要点N}', '描述，60字'), '一句金句'),
    '变量1从问题里提炼：遇到的难题是变量，好的机会也是变量',
    theme('变量1', points('{要点N}', '描述，60字'), '一句金句'),
    '变量2把我新的疑问当作变量，有几个写几个，没有就写“无”',
    theme('变量2', points('{要点N}', '描述，60字'), '一句金句'),
    theme('补充增量1', '用第一人称复述并学习所给内容的要点，180字', '一句话总结'),
    theme('补充增量2', '接着复述并学习其余的要点，180字', '一句话总结'),
    ...numbered(3, (n) =>
      theme(`创新增量${n}`, points('{要点N}', '描述，60字'), '一句感受、观点或规律，15个字以内'),
    ),
    '创新增量1到3，把前面的一切融在一起，用第一人称分三步向前思考：怎样进化、生存、繁衍和发展。不重复已有的内容，要写本质的、在许多情况下通用的办法；语言平实直接，少用比喻和生僻词；事情、人和心理都要照顾到',
  ],
  {
    closing: [
      '存量：{我面对的存量，50字}',
      '变量：{我面对的变量，50字}',
      ...numbered(3, (n) => `创新增量${n}：{用到的第${n}个创新增量，50字}`),
    ],
  },
)

/**
 * Each round pairs an added column with a summary one number lower: column 2 with sheet 1, column
 * 3 with sheet 2, column 4 with sheet 3.
 */
const hongguan = prompt(
  (page: PromptPage, learning: string) => {
    const chain = sheetOf(page, 3)
    // Takes the first two cells of each entry and the cateInfo item at the same index, so both
    // lists must keep the same order. Each piece brings its own leading "，": cells a and b with
    // info c give "，a，b，c", which can follow the third summary directly.
    const course = chain.jilu.map(
      (cells, column) =>
        `，${textOf(cells[0])}，${textOf(cells[1])}，${textOf(chain.cateInfo?.[column])}`,
    )
    // The template's last note refers to these rounds and to 想法1 and 想法2 by name, so labels here
    // and there must change together.
    return `我的情况是：【${problem(page)}】。
第一遍思考，想法1：【${added(page, 2)}】，想法2：【${summary(page, 1)}】。
第二遍思考：【${added(page, 3)}】，【${summary(page, 2)}】。
第三遍思考：【${added(page, 4)}】，【${summary(page, 3)}${course.join('')}】。
补充学习：【${learning}】。
请先总结出我解决问题的增量方案，再丰富其中的要点，形成一个完整的方案。`
  },
  [
    theme('{主题1}', points('{要点N}', '描述，50字', 6)),
    ...numbered(3, (n) => theme(`{主题${n + 1}}`, points('{要点N}', '描述，50字'))),
    theme('{主题5}', points('{要点N}', '描述，50字以上')),
    theme('{主题6}', points('{要点N}', '描述，50字')),
    '主题1到3分别总结三遍思考，第一遍里想法1在前、想法2在后；主题4从补充学习的内容里学习；主题5搜索全网，推导出解决问题的要点；主题6把所有内容合成一个系统的方案，涉及情绪和心理的，先处理情绪和心理。要点可以按需要增加',
  ],
)

/** The steps that take a problem through the whole course of thinking, each from what is there. */
export function stepPrompt({ chouBiaoChi, random }: StepTools) {
  return {
    // Calls askFor and writeTemplate itself because the template contains a word drawn anew for
    // each call, while prompt is given a template that is already built.
    generateAIPromptWordLS_allStudy: (page: PromptPage, structure: string) =>
      askFor(
        `我遇到的问题是：【${problem(page, structure)}】。
请先分析这个问题，再为它挑选学习内容。一共六层，由浅入深。`,
        allStudyTemplate(drawOne(natureWords, random)!),
      ),

    async generateAIPromptWordLS_liushui(page: PromptPage, structure: string) {
      // Serves twice: as the topic for drawing articles and as the statement that the chosen way
      // of thinking works on.
      const statement = `我想解决的是：${problem(page, structure)}。我的触动是：${added(page, 1)}`
      const { build, learns } = drawOne(patterns, random)!
      // The library is asked only if the drawn pattern is marked as learning; the others have no
      // learns field and skip that call.
      return build(statement, learns ? await chouBiaoChi(statement, 1) : '')
    },

    async generateAIPromptWordLS_sanLiang(page: PromptPage) {
      // Includes the user's new ideas from column 2, so the three articles are drawn for them as
      // well as for the original problem.
      const topic = `${title(page)}。${description(page)}。${added(page, 2)}`
      return sanLiang(page, await chouBiaoChi(topic, 3))
    },

    generateAIPromptWordLS_lian: prompt(
      (page: PromptPage) =>
        `我的情况是：【${summary(page, 2)}】。
我补充的创新增量或变量是：【${added(page, 3)}】。
请顺着解决问题的过程来推演：从我的情况里找出存量1和变量1，把情况里的创新增量当作补充增量1，把我补充的增量当作创新增量1；然后继续往下想，接下来会出现哪些意想不到的变量，又该怎么应对。`,
      deductions,
    ),

    generateAIPromptWordFC_hongguan: async (page: PromptPage) =>
      hongguan(page, await chouBiaoChi(title(page) + description(page), 1)),

    generateAIPromptWordLS_weiguan: prompt(
      (page: PromptPage) =>
        `我想做的事是：【${problem(page)}】。
我最初的方案是：【${firstPlan(page)}】。
我优化后的方案是：【${added(page, 5)}】。
请把两个方案拆开，找出本质的、共性的、核心的要点，分成基础代码和编织原理。`,
      [
        theme('基础代码', points('{基础代码N}', '描述，30字')),
        '每个要点是一个基础代码，有几个写几个',
        theme('编织原理', points('{编织原理N}', '描述，40字')),
        '有几条写几条，语言要好懂',
        theme('编织过程', points('{步骤N}', '描述这一步，30字')),
        '一步一个要点，最后一步写出方案最终的效果',
      ],
      {
        closing: [
          '基础代码：{复述基础代码}',
          '编织原理：{复述编织原理}',
          '编织过程：{复述编织过程}',
        ],
      },
    ),

    generateAIPromptWordLS_jicheng: prompt(
      (page: PromptPage) => {
        // Gathers columns 1 to 6, each closed with its own "。", so no separator is needed in the
        // join.
        const wishes = numbered(6, (column) => `${added(page, column)}。`).join('')
        return `我想做的事是：【${problem(page)}】。
我第一遍的方案是：【${firstPlan(page)}】。
新方案首先要表达的内容，以及我的其他要求：【${wishes}】。
请用第一人称，把第一遍的方案改写成新方案：充分考虑这些要求，从头到尾逻辑通顺，容易执行。涉及情绪和心理的，先安顿情绪、建设心理，再处理事情。`
      },
      [
        theme('本质', points('{要点N}', '描述，50字', 2)),
        theme('目标', points('{要点N}', '描述，40字', 1)),
        theme('方向', points('{要点N}', '描述，40字', 1)),
        theme('路径', points('{要点N}', '描述，50字', 1)),
        theme('方案第一步', points('{要点N}', '描述，不超过60字')),
        '接着写方案第二步、方案第三步，方案需要几大步就写几大步',
      ],
      {
        closing: '一句完整、饱满的总结',
        poem: ['诗的标题', '第一行诗', '第二行诗，一共写几行视情况而定'],
      },
    ),

    generateAIPromptWordFC_luodi: prompt(
      (page: PromptPage) => {
        // Only the first cell of each entry counts. Entries a and b become "a，b，", with the comma
        // kept after the last one.
        const plan = sheetOf(page, 6).jilu.map((cells) => `${textOf(cells[0])}，`)
        return `我的方案是：【${plan.join('')}】。\n请定出一份能马上执行的落地方案，分三步。`
      },
      numbered(3, (n) => theme(`{第${n}步的名称}`, points('{要点N}', '具体做什么，不超过30字'))),
    ),
  }
}

/**
 * May stand below stepPrompt although it is a const, because it is first called when a prompt is
 * requested, after the module has finished loading.
 */
const allStudyTemplate = (natureWord: string) =>
  writeTemplate([
    theme('问题解构', [
      ...points(
        '{阶段N}',
        '存量：{起初的状态}；变量：{遇到了什么}；增量：{怎么应对，三项一共90字}',
      ),
      '问题有几个阶段就写几个阶段',
      ['基础代码', '3到6个基础代码，只写名称，50字'],
      ...points('{编织原理N：名称}', '描述这条原理，50字'),
    ]),
    theme('##2 人群问题需求学习', [
      ['{解决它的意义}', '解决这个问题对人为什么重要，100字'],
      ['{流量}', '用百分比和真实的数字说明这个问题很普遍、市场很大，100字'],
      ['{人群心理}', '这些人心里在想什么，100字'],
      ['{市场和机会}', '市场的情况和其中的机会，100字'],
    ]),
    theme('##3 向太阳学习', points('{要点N}', '太阳出色的地方，对这个问题有什么启发，60字')),
    theme(
      `##4 向${natureWord}学习`,
      points('{要点N}', `${natureWord}是怎么做到出色的，对这个问题有什么启发，60字`),
    ),
    theme('##5 向社会学习', [
      ['{教训故事}', '一个教训，100字'],
      ['{经验故事}', '一个经验，100字'],
      ['{吉祥故事}', '一个吉祥的故事，100字'],
    ]),
    '故事选自中国古代，主人公很好地运用了这些基础代码和编织原理',
    theme('##6 专业学习', points('{知识点N}', '描述，50字')),
    '写围绕这个问题的基础通用知识，用词简单，不写解决办法',
  ])
