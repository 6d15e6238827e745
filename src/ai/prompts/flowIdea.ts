/** What a column of a flow sheet says, as plain text. */
export interface FlowThought {
  text: string
  summary: string
}

function thoughtLine({ text, summary }: FlowThought, place: number): string {
  if (!text && !summary) return ''
  const parts = [text, summary && `总结为${summary}`].filter(Boolean).join('。')
  return `${place + 1}. ${parts}。`
}

const scheme = (n: number) => [
  `## ${n} {方案要点${n}}`,
  ...[1, 2, 3].flatMap((part) => [`### ${n}.${part} {要点分析${part}}`, '1. {内容描述1}']),
  `...(按照以上要点形式重复，三个要点分析，方案要点${n}全部分析内容在300字到400字之间)...`,
  `**总结**：{一句话对方案要点${n}及要点进行总结}`,
]

/** Asks for an idea that goes on from the columns already written. */
export const flowIdea = (topic: string, thoughts: FlowThought[], reference: string): string =>
  [
    `关于主题 ${topic}，我的思考是 ${thoughts.map(thoughtLine).join('')}。`,
    `请你学习以下内容:【${reference}】。`,
    '思考一个方案，思考要求：',
    '1.不要重复我已有的内容，要形成具有新增量的思路，更有新意和启发性',
    '2.形成思路要有本质性，简洁透彻，能从底层根本解决问题，眼前一亮',
    '3.形成思路的语言要接地气，通俗易懂，说人话，少用不好生僻术语，不要特别抽象高大上',
    '4.根据内容实际情况，给的思路尽量兼容考虑“事”、“人”、“心理”，不要只是就事论事',
    '输出格式使用markdown格式，格式要求如下',
    ...[1, 2, 3].flatMap(scheme),
  ].join('\n')
