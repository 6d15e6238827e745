/*
 * Answers two kinds of game prompt with a fixed text that has the prompt's own words set into it.
 * writeForGame tries the curator's request first and the mascot's second. A match hands its two
 * captured parts to the matching writer, and undefined lets the caller try other forms.
 */
import { poem } from './texts.ts'

/** What a curator tells about a piece and the feeling it stands for. */
const curator = (item: string, theme: string) => `<strong>一、${item}的来历</strong>
各位好，请先站近一点，看看【${item}】。它不大，也不贵。它被留下来，是因为有人舍不得。今天我们只看它的一面：${theme}。

<strong>二、它走过的路</strong>
第一阶段。存量：一件每天都用的东西，没有人觉得它特别。变量：家里出了变故，东西一件件少下去。增量：有人把它收进了柜子，这是它第一次被好好看了一眼。
第二阶段。存量：柜子里的一件旧物。变量：搬家、漏雨、孩子的手。增量：每坏一次，就被修一次，修补的痕迹成了它的样子。
第三阶段。存量：一件有故事的旧物。变量：知道故事的人慢慢老了。增量：故事被讲给了下一个人，也就是现在站在它面前的你。

<strong>三、拆开来看</strong>
基础代码：1. 一双舍不得扔的手；2. 一次又一次的修补；3. 一个愿意听的人。
编织原理：1. 留下来的不是最结实的，是最被惦记的；2. 每次变故都添一笔，而不是只减一笔。
编织过程：1. 用；2. 坏；3. 补；4. 讲。
最后的结构：中间是${theme}，外面是日子，一圈一圈。

<strong>四、送给你</strong>
${poem.slice(1, 5).join('\n')}
今天最打动你的是哪一处？写在下面的流水表里吧。`

const mascot = (name: string, meaning: string) => `一、不着急的力气
${name}走得慢，但是每一步都踩实。它提醒你，${meaning}不是喊出来的，是一天一天攒出来的。累的时候，学它停一停，再走。

二、记得住的温柔
它的耳朵大，装得下别人的话。有人难过时，它不讲道理，只是坐在旁边。你也可以先听完，再开口。

三、看得远的眼睛
它总望着路的前头。眼前的坎过不去，就先抬头看看想去的地方，再低头找下一块能踩的石头。`

/** The answer to what a game asks; undefined when none does. */
export function writeForGame(prompt: string): string | undefined {
  // Each quoted part must hold 1 to 60 signs; without a match the empty list leaves both
  // undefined.
  const [, item, theme] =
    /馆长的口吻[^]{0,40}【([^】]{1,60})】[^]{0,20}【([^】]{1,60})】/.exec(prompt) ?? []
  if (item && theme) return curator(item, theme)
  const [, name, meaning] = /^吉祥物名称为([^，]{1,20})，寓意为([^。]{1,60})。/.exec(prompt) ?? []
  return name && meaning ? mascot(name, meaning) : undefined
}
