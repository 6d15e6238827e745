/*
 * Calls each builder of five prompt libraries, makes a sample answer out of the prompt and
 * compares a short description of its layout with a table. libraries says what a builder is called
 * with and layouts what should come out; the two meet by library and builder name. In between,
 * layoutOf has the sample read by both MarkdownParser and OutlineReader, requires the same themes
 * from them, and shortens the result with runs and lengths. A last test looks at the numbers of
 * headings and summaries, which that description leaves out.
 */
import { describe, expect, it } from 'vitest'
import { OutlineReader } from '../answerReader'
import { MarkdownParser } from '../outline'
import { createPrompt } from './createPrompt'
import { readPrompt } from './readPrompt'
import { stepPrompt } from './stepPrompt'
import { studyPrompt } from './studyPrompt'
import { thinkPrompt } from './thinkPrompt'

// Every layout that a prompt dictates must be one that the parser reads back. The answer is the
// template itself, each placeholder filled with its own hint; the table names what comes out:
// themes with the same points in one line, "3× 要点N 60" for three such points of 60 characters,
// "= 20" for a summary of at most 20, "= *" for one without a limit.

const lengths = (text: string) =>
  [...text.matchAll(/(\d+)个?字/g)].map((match) => match[1]).join('+')

/** ['a', 'a', 'b'] as [['a', 2], ['b', 1]] */
function runs(list: string[]): [string, number][] {
  // Just neighbours are merged, so the order survives: ['a', 'b', 'a'] stays three entries of 1.
  // An empty list gives an empty result.
  const result: [string, number][] = []
  for (const text of list) {
    const last = result.at(-1)
    // In the first round last is undefined and the text is pushed. Later, last is the very pair
    // that stands in result, so raising its count changes the result in place.
    if (last?.[0] === text) last[1] += 1
    else result.push([text, 1])
  }
  return result
}

/**
 * Gives one line per run of themes with equal points, then a line for the closing and one for the
 * poem if there are any. The comparison of the two readers sits in here too, so a test can fail
 * before its layout is compared.
 */
