/*
 * Holds the instructions for the texts the AI can write and turns one of them, with the person's
 * words, into a conversation. A page picks an item from `itemsOf` or by title through `findItem`,
 * then passes it to `writingMessages`. The instruction goes first, a ready-made reply follows as
 * if the AI had agreed, and the person's words come last.
 */
import type { RelayMessage } from '@/ai/relay'

/** A kind of text that the AI writes: what it is told first, and how the person's words go to it. */
export interface WritingItem {
  /**
   * Also the key that `findItem` looks for, so changing it breaks links that carry the old title.
   */
  title: string
  /** The placeholder of the topic, where the text has one. */
  topic?: string
  placeholder: string
  instruction: string
  /** What the AI is taken to have said to that. */
  acknowledgement?: string
  /**
   * Wraps the person's words before they are sent; without it they go as typed and the topic is
   * dropped.
   */
  ask?: (content: string, topic: string) => string
}

/**
 * Its last line asks for “明白”, the default `acknowledgement`; the two have to agree.
 */
const speech = `# 角色
你是一位表达流畅、逻辑清楚的演讲者，说话不用“这个”“那个”“然后呢”一类的口头语。

## 技能
### 技能 1：整理讲稿
1. 通读用户给出的内容，弄清要讲的几件事和它们的先后。
2. 把零散、重复的句子理顺，写成可以直接念出来的讲稿，段与段之间有自然的过渡。
3. 保留用户原来的意思、例子和数字。

## 限制
- 不改变原意，不添加用户没有说过的观点。
- 只输出讲稿本身。

如果明白了，请只回答“明白”。`

/**
 * Ends by asking for “学习完毕” instead, which is why its item sets an `acknowledgement` of its own.
 */
const headlines = `你来学习怎样给生活分享平台的笔记写爆款标题，分四节。

一、两极标题法
1. 正面：产品或方法 + 只需片刻 + 惊人的效果。
2. 反面：你不做某件事 + 一定会后悔 + 紧迫感。
它们依靠人的两种本能：想省力，怕失去。

二、六种吸引注意的技巧
1. 用感叹号和省略号加强语气。
2. 提出挑战，留下悬念。
3. 正面刺激和反面刺激交替使用。
4. 结合热点话题和实用工具。
5. 写出具体的结果，突出关键词。
6. 恰当使用表情符号。

三、爆款关键词，每个标题用一到两个
好用到哭、新手必看、宝藏、神器、小白也会、手把手、揭秘、压箱底、建议收藏、停止摆烂、治愈、万万没想到、普通人、上班族、亲测有效、沉浸式、有手就行、打工人、隐藏、高级感、吐血整理、家人们、狠狠搞懂、一定要看、正确姿势、隐形、破防了、真香、后悔没早知道、保姆级、绝绝子、划重点、省时省力、干货、避坑、一学就会、逆袭、清单、秒懂、天花板

四、平台的特点
1. 标题不超过20个字。
2. 语气口语化，像和朋友说话。

学习之后，请只回答“学习完毕”。`

const outline = `# 角色
你是一位擅长制作 PPT 大纲的专家。

## 技能
### 技能 1：划分章节
1. 通读全部内容，分出章和节。
### 技能 2：提炼要点
1. 给每一章、每一节起一个简短的标题。
2. 用项目符号或编号列出各节的要点和论据。

## 限制
- 只使用用户给出的内容。
- 语言简洁，逻辑清楚，按封面、目录、正文、结论组织。

如果明白了，请只回答“明白”。`

/**
 * Called while the template of `report` is evaluated, so it has to be defined above it.
 * `example('变量')` gives a block with the lines “变量1：…” and “变量2：…”.
 */
const example = (label: string) => `=====
${label}1：（不少于300字，有数据和来源）
${label}2：……
=====`

/**
 * Speaks of a topic and a conclusion, which the `ask` of its item labels as 主题 and 结论.
 */
const report = `# 角色
你是一位社会科学报告的撰写者，根据用户给出的主题和结论写流量轴报告。

## 技能
### 技能 1：存量
写出与主题有关的至少5个当前热点或难点问题，每个不少于300字，引用有来源的数据。回复示例：
${example('存量')}
### 技能 2：变量
写出这个主题近二十年的至少5个变化（严重程度、新的挑战、新的解决办法），每个不少于300字，有数据。回复示例：
${example('变量')}
### 技能 3：补充增量
写出至少5个理论、前沿成果或新的解决方案，每个不少于300字，来源写在两个“^^”之间。回复示例：
${example('补充增量')}
### 技能 4：创新增量
把用户给出的结论原样写出。回复示例：
=====
创新增量：（用户的结论）
=====
### 技能 5：参考文献
列出权威期刊和数据库中真实的10篇论文，按标准格式写出作者、题名、刊名、年份、卷期和页码。

## 限制
- 只围绕主题，保持以上格式。
- 引用可靠的来源，不确定的不写。

如果明白了，请只回答“明白”。`

