/** What is wrong on a card, how it should read, and how sure the judge is. */
export interface Finding {
  error: string
  fix: string
  verdict: string
}

const first = ['kimi-k2-250905', 'doubao-seed-1-6-nothinking-250715', 'deepseek-v3.2']
const judge = 'doubao-seed-1-6-thinking-250615'

const lines = (all: string[], emptyIndent: string) =>
  `\n${all.map((line, at) => (at ? (line ? `          ${line}` : emptyIndent) : line)).join('\n')}\n          `

const firstPrompt = (card: string) =>
  lines(
    [
      '你是一位严谨的史实核查专家。请对以下【单条】卡牌文本进行分类并核查。',
      '',
      '# 待核查文本',
      card,
      '',
      '# 第一步：分类',
      '请先判断该文本属于：[人物类]、[事件类] 还是 [自然/考古类]。',
      '',
      '# 第二步：根据分类进行严格核查',
      '- 若为人物类：重点核查生卒年、官职、核心事迹、人物关系。',
      '- 若为事件类：重点核查时间、地点、参与者、因果。',
      '- 若为自然/考古类：重点核查年代、发掘结论、官方定性。',
      '',
      '# 输出要求',
      '请直接列出你发现的**硬性史实错误**。',
      '如果没有错误，请直接回复“无误”。',
      '不要输出表格，仅以列表形式罗列错误点和修正建议。',
    ],
    '          ',
  )

const judgePrompt = (card: string, opinions: readonly string[]) =>
  lines(
    [
      '你是一位历史内容终审专家。针对同一段文本，三个AI给出了初筛意见，请汇总并裁决。',
      '',
      '## 原文',
      card,
      '',
      '## 初筛意见',
      ...opinions.map((opinion, at) => `[AI-${at + 1}]: ${opinion}`),
      '',
      '## 任务',
      '1. 综合判断是否存在史实错误。',
      '2. **必须输出JSON格式**，格式如下：',
      '[',
      '  {"error": "错误描述1", "fix": "修正建议1", "verdict": "需修正"},',
      '  {"error": "错误描述2", "fix": "修正建议2", "verdict": "存疑"}',
      ']',
      '3. 如果完全无误，请输出空数组 []。',
      '4. 不要输出Markdown标记，直接输出JSON字符串。',
    ],
    '',
  )

const word = (value: unknown) => (typeof value === 'string' ? value : '')

/** What the judge has found. Only "[]" and "无误" mean that nothing is wrong. */
export function readVerdict(answer: string): Finding[] {
  const text = answer.replaceAll('```json', '').replaceAll('```', '').trim()
  if (text === '无误') return []
  try {
    const found: unknown = JSON.parse(text)
    if (Array.isArray(found)) {
      return found.map((one: Partial<Record<keyof Finding, unknown>> | null) => ({
        error: word(one?.error),
        fix: word(one?.fix),
        verdict: word(one?.verdict),
      }))
    }
  } catch {
    // Told in words: shown as it is.
  }
  return [{ error: '解析格式异常', fix: text, verdict: '系统提示' }]
}

/** Asks one model; throws with the reason when it doesn't answer. */
export type Ask = (model: string, txt: string) => Promise<string>

/** Three opinions side by side, then a judge. One of them may fail, all of them not. */
export async function checkCard(card: string, ask: Ask): Promise<Finding[]> {
  const told = await Promise.allSettled(first.map((model) => ask(model, firstPrompt(card))))
  const lost = told.filter((one) => one.status === 'rejected')
  if (lost.length === told.length) throw lost[0]!.reason
  const opinions = told.map((one, at) =>
    one.status === 'fulfilled'
      ? one.value
      : `[${first[at]}] 请求失败: ${(one.reason as Error).message}`,
  )
  return readVerdict(await ask(judge, judgePrompt(card, opinions)))
}
