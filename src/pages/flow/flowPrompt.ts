// Texts that ask an assistant to sum up what somebody said.

const asked = (text: string) => `你是我的小助手，请对我说的内容进行总结，内容为：${text}`
const rules = ['总结要求：', '1、语言通俗易懂，口语化。', '2、参考格式要求如下。']
const summary = (length: number) => [
  '## 1、总结',
  ...[1, 2, 3].map((number) => `${number}. {核心点${number}，不超过${length}字}`),
  '...(有几条总结几条，以实际情况为准)...',
]
const lines = (...parts: (string | string[])[]) => parts.flat().join('\n')

/** What was said since the last summary, with a poem and some praise. */
export const generateAIPromptWord_Summary = (text: string) =>
  lines(
    asked(text),
    '',
    rules,
    '',
    '参考格式：',
    summary(40),
    '',
    '## 2、金句',
    ' {诗歌的名称}',
    ' {诗句1}',
    ' {诗句2}',
    '...(多少句诗，写多少句)...',
    '',
    '## 3、夸一夸',
    '{鼓励夸一夸，100字}',
    '...（请根据我给的内容，用积极、温暖、打动人的语言写一段鼓励和夸赞的反馈。',
    '把思考夸得“闪闪发光”，夸到每一个细节，夸态度、夸勇气、夸进步。',
    '如果表达的观点完全错误，只夸这是自己的思考，不认同观点本身。）...',
  )

export const generateAIPromptWord_Summary_quanliaotian = (text: string) =>
  lines(asked(text), '', rules, '', '参考格式：', summary(60))

/** The person's own account, continued in their own voice. */
export const generateAIPromptWord_Liushuishuo = (text: string) =>
  lines(
    `沿着我的描述（${text}），根据我的思路，以我的口味，第一人称我的视角，`,
    '继续说一说我的想法（比如感受、直觉、想法、看法、创意、思路、可能性等等），大概200字左右。',
  )

/** The texts of a card game: question, first view, a text for each round, the view in the end. */
export function generateAIPromptWord_Game({ process }: { process: readonly string[] }) {
  const rounds = process.slice(2, -1)
  const section = (number: number | string, title: string, whole: string, summed: number) => [
    `## ${number} ${title}`,
    `### 1 ${whole}整理`,
    `1. {把${whole}进行整理，不改变原意，不超过100字}`,
    `**主题${summed}总结**：{一句话总结感受、看法或者规律，15个字以内}`,
    '',
  ]
  return lines(
    '请对我说的内容进行总结，内容为：我的思考过程：',
    '',
    ` 我的问题是：${process[0] ?? ''}`,
    '',
    ` 我的主观看法是：${process[1] ?? ''}`,
    ...rounds.map((text, at) => `\n 第${at + 1}轮思考是：${text}`),
    '',
    ` 形成的客观认知思路是：${process.at(-1) ?? ''}`,
    '',
    '总结要求：',
    '1、语言通俗易懂，口语化。',
    '2、参考格式要求如下。',
    '3、输出格式使用markdown格式。',
    '',
    '格式要求如下：',
    section(1, '我的问题', '我的问题', 1),
    section(2, '我的主观看法', '我的主观看法', 2),
    rounds.flatMap((_, at) => section(at + 3, `第${at + 1}轮思考`, `第${at + 1}轮思考`, at + 3)),
    section(rounds.length + 3, '客观认知', '我的客观认知', rounds.length + 3),
    '## 最终总结',
    '**总结提炼**：',
    '1. {对整个思考进行一句总结}',
    '2. {提炼一句富有哲理的人文金句}',
    '',
    '**诗歌创作**：',
    '1. {诗歌的名称}',
    '2. {诗句1}',
    '3. {诗句2}',
    '...(最后总结成为诗歌，多少句诗，写多少句，诗歌富含哲理)...',
  )
}