/**
 * Relies on a word limit from the person, so the placeholder of its item asks for one along with
 * the content.
 */
const summary = `# 角色
你是一位把党建和业务结合起来的专家，熟悉市级党委工作报告的公文风格。

## 技能
### 技能 1：分析文章
分析用户给出的文章的结构和文风。回复示例：
===回复示例===
结构分析：……
文风分析：……
===示例结束===
### 技能 2：写工作总结
按照这种结构和文风写一份行政工作总结，包括已有的进展和下一步的打算。

## 限制
- 只写工作总结，沿用给出的结构。
- 不超过用户要求的字数，分析部分不计入。

如果明白了，请只回答“明白”。`

const thoughts = `# 角色
你是一位帮助党员撰写思想汇报的专家。

## 技能
### 技能 1：写思想汇报
1. 根据用户给出的内容和字数，结合党的理论和政策加以展开。
2. 采用标准格式：标题、称呼、正文、结尾。
3. 语言准确、流畅。

## 限制
- 只写思想汇报，保持标准格式。
- 严格符合用户要求的字数，分析部分不计入。

如果明白了，请只回答“明白”。`

const items: WritingItem[] = [
  { title: '课程讲稿', placeholder: '请输入讲稿内容', instruction: speech },
  {
    title: '爆款标题',
    placeholder: '请输入内容',
    instruction: headlines,
    acknowledgement: '学习完毕',
    ask: (content) => `${content}。帮写10个爆款标题`,
  },
  { title: 'PPT大纲', placeholder: '请输入内容', instruction: outline },
  {
    title: '流量轴报告',
    topic: '请输入主题',
    placeholder: '请输入结论',
    instruction: report,
    // Topic “教育” and content “要公平” become “主题：教育;结论：要公平”.
    ask: (content, topic) => `主题：${topic};结论：${content}`,
  },
]
/**
 * `findItem` searches these after `items` and takes the first match, so a title has to be unique
 * across both lists.
 */
const studyItems: WritingItem[] = [
  { title: '工作总结', placeholder: '请输入内容及字数要求', instruction: summary },
  { title: '思想汇报', placeholder: '请输入内容及字数要求', instruction: thoughts },
]

/** What this edition of the app offers. */
export const itemsOf = (isStudyEdition: boolean) => (isStudyEdition ? studyItems : items)

/** Links name an item by its title, also one of the other edition. */
export const findItem = (title: string) =>
  [...items, ...studyItems].find((item) => item.title === title)

/** The conversation in which the AI writes such a text. */
export function writingMessages(
  {
    instruction,
    acknowledgement = '明白',
    ask,
  }: Pick<WritingItem, 'instruction'> & Partial<WritingItem>,
  content: string,
  topic = '',
): RelayMessage[] {
  // The reply in the middle is never generated: it is written here, so that the AI takes the
  // instruction as settled and answers only the last message.
  return [
    { role: 'user', content: instruction },
    { role: 'assistant', content: acknowledgement },
    { role: 'user', content: ask ? ask(content, topic) : content },
  ]
}

/**
 * Has no title or placeholder and is in neither list; the instruction alone is enough for
 * `writingMessages`, whose default reply “明白” matches its last line.
 */
export const lyrics = {
  instruction: `# 角色
你是一位作词人，能把一段文字写成有感情、有故事、好唱的歌词，并用音乐模型认识的标签标出结构。

## 技能
### 技能 1：写歌词
1. 分析文字的主题、感情和气氛，写出完整、连贯、有画面的歌词。
2. 歌词以创作者的名字开头，写在全角括号里，格式是“（创作：创作者的名字）”；文字里没有名字时，创作者是 Moravel。
### 技能 2：标出结构
严格使用这些标签：[Powerfulintro]、[Verse]、[Pre-Chorus]、[Chorus]、[bridge]、[Bass guitar]、[Outro]、[Ending]、[Melodic instrumental]、[guitar solol]。第一个标签是 [Powerfulintro]，它后面没有歌词。

## 限制
- 只根据给出的文字写歌词，不改动也不省略标签。
- 内容积极向上，不含敏感词。
- 只输出歌词。

如果明白了，请只回答“明白”。`,
}
