// The demo model as a player: it takes the side of a party in the three-party game, and makes a person's
// own text read better without saying something else.
import type { ChatMessage } from '../provider.ts'
import { filler, sentencesOf } from './writing.ts'

interface Game {
  topic: string
  /** How the three are called. */
  active: string
  passive: string
  /** How things stand, as a clause; empty when nobody said it. */
  scene: string
  /** The last words of somebody else. */
  heard: string
}

const shortName = (text = '', otherwise: string) =>
  [...(text.split(/[，,：；。]/, 1)[0] ?? '')].slice(0, 8).join('') || otherwise

const clause = (text: string) => [...(sentencesOf(text)[0] ?? '')].slice(0, 24).join('')

/** What each party says, first, and later when others have spoken. */
const speeches: Record<string, ((game: Game) => string)[]> = {
  主动方: [
    ({ topic, scene }) =>
      `关于“${topic}”，我先把话说在前面：我是真的着急。${scene}再拖下去，难受的不只是我一个。

我要的不多，今天就定下一件能做的事：谁来做，几点做，说清楚。你可以不喜欢我的办法，那就拿一个你的办法出来。别让我一个人推着走，推久了，我也会累，也会说重话。`,
    ({ topic, heard }) =>
      `你说“${heard}”，我听见了。

可听见归听见，“${topic}”还摆在这里。我承认我催得紧，有时候像在下命令。我怕的是：我一松手，就没有人管了。这样好不好，我退一步，不再天天问；你也往前一步，给我一个日子。到了那天，我们只看做到没有，不翻旧账。`,
  ],
  被动方: [
    ({ topic, active, scene }) =>
      `说到“${topic}”，每次都是${active}先开口，等我想好，事情已经定了。${scene}我不是不愿意，是没有人问过我愿不愿意。

你们看见的是我不说话，没有看见我心里转了多少圈。请先别急着给我答案，也别说“都是为你好”。让我自己说一次：我能做什么，做不到什么，什么时候再谈。说完了，我会认。`,
    ({ topic, heard }) =>
      `“${heard}”，这句话我听了不太舒服，但我想把它听完。

我也有没做好的地方：不高兴的时候，我就不回答，让人干等。往后我试着早一点说。可“${topic}”这件事，我希望有一半由我来定。哪怕定得不够好，那也是我自己走出来的，下一次我会更有力气。`,
  ],
  第三方: [
    ({ topic, active, passive, scene }) =>
      `我不站在哪一边，只说我看到的。${scene}

在“${topic}”这件事上，${active}要的是“有个着落”，${passive}要的是“有人问过我”。这两样并不打架，打架的是先后：一个想先定下来，一个想先被听见。

可以试试：先花十分钟，只让${passive}说，${active}不插话；再花十分钟，一起写下一件本周能做完的小事。做完那天再坐下来，看要不要走第二步。`,
    ({ topic, active, passive, heard }) =>
      `刚才那句“${heard}”，比前面都近了一步。

把它放回“${topic}”里看，事实有两条：${active}付出得多，所以急；${passive}决定得少，所以慢。谁都没有说谎，也没有谁全对。

下一步不必大。请${active}挑一件可以不管的事，请${passive}挑一件愿意负责的事，各写一行，贴在两个人都看得见的地方，一周以后对一对。`,
  ],
}

/** A speech in the three-party game; undefined for all other talks. */
export function speakForParty(before: readonly ChatMessage[], prompt: string): string | undefined {
  const party = /^现在你来扮演(主动方|被动方|第三方)发言/.exec(prompt)?.[1]
  const rules = before[0]?.content.slice(0, 2000) ?? ''
  const told =
    /本次游戏的主题是：([^]*?)。补充描述为：([^]*?)。本次游戏的主动方是:([^]*?)。本次游戏的被动方是：([^]*?)本次游戏的第三方是/.exec(
      rules,
    )
  if (!party || !told) return undefined
  const [, topic = '', description = '', active, passive] = told
  const said = before.filter(({ role }) => role === 'assistant')
  const heard = clause(said.at(-1)?.content ?? '')
  const game = {
    topic: topic.trim() || '这件事',
    active: shortName(active, '主动的一方'),
    passive: shortName(passive, '被动的一方'),
    scene: description.trim() ? `${description.trim().replace(/[。！!]+$/, '')}。` : '',
    heard,
  }
  return speeches[party]![heard ? 1 : 0]!(game)
}

/** Plain words and what says the same in a picture. */
const livelier: [plain: RegExp, lively: string][] = [
  [/(很|非常|特别|好)(高兴|开心)/g, '高兴得想哼歌'],
  [/(很|非常|特别|好)累/g, '累得只想坐下'],
  [/(很|非常|特别)(难过|伤心)/g, '心里像下着小雨'],
  [/(很|非常|特别)(紧张|害怕)/g, '手心都出了汗'],
  [/(很|非常|特别)(喜欢|爱)/g, '打心眼里喜欢'],
  [/(很|非常|特别)着急/g, '急得坐不住'],
  [/(很|非常|特别)安静/g, '静得听得见钟走'],
  [/(很|非常|特别)漂亮/g, '漂亮得让人停下来看'],
  [/(很|非常|特别)忙/g, '忙得脚不沾地'],
  [/我觉得|我认为/g, '在我看来'],
  [/因为(.{2,20}?)[，,]所以/g, '$1，于是'],
]
const WISH = /。?请对(?:上面的内容|上文)进行润色(?:扩充)?修改[^]*$/

/** The person's own text, without filling words, in livelier ones; undefined when nobody asks for that. */
export function polish(prompt: string): string | undefined {
  if (!WISH.test(prompt.slice(-60))) return undefined
  const text = prompt.replace(WISH, '').replace(filler, '')
  const sentences = sentencesOf(text).map((sentence) =>
    livelier.reduce((line, [plain, lively]) => line.replace(plain, lively), sentence),
  )
  if (!sentences.length) return undefined
  const half = Math.ceil(sentences.length / 2)
  const parts =
    sentences.length > 3 ? [sentences.slice(0, half), sentences.slice(half)] : [sentences]
  return parts.map((part) => `${part.join('。')}。`).join('\n\n')
}