function layoutOf(prompt: string): string[] {
  // Cuts the template out of the prompt and makes an answer of it. Everything before the first
  // line with ## goes, then the notes in ...(...)..., which are instructions and no part of an
  // answer, then the braces, so that {阶段1} becomes 阶段1. Without such a line search() gives -1 and
  // slice(-1) leaves the last character alone; that is how the script prompt ends up with the
  // empty layout in the table.
  const answer = prompt
    .slice(prompt.search(/^##/m))
    .replace(/^\.\.\.\(.*\)\.\.\.$\n?/gm, '')
    .replace(/[{}]/g, '')
    .trim()
  const { themes, finalSummary } = new MarkdownParser().parse(answer)
  const reader = new OutlineReader()
  // Puts back a line break at the end, which trim() has taken off.
  reader.add(`${answer}\n`)
  // Compares as JSON text but drops a Chinese full stop right before a closing quote, so "描述。" and
  // "描述" count as equal. Stops inside a text still matter.
  const withoutStops = (outline: object) => JSON.stringify(outline).replaceAll('。"', '"')
  expect(withoutStops(reader.outline.themes)).toBe(withoutStops(themes))
  // Describes the points of one theme. 要点1, 要点2 and 要点3 with 60字 each all turn into "要点N 60" and
  // are merged to "3× 要点N 60".
  const points = themes.map(({ points, summary }) => {
    // Replaces the first digit of the name alone. The trim serves points without a name, which
    // leave just their length, and hints without a length, which leave just the name.
    const named = points.map(({ name, descriptions }) =>
      `${name.replace(/\d/, 'N')} ${lengths(descriptions.join(''))}`.trim(),
    )
    const all = runs(named).map(([text, count]) => (count > 1 ? `${count}× ${text}` : text))
    // An empty summary adds nothing, whereas a summary whose hint states no length adds " = *".
    return all.join(', ') + (summary && ` = ${lengths(summary) || '*'}`)
  })
  // Index of the first theme not yet named. runs() returns counts without positions, so the names
  // have to be found by walking along the themes in step with it.
  let first = 0
  const lines = runs(points).map(([text, count]) => {
    // Relies on arguments being evaluated from left to right: slice gets the old value of first
    // and then the raised one. With one theme followed by a run of five, the slices are 0 to 1 and
    // 1 to 6.
    const names = themes.slice(first, (first += count)).map(({ name }) => name)
    return `${names.join(' | ')}: ${text}`
  })
  const { oneSentence, poem } = finalSummary
  // The closing sentences come as one text joined by <br />, so they are counted by splitting. The
  // check comes first because splitting an empty text would still count 1.
  if (oneSentence.length) lines.push(`closing ${(oneSentence as string).split('<br />').length}`)
  // The title is counted along with the verses: a film prompt with two verses gives "poem 3".
  if (poem.length) lines.push(`poem ${poem.length}`)
  return lines
}

/**
 * Large enough for what the builders read: the play outline alone goes up to the ninth column of
 * the third group. With fewer groups or columns, sheetOf or columnText would throw instead of
 * giving a prompt.
 */
const page = {
  cateId: 172434,
  stepIdNoGoto: 'title-0',
  thinkTitle: '题',
  thinkIntro: '述',
  tablesData: Array.from({ length: 9 }, () => [
    { jilu: Array.from({ length: 9 }, () => ['上', '下']), onezong: '总' },
  ]),
}
/**
 * The comma belongs to the stored keywords and shows up again in the table, in 向长江，学习.
 */
const sheet = { keywordsData: '长江，', lianInputData: '拖延' }
/**
 * With random fixed at 0, a builder that chooses by chance gives the same prompt in each run,
 * which the table needs. Other choices aren't compared here.
 */
const steps = stepPrompt({ chouBiaoChi: async () => '[尺] ', random: () => 0 })

/**
 * Loose on purpose of the loop below, which calls builders with different inputs through one type;
 * some of them return a promise.
 */
type Builder = (...inputs: unknown[]) => string | Promise<string>
/**
 * Pairs each library with a function that picks the inputs by the builder's name, since the
 * signatures differ. generateAIPromptOutline matches and gets the page, while the film builders
 * get a dialog text of two fields. A new builder that takes something else needs its name covered
 * here, or it is called with the wrong inputs.
 */
const libraries: Record<string, [library: object, inputsOf: (name: string) => unknown[]]> = {
  thinkPrompt: [thinkPrompt, () => ['拖延', '[尺] ']],
  studyPrompt: [
    studyPrompt,
    (name) => (/resolveProblem|WenShengLian/.test(name) ? [sheet] : ['拖延', sheet]),
  ],
  createPrompt: [createPrompt, (name) => [/Outline|Script/.test(name) ? page : '拖延————___述']],
  readPrompt: [readPrompt, (name) => [/_read/.test(name) ? '拖延' : page]],
  stepPrompt: [steps, () => [page, '']],
}

/**
 * The order of the builders counts as well as their layouts. In the play outline, the points 变量1,
 * 增量1, 变量2 and 增量2 become 变量N, 增量N, 变量N, 增量N: equal names that aren't neighbours stay apart. They
 * show no length because their hints give none. An empty list stands for a prompt that dictates no
 * outline.
 */
const layouts: Record<string, Record<string, string[]>> = {
  thinkPrompt: {
    generateAIPromptWordLS_sanLiang: [
      '存量1 | 存量2 | 变量1 | 变量2 | 补充增量1 | 补充增量2: 180 = *',
      '创新增量1 | 创新增量2 | 创新增量3: 180 = 15',
      'closing 5',
    ],
    generateAIPromptWordLS_doubleViews: [
      '事项：事项名称 | 视角1：视角名称 | 视角2：视角名称 | 视角3：视角名称 | 视角4：视角名称 | 视角5：视角名称 | 视角6：补充时代视角 | 视角7：补充时代视角 | 全视角观察: 200 = 20',
      'closing 2',
    ],
    generateAIPromptWordLS_suYuanGuiHua: [
      '溯源1：标题 | 溯源2：标题 | 溯源3：标题 | 重塑1：标题 | 重塑2：标题 | 重塑3：标题 | 规划1：标题 | 规划2：标题 | 规划3：标题: 200 = 20',
      'closing 3',
    ],
    generateAIPromptWordLS_QingXuGuiLing: [
      '负一：2到4个字的情绪名称 | 负一：2到4个字的情绪名称 | 负一：2到4个字的情绪名称 | 正一：2到4个字的正面词语 | 正一：2到4个字的正面词语 | 正一：2到4个字的正面词语: 200 = 10',
      '归零 | 归零 | 归零: 200 = 20',
      'closing 3',
    ],
    generateAIPromptWordLS_WuShuXing: [
      '找到一个属性词: 事项：事项名称 200 = 4',
      '罗列更多属性: 属性词归纳',
      '无属性本质:本质名称: 150 = 20',
      '无属性共性三量: 存量 50, 变量 50, 增量 50 = 20',
      '无属性共性基础代码: 3× 基础代码N：名称 30 = 20',
      '无属性共性编织原理: 3× 编织原理N：名称 50 = 20',
      '无属性编织过程: 3× 编织过程N 50 = 20',
      '无属性出发解决问题1 | 无属性出发解决问题2: 解决：标题 200 = 20',
      'closing 2',
    ],
    generateAIPromptWordLS_HerButong: [
      '提炼关系: 3× 关系N：关系名称 50',
      '关系1事项1：事项名称 | 关系1事项2：事项名称: 关系存量 60, 关系变量 60, 关系补充增量 120, 关系创新增量 120 = 20',
      'closing 2',
    ],
    generateAIPromptWordLS_ZongJieGuiLing: [
      '负一1：失误名称 | 负一2：失误名称 | 负一3：失误名称 | 正一1：2到4个字的经验名称 | 正一2：2到4个字的经验名称 | 正一3：2到4个字的经验名称 | 归零 | 归零 | 归零: 200 = 20',
      'closing 3',
    ],
    generateAIPromptWordLS_SuYangXing: [
      '面对事项: 事项：事项名称 200 = 20',
      '急迫问题: 急迫问题：问题名称 200 = 20',
      '提炼素养: 素养：素养名称 200 = 20',
      '素养学习: 素养学习：要点 200 = 20',
      '素养学习: 素养运用：人物姓名 200 = 20',
      '素养学习: 素养学习：人物姓名 200 = 20',
      '素养学习: 素养学习：补足素养 200 = 20',
      '提升素养解决问题1 | 提升素养解决问题2: 解决：方法名称 200 = 20',
      'closing 2',
    ],
    generateAIPromptWordLS_QuanJuErJi: [
      '复杂事项: 事项：事项名称 250 = 20',
      '提炼一组二极关系: 第一极的名称 30, 第二极的名称 30 = 20',
      '学习：第一极的名称: 核心点 200 = 20',
      '学习：第一极的名称: 极性运用：人物姓名 200 = 20',
      '学习：第二极的名称: 核心点 200 = 20',
      '学习：第二极的名称: 极性运用：人物姓名 200 = 20',
      '学习：二极辨证统一: 极性运用：辨证统一 200 = 20',
      '二极调节1 | 二极调节2: 二极调节：名称 200 = 20',
      'closing 2',
    ],
    generateAIPromptWordLS_TuCao: [
      '我吐槽1 | 我吐槽2 | 我吐槽3 | 我吐槽4 | 我吐槽5 | 我吐槽6 | 我吐槽7 | 我吐槽8 | 我吐槽9: 240 = *',
      'closing 1',
    ],
    generateAIPromptWordLS_IHope: ['我希望1 | 我希望2 | 我希望3: 220 = *', 'closing 3'],
    generateAIPromptWordLS_ThirdParty: [
      '事项：事项名称: 250 = 20',
      '提炼主动方、被动方: 主动方：名称 30, 被动方：名称 30',
      '主动方视角1 | 主动方视角2 | 被动方视角1 | 被动方视角2 | 第三方视角1 | 第三方视角2: 220 = 20',
      '形成思路: 3× 思路N 50 = 20',
      'closing 2',
    ],
    generateAIPromptWordLS_ThreeAnalysis: [
      '事项：事项名称: 250 = 20',
      '学习三性: 2× 人性N, 2× 物性N, 2× 事性N',
      '观察人性1: 3× 阶段N 60 = 20',
      '观察人性2: 基础代码 50, 3× 编织原理N：原理名称 50 = 20',
      '观察物性1: 3× 阶段N 60 = 20',
      '观察物性2: 基础代码 50, 3× 编织原理N：原理名称 50 = 20',
      '观察事性1: 3× 阶段N 60 = 20',
      '观察事性2: 基础代码 50, 3× 编织原理N：原理名称 50 = 20',
      '形成思路: 人性本位流动 50, 物性本位流动 50, 事性本位流动 50 = 20',
      'closing 3',
    ],
  },
  studyPrompt: {
    generateAIPromptWordLS_nature: ['核心点1 | 核心点2 | 核心点3: 2× 要点N 50, 启发：要点内容 80'],
    generateAIPromptWordLS_profession: ['核心点1 | 核心点2 | 核心点3: 3× 要点N 60'],
    generateAIPromptWordLS_ganxing: [
      '感性学习1 | 感性学习2 | 感性学习3: 180 = 10',
      '感性学习4 | 感性学习5 | 感性学习6 | 感性学习7 | 感性学习8 | 感性学习9: 150 = 15',
      'closing 3',
    ],
    generateAIPromptWordLSKeLi_zhuti: [
      '阶段1 | 阶段2 | 阶段3: 存量 100, 变量 100, 增量 100',
      '基础代码: 3× 基础代码N 15',
      '编织原理: 3× 编织原理N 50',
      '编织过程: 3× 过程N：名称 30, 最终布局：名称 30',
      'closing 3',
    ],
    generateAIPromptWordLSKeLi_kaiwei: [
      '向长江，学习: 2× 60',
      '阶段1 | 阶段2 | 阶段3: 存量 60, 变量 60, 增量 60',
      '基础代码: 3× 基础代码N 15',
      '编织原理: 3× 编织原理N 50',
      '启发: 2× 要点N 50, 启发 60',
    ],
    generateAIPrompt_lian_resolveProblem: [
      '初始状态: 存量 40',
      '推演1: 变量 40, 补充增量 40, 创新增量 40',
      '推演2 | 推演3: 可能变量 40, 补充增量 40, 创新增量 40',
    ],
    generateAIPrompt_lian_problemDevelop: [
      '初始状态: 存量 60',
      '阶段1 | 阶段2 | 阶段3: 变量 60, 补充增量 60, 创新增量 60',
    ],
    generateAIPromptWordWenShengLian: [
      '初始状态: 存量 50',
      '阶段1 | 阶段2 | 阶段3: 变量 50, 补充增量, 创新增量 50',
    ],
    generateAIPromptWordFC_guina: [
      '子主题1 | 子主题2 | 子主题3: 3× 构成的内容/内涵/故事/元素/规律/原理/道理等N 60',
    ],
    generateAIPromptWordFC_jiegou: [
      '基础代码: 3× 基础代码N',
      '编织原理: 3× 编织原理N',
      '编织过程: 3× 步骤N 60',
      '结构布局: 3× 布局N',
      '功效功能: 3× 核心功效功能N',
      'closing 1',
    ],
    generateAIPromptWordFC_book: ['子主题1 | 子主题2 | 子主题3: 3× 书名加书名号N'],
    generateAIPromptWordFC_renqun: ['人群1 | 人群2 | 人群3: 6× 要点N'],
    generateAIPromptWordFC_DayPlan: [
      '能量主题: 能量主题名称，不超过N个字。 30',
      '时间段1 | 时间段2: 2× 事项N 30, 备注 30',
      'closing 1',
    ],
    generateAIPromptWordFC_WeekPlan: [
      '能量主题: 能量主题名称，不超过N个字。 30',
      '时间段1 | 时间段2: 2× 事项N 30, 备注 30',
      'closing 1',
    ],
    generateAIPromptWordFC_MonthPlan: [
      '能量主题: 能量主题名称，不超过N个字。 30',
      '时间段1 | 时间段2: 2× 事项N 30, 备注 30',
      'closing 1',
    ],
    generateAIPromptWordFC_PeiodPlan: [
      '能量主题: 能量主题名称，不超过N个字。 30',
      '时间段1 | 时间段2: 2× 事项N 30, 备注 30',
      'closing 1',
    ],
    generateAIPromptWordFC_RelationOverview: [
      '格式：关系1：关系名称 | 格式：关系2：关系名称 | 格式：关系3：关系名称: 3× 事项N 30',
      'closing 1',
    ],
    generateAIPromptWordFC_energyLiushui: ['分层1 | 分层2 | 分层3: 3× 能量点N 20', 'closing 3'],
    generateAIPromptWordFC_LuodiOutput: ['子主题1 | 子主题2 | 子主题3: 3× 要点N 30'],
  },
  createPrompt: {
    generateAIPromptWordLS_filmyizhi: [
      '阶段1 | 阶段2 | 阶段3: 存量 80, 变量 80, 增量 80',
      '基础代码: 3× 基础代码N 20',
      '编织原理: 3× 编织原理N 30',
      '编织过程: 3× 编织过程N 30',
      'closing 1',
      'poem 3',
    ],
    generateAIPromptWordLS_filmweizhi: [
      '阶段1 | 阶段2 | 阶段3: 存量 80, 变量 80, 增量 80',
      '基础代码: 3× 基础代码N 20',
      '编织原理: 3× 编织原理N 30',
      '编织过程: 3× 编织过程N 30',
      'closing 1',
      'poem 5',
    ],
    generateAIPromptOutline: [
      '能量主题: 剧名, 主题和中心思想, 类型和时长, 故事简述',
      '人物设定: 3× 人物N',
      '第一幕：这一幕的名称 | 第二幕：这一幕的名称 | 第三幕：这一幕的名称: 存量, 变量N, 增量N, 变量N, 增量N',
      '舞台基础代码: 道具, 灯光, 音效',
      '舞台编织原理: 3× 编织原理N',
    ],
    generateAIPromptScript: [],
    generateAIPromptWordLS_imagine: [
      'Moravel1: 130 = 10',
      'Moravel2: 120 = 10',
      '三量思考: 存量 50, 变量 50, 补充增量 30, 创新增量 50 = 10',
      '基础代码编织原理: 基础代码, 3× 编织原理N = 10',
      '0-1无限想象1: 创意：创意名称 150 = *',
      '0-1无限想象2 | 0-1无限想象3 | 0-1无限想象4 | 0-1无限想象5: 创意：创意名称 120 = *',
    ],
  },
  readPrompt: {
    generateAIPromptWordFC_guina_read: [
      '子主题1 | 子主题2 | 子主题3: 3× 构成的内容/内涵/故事/元素/规律/原理/道理等N 60',
    ],
    generateAIPromptWordLSKeLi_read: [
      '阶段1 | 阶段2 | 阶段3: 存量 50, 变量 50, 增量 50',
      '基础代码: 3× 基础代码N 15',
      '编织原理: 3× 编织原理N 50',
      '编织过程: 3× 过程N：名称 30, 最终布局：名称 30',
      'closing 3',
    ],
    generateAIPromptWordFC_chouGongXing: [
      '子主题1: 3× 构成的表现等N 60',
      '子主题2 | 子主题3: 3× 构成的内容/表现/应对等N 60',
      '看清全景: 3× 全景视角N 60',
      '抽取共性: 3× 共性N 60',
    ],
    generateAIPromptWordFC_spaceJiegou: [
      '基础代码: 3× 基础代码N',
      '编织原理: 3× 编织原理N',
      '编织过程: 3× 步骤N 60',
      '结构布局: 3× 布局N',
      '功效功能: 3× 核心功效功能N',
      'closing 1',
    ],
  },
  stepPrompt: {
    generateAIPromptWordLS_allStudy: [
      '问题解构: 3× 阶段N 90, 基础代码 50, 3× 编织原理N：名称 50',
      '人群问题需求学习: 解决它的意义 100, 流量 100, 人群心理 100, 市场和机会 100',
      '向太阳学习 | 向月亮学习: 3× 要点N 60',
      '向社会学习: 教训故事 100, 经验故事 100, 吉祥故事 100',
      '专业学习: 3× 知识点N 50',
    ],
    generateAIPromptWordLS_liushui: [
      '溯源1：标题 | 溯源2：标题 | 溯源3：标题 | 重塑1：标题 | 重塑2：标题 | 重塑3：标题 | 规划1：标题 | 规划2：标题 | 规划3：标题: 200 = 20',
      'closing 3',
    ],
    generateAIPromptWordLS_sanLiang: [
      '存量1 | 存量2 | 变量1 | 变量2: 3× 要点N 60 = *',
      '补充增量1 | 补充增量2: 180 = *',
      '创新增量1 | 创新增量2 | 创新增量3: 3× 要点N 60 = 15',
      'closing 5',
    ],
    generateAIPromptWordLS_lian: [
      '初始状态: 存量 40',
      '推演1: 变量 40, 补充增量 40, 创新增量 40',
      '推演2 | 推演3: 可能变量 40, 补充增量 40, 创新增量 40',
    ],
    generateAIPromptWordFC_hongguan: [
      '主题1: 6× 要点N 50',
      '主题2 | 主题3 | 主题4 | 主题5 | 主题6: 3× 要点N 50',
    ],
    generateAIPromptWordLS_weiguan: [
      '基础代码: 3× 基础代码N 30',
      '编织原理: 3× 编织原理N 40',
      '编织过程: 3× 步骤N 30',
      'closing 3',
    ],
    generateAIPromptWordLS_jicheng: [
      '本质: 2× 要点N 50',
      '目标 | 方向: 要点N 40',
      '路径: 要点N 50',
      '方案第一步: 3× 要点N 60',
      'closing 1',
      'poem 3',
    ],
    generateAIPromptWordFC_luodi: ['第1步的名称 | 第2步的名称 | 第3步的名称: 3× 要点N 30'],
  },
}

describe.each(Object.entries(libraries))('%s', (libraryName, [library, inputsOf]) => {
  // A library must have an entry of the same name in layouts; the lookup isn't checked, and
  // Object.entries would throw on undefined while the tests are being collected.
  const expected = layouts[libraryName]!

  // Also finds a builder that the table lacks. The tests below go through the table, so without
  // this one such a builder would go unnoticed.
  it('has its builders in order', () => {
    expect(Object.keys(library)).toEqual(Object.keys(expected))
  })

  it.each(Object.entries(expected))(
    '%s asks for a layout that reads back',
    async (name, layout) => {
      // Taken off its library and called on its own, so a builder can't rely on "this".
      const build = (library as Record<string, Builder>)[name]!
      expect(layoutOf(await build(...inputsOf(name)))).toEqual(layout)
    },
  )
})

// layoutOf prints themes without their heading numbers, so a summary that carries the number of
// another theme would pass the tests above.
it('keeps the number of each summary with its theme', () => {
  const prompt = thinkPrompt.generateAIPromptWordLS_ThreeAnalysis('拖延')
  // A match fills one of the two groups and leaves the other undefined, which is why ?? can tell a
  // heading from a summary. Both groups take a single digit, enough for nine themes.
  const marks = [...prompt.matchAll(/^(?:## (\d)|\*\*主题(\d)总结\*\*：)/gm)]
  // Theme 2 has no summary, and the one after it must still say 3: summaries are numbered by their
  // theme, not counted by themselves.
  expect(marks.map(([, heading, summary]) => heading ?? `=${summary}`).join(' ')).toBe(
    '1 =1 2 3 =3 4 =4 5 =5 6 =6 7 =7 8 =8 9 =9',
  )
})
