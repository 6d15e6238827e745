/*
 * Turns a topic or a sheet's input into request texts for learning it, tracing how it came about,
 * or laying it out as a list or plan. Most entries are made by prompt while the object is being
 * built: the template is fixed then, and a later call supplies only the words of the opening.
 * Wording that several entries share comes from sharedThemes, where chain and deductions produce
 * the numbered stages of the chain prompts. The list prompts further down also pass the reference
 * line as a fourth argument. No entry keeps anything between calls, so they can be used in any
 * order.
 */
import {
  chain,
  codes,
  deductions,
  definitions,
  inspirations,
  principles,
  quantities,
  takenApart,
  takenApartEnding,
  woven,
} from './sharedThemes'
import { askFor, numbered, points, prompt, theme, writeTemplate } from './template'

/** What these prompts read of the sheet they fill. */
export interface StudySheet {
  /** The learning objects that were picked, each followed by "，", or the text that was typed. */
  keywordsData: string
}
/**
 * Taken whole by the problem-solving and the origin-story prompt. The problemDevelop prompt
 * expects the bare string instead, and the table of chain prompts unpacks lianInputData for it, so
 * a changed parameter there has to be matched in that table.
 */
export interface ChainSheet {
  /**
   * Set into the opening as it comes, between 【】 or quotation marks depending on the prompt.
   * Nothing here checks it: an empty text still produces a request, with nothing between the
   * marks.
   */
  lianInputData: string
}

/**
 * Goes to prompt as the fourth argument, after the ending. An entry without an ending therefore
 * has to pass undefined in third place, or this text would be taken for the ending. It must be
 * declared above studyPrompt, whose entries read it while the object is being built.
 */
const reference = '参考格式要求如下'

/** The first heading has blanks around its number, the later ones have none. */
const stageHeading = (n: number) => (n === 1 ? '## 1 {阶段1}' : `##${n}{阶段${n}}`)

/**
 * Makes one time-plan prompt. The three parameters are fixed when studyPrompt is built, and the
 * returned function takes only the topic. The span lands in the middle of a sentence, so "一周"
 * gives "帮我列出一周的时间清单". The periods text opens the final note and gets its "。" here, so it should
 * be passed without one. Only two sample periods are written out; how many the answer should have
 * is said by that note alone, such as three to nine for a week.
 */
function timeList(span: string, periods: string, closing: string) {
  return prompt(
    (topic: string) =>
      `我输入的内容是：【${topic}】。
请严格按照我输入的内容，帮我列出${span}的时间清单。每一条内容都不超过30字。我没有安排的时间段，请你来设计。`,
    [
      theme('能量主题', [['{能量主题名称，不超过5个字。}', '一句话描述这个能量主题，不超过30字']]),
      '能量主题只有一个，是一个模糊的词，也是下面所有事项共同的目标',
      ...numbered(2, (n) =>
        theme(`{时间段${n}}`, [
          ['{事项1}', '简要描述，不超过30字'],
          ['{事项2}', '简要描述，不超过30字'],
          ['{备注}', '简要备注，不超过30字'],
        ]),
      ),
      `${periods}。时间段的标题只写时间；一个时间段可以有一个或多个事项，每个事项都要有备注`,
    ],
    { closing: [closing] },
    reference,
  )
}

/**
 * Closing line of the week, month and period plans and of the relation list; the day plan passes a
 * blessing instead. The object literal below reads this value as it is evaluated, so moving the
 * constant under studyPrompt would throw an error on loading.
 */
const praise = '一句夸奖我的话，夸得我心花怒放，30字'

