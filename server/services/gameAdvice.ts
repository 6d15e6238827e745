/** What the app sends before a question: a line for each game, "name：what it is good for". */
const mark = '。上面是我们的所有游戏'

const pairsOf = (text: string) =>
  new Set(Array.from({ length: Math.max(0, text.length - 1) }, (_, at) => text.slice(at, at + 2)))

/** The game whose line shares most with the question; undefined when nobody asks for a game. */
export function adviseGame(prompt: string): string | undefined {
  const cut = prompt.indexOf(mark)
  if (cut < 0) return undefined
  const games = prompt
    .slice(0, cut)
    .split('\n')
    .map((line) => line.split('：'))
    .filter(([name, words]) => name && words)
  const [, question = ''] = prompt.slice(cut).split('现在用户有以下问题：')
  const asked = pairsOf(question.split('。请给他推荐')[0]!.slice(0, 1000))
  const [best] = games
    .map(([name, ...words]) => {
      const shared = [...pairsOf(words.join())].filter((pair) => asked.has(pair))
      return { name, points: shared.length }
    })
    .sort((one, other) => other.points - one.points)
  return best?.name?.trim()
}
