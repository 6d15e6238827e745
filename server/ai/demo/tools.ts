// Which way of thinking fits what somebody says, for the demo model.

const tools: [fits: RegExp, name: string, why: string][] = [
  [
    /还是|要不要|该不该|换/,
    '利弊称重',
    '两边都有道理时，把好处和代价摆在一起看。先写你最舍不得的那一条',
  ],
  [/怕|担心|焦虑|睡不着|紧张/, '担忧清单', '担心写下来就有了边。先写最常冒出来的那一个'],
  [/气|吵|难过|委屈|烦|累|急/, '情绪日记', '先把感受说清楚，再谈怎么办。从刚才最强的那个感受写起'],
  [/总是|老是|为什么|又/, '五问到底', '同一件事反复发生，多半有个更早的原因。先问第一个为什么'],
  [/目标|计划|想要|坚持|开始/, '目标拆解', '大事拆成这周能做的小事。先写做成以后是什么样子'],
]
const usual = ['九步梳理', '一件事还说不清时，一步一步理最省力。从“发生了什么”写起'] as const

/** One or two tools for what was said, when an assistant's instruction asks for them. */
export function adviseTools(instruction: string, said: string): string | undefined {
  if (!instruction.includes('思考工具')) return undefined
  const fitting = tools.filter(([fits]) => fits.test(said)).map(([, name, why]) => [name, why])
  const chosen = fitting.length ? fitting.slice(0, 2) : [usual]
  const lines = chosen.map(([name, why]) => `- **${name}**：${why}。`)
  return `听下来，可以用这样的工具：\n\n${lines.join('\n')}\n\n在“全部工具”里搜它的名字就能打开。`
}