/** Learning, taking apart, tracing and planning a topic. */
export const studyPrompt = {
  generateAIPromptWordLS_nature: prompt(
    (topic: string, { keywordsData }: StudySheet) =>
      `我想就“${topic}”这个主题，向${keywordsData}学习智慧。
请先想出六个核心启发，再举一反三补足到九个。每个核心启发有三个要点：前两个要点说${keywordsData}自身有哪些出色的表现，第三个要点说这份智慧对“${topic}”有什么启发。`,
    [
      ...numbered(3, (n) =>
        theme(`{核心点${n}}`, [
          ['{要点1}', '--{自身出色的表现，50字}'],
          ['{要点2}', '--{另一个出色的表现，50字}'],
          ['{启发：要点内容}', '--{对这个主题的启发，用大白话说，80字}'],
        ]),
      ),
      '照这个格式写到核心点9，一共九个核心点；每一条描述都以“--”开头',
    ],
  ),

  generateAIPromptWordLS_profession: prompt(
    (topic: string) =>
      `我想专业地学习“${topic}”。请先找出六个最核心的要点，再补足到九个，把每个核心点拆成几个要点，并加以描述。内容要准确，用词要通俗。`,
    [
      ...numbered(3, (n) => theme(`{核心点${n}}`, points('{要点N}', '描述，60字'))),
      '每个核心点通常有三个要点；照这个格式写到核心点9，一共九个核心点',
    ],
  ),

  generateAIPromptWordLS_ganxing: prompt(
    (topic: string) => `我想感性地学习“${topic}”。请用第一人称复述它，边想边说，像轻松的科普一样。`,
    [
      '复述这个主题的主要内容，180字',
      '接着复述，180字',
      '继续复述，把它讲完整，180字',
      '联系一位中国人物，150字',
      '联系一位西方人物，150字',
      '联系紧密相关的知识，150字',
      '再联系一个紧密相关的知识，150字',
      '联系一件看起来不相关的事，150字',
      '再联系一件看起来不相关的事，150字',
    ].map((text, index) =>
      theme(
        `感性学习${index + 1}`,
        [['### 1 {}', text]],
        index < 3 ? '一个感受词，10个字以内' : '一句话，15个字以内',
      ),
    ),
    {
      closing: ['一句有人文情怀的金句', '学习总结', '学习总结'],
      closingNote: '学习总结写几条，视情况而定',
    },
  ),

  generateAIPromptWordLSKeLi_zhuti: prompt(
    (topic: string) =>
      `请把${topic}的整个历程分成六个大阶段，说出每个阶段的存量、遇到的变量（冲击、变化、机会和挑战都是变量）和增量（怎么应对）。
再说出贯穿所有阶段的基础代码和编织原理。最后从中提炼出打动我们、对我们自己的生活和成长有启发的内容。`,
    [
      ...numbered(3, (n) =>
        theme(`{阶段${n}}`, [
          ['### 1 {存量}', '这个阶段起初的状态，100字'],
          ['### 1 {变量}', '遇到了什么，100字'],
          ['### 1 {增量}', '怎么应对，100字'],
        ]),
      ),
      '一共写六个阶段，讲得生动、真实、通俗',
      ...woven,
    ],
    inspirations,
  ),

  // Builds its template on each call, unlike its neighbours, because the learning objects appear
  // inside a heading as well as in the opening. Picked objects each bring their own "，", so
  // "太阳，月亮，" makes the heading "向太阳，月亮，学习". The three stages written out here are the full number
  // the opening asks for, not samples of a longer series, so both must change together. The
  // takeaways are an ordinary last theme with three points, and no separate ending is passed to
  // askFor.
  generateAIPromptWordLSKeLi_kaiwei: (topic: string, { keywordsData }: StudySheet) =>
    askFor(
      `身边的一切都可以学习。我想看看${keywordsData}会怎么面对“${topic}”。
请把${keywordsData}的做法讲成一个故事，分三个阶段，每个阶段有存量、变量和增量；再说出其中的基础代码和编织原理；最后写出三点收获。`,
      writeTemplate([
        theme(`向${keywordsData}学习`, [
          ['### 1 {}', '描述学习对象，60字'],
          ['### 2 {}', '给这个故事起个名字，并说说它讲什么，60字'],
        ]),
        ...numbered(3, (n) =>
          theme(`{阶段${n}}`, [
            ['### 1 {存量}', '--{这个阶段起初的状态，60字}'],
            ['### 1 {变量}', '--{遇到了什么，60字}'],
            ['### 1 {增量}', '--{怎么应对，60字}'],
          ]),
        ),
        `每个阶段都要起名字，每一条描述都以“--”开头。${quantities}`,
        theme('基础代码', points('### N {基础代码N}', '描述，15字')),
        `写三到六个基础代码；${codes}`,
        theme('编织原理', points('### N {编织原理N}', '描述，不超过50字')),
        principles,
        theme('启发', [
          ['### 1 {要点1}', '描述，50字'],
          ['### 2 {要点2}', '描述，50字'],
          ['### 3 {启发}', '对这个主题的启发，60字'],
        ]),
      ]),
    ),

  generateAIPrompt_lian_resolveProblem: prompt(
    ({ lianInputData }: ChainSheet) =>
      `我的问题是：【${lianInputData}】。
请顺着解决问题的过程来推演：从我的处境里找出存量1和变量1，把我已有的创新当作补充增量1，把我接下来的打算当作创新增量1；然后继续推演，后面还会出现哪些意想不到的变量，又该怎么应对。`,
    deductions,
  ),

  generateAIPrompt_lian_problemDevelop: prompt(
    (input: string) =>
      `请沿着时间线，把“${input}”这件事一个阶段一个阶段地追溯，从最早写到今天，让我看清它是怎么一步步变成这样的。`,
    chain({
      stage: stageHeading,
      mark: '',
      stock: '事情最初的状态，不超过60字',
      limit: '不超过60字',
      notes: ['最少五个阶段，最多九个阶段，以事实为准，不要凑数；没有补充增量的阶段写“无”'],
    }),
  ),

  generateAIPromptWordWenShengLian: prompt(
    ({ lianInputData }: ChainSheet) =>
      `请沿着时间线，讲清楚“${lianInputData}”是怎么来的、怎么发展的，用小学生也能听懂的话来说。`,
    chain({
      stage: stageHeading,
      stock: '最初的状态，不超过50字，结尾不加标点',
      limit: '不超过50字',
      supplement: '1. 无',
      supplementNote: '学习已知的内容，没有补充增量，每个阶段都写“无”',
      notes: ['最少六个阶段，最多九个阶段，以事实为准，不要凑数'],
    }),
  ),

  // -------------------------------------------------------------- lists, row by row

  generateAIPromptWordFC_guina: prompt(
    (topic: string) =>
      `我想完整地学习“${topic}”。请把它分成7到9个子主题，每个子主题列出7到9个构成部分（内容、内涵、故事、元素、规律、原理或道理等），每个部分不超过60字。`,
    [
      ...numbered(3, (n) =>
        theme(
          `{子主题${n}}`,
          points('{构成的内容/内涵/故事/元素/规律/原理/道理等N}', 'N. {简要描述，不超过60字}'),
        ),
      ),
      '每个子主题写7到9个部分，一共写7到9个子主题，彼此不重复',
    ],
    undefined,
    reference,
  ),

  generateAIPromptWordFC_jiegou: prompt(
    (topic: string) =>
      `${definitions}
然后把“${topic}”的构成拆解成六个部分：基础代码、编织原理、编织过程、结构布局、功效功能，最后是总结。`,
    takenApart,
    takenApartEnding,
    reference,
  ),

  generateAIPromptWordFC_book: prompt(
    (topic: string) =>
      `请围绕【${topic}】给我一份九乘九的书单，沿着时间线从古代到今天，要有中国古籍。每本书写出书名、作者和一句话的核心价值。只列真实存在的书。`,
    [
      ...numbered(3, (n) => theme(`{子主题${n}}`, points('{书名加书名号N}', '作者，简要描述'))),
      '每个子主题列6到9本书，一共列6到9个子主题，书不重复',
    ],
    undefined,
    reference,
  ),

  generateAIPromptWordFC_renqun: prompt(
    (topic: string) =>
      `请根据全网的数据，列出当今社会在“${topic}”中会遇到的六类人群。每类人群先写三个存量表现，再写三个新趋势变量，都要有数据支撑。`,
    [
      ...numbered(3, (n) =>
        theme(
          `{人群${n}}`,
          numbered(6, (m) => [`{要点${m}}`, m < 4 ? '存量表现，附上数据' : '新趋势变量，附上数据']),
        ),
      ),
      '照这个格式，一共写六个人群；没有把握的数据写明是估计',
    ],
    undefined,
    reference,
  ),

  generateAIPromptWordFC_DayPlan: timeList(
    '一天',
    '时间段要排满一整天；没有安排的时间段，事项写“无”，不写描述和备注',
    '一句祝福，30字',
  ),
  generateAIPromptWordFC_WeekPlan: timeList('一周', '一共写三到九个时间段', praise),
  generateAIPromptWordFC_MonthPlan: timeList(
    '一个月',
    '一共写三到九个时间段，可以按周、按旬，也可以按别的方式来分',
    praise,
  ),
  generateAIPromptWordFC_PeiodPlan: timeList(
    '一个阶段（我没有写明多长时间，就按一年）',
    '一共写三到九个时间段',
    praise,
  ),

  generateAIPromptWordFC_RelationOverview: prompt(
    (topic: string) =>
      `我输入的内容是：【${topic}】。
请帮我列出一份清晰的关系清单，每一条内容都不超过30字。把所有关系都化成两者之间的关系：人和人、人和物、人和地方，或者人和自己的内心。把两者之间缠在一起的事项分开，让每件事都能独立处理。和自己内心的关系放在最前面。`,
    [
      ...numbered(3, (n) =>
        theme(
          `##${n === 1 ? '' : ' '}${n} {格式：关系${n}：关系名称}`,
          points('{事项N}', '这件事怎么处理，不超过30字'),
        ),
      ),
      '每个关系最多九个事项，最多九个关系',
    ],
    { closing: [praise] },
    reference,
  ),

  generateAIPromptWordFC_energyLiushui: prompt(
    (topic: string) =>
      `心像一个能量池，每感知到一个点，就会形成一个主观的看法；点越积越多，看法就越来越牢。
我对这件事的看法是“${topic}”。请找出这个看法背后有哪些能量点，它们又形成了哪些看法。`,
    [
      ...numbered(3, (n) => theme(`{分层${n}}`, points('{能量点N}', '描述，20字'))),
      '分三到九层，每层最多九个能量点',
    ],
    {
      closing: numbered(3, (n) => `形成的第${n}个看法，40字`),
      closingNote: '形成几个看法就写几条',
    },
    reference,
  ),

  generateAIPromptWordFC_LuodiOutput: prompt(
    (topic: string) => `我的总结是：【${topic}】。\n请给出一份能马上执行的落地方案，分三步。`,
    numbered(3, (n) => theme(`{子主题${n}}`, points('{要点N}', '具体做什么，不超过30字'))),
    undefined,
    reference,
  ),
}
