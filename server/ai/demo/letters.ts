// The texts that the demo model writes from the app's writing templates, out of the user's own words.

type Letter = [template: RegExp, write: (...words: string[]) => string]

/** What was said about a person, said to that person. */
const toYou = (words: string) => words.replace(/[他她]/g, '你')

const letters: Letter[] = [
  [
    /场合是(.+?)，听的人是(.+?)，我想让他们记住(.+?)。/,
    (place, _, message) => `大家好，占用三分钟。

今天在${place}上，我只想说一件事：${message}。

为什么是它？第一，它离我们每天做的事最近。第二，它不用等别人，自己就能开始。第三，做到了，大家都看得见。

所以请各位待会儿做一个小动作：写下自己的第一步，贴在看得见的地方。下次见面，我们就从这张纸聊起。

谢谢大家。`,
  ],
  [
    /这周做成了(.+?)，没做成(.+?)，下周要(.+?)，需要帮忙的是(.+?)。/,
    (done, open, next, help) => `先说结果：${done}，这周做成了。还没做成的是${open}，我会接着跟进。

下周最要紧的一件事是${next}。有了进展，我会及时告诉大家。

想请大家帮个忙：${help}。方便的人回我一声就好，谢谢。`,
  ],
  [
    /想请(.+?)帮忙(.+?)，最晚(.+?)，大概要花他(.+?)。/,
    (_, favour, until, time) => `你好，想请你帮个忙：${favour}。

找你，是因为这方面你有经验，你说一句，比我自己琢磨半天都管用。大概要花你${time}，${until}之前给我就行。

手头要是正忙，直接跟我说，我再想别的办法，不碍事。先谢谢你。`,
  ],
  [
    /我叫(.+?)，做过(.+?)，最拿手(.+?)，来这里想(.+?)。/,
    (name, work, skill, wish) => `大家好，我叫${name}，做过${work}。

要说最拿手的，是${skill}。这不是天生的，是一次次手忙脚乱以后慢慢练出来的。

今天来这里，我想${wish}。如果你也有兴趣，待会儿来找我聊聊。`,
  ],
  [
    /想谢谢(.+?)，因为(.+?)，那时我(.+?)，现在想对.说(.+?)。/,
    (who, reason, mood, words) => `${who}：

一直想好好跟你说声谢谢。${toYou(reason)}，这件事我都记着。那时我${mood}，是你让我松了一口气。

现在想告诉你：${toYou(words)}。

谢谢你。`,
  ],
  [
    /想对(.+?)道歉，我做错的是(.+?)，给.带来(.+?)，我打算(.+?)。/,
    (who, wrong, harm, plan) => `${who}：

对不起。我${toYou(wrong)}，这是我的错。它给你带来了${harm}，这些本来不该由你来承受。

我打算${toYou(plan)}。你不用急着原谅我，也不用回信。我会先把该做的做好。`,
  ],
  [
    /祝(.+?)快乐，我们之间难忘的事是(.+?)，希望.(.+?)。/,
    (occasion, memory, wish) => `祝${occasion}快乐！

我一直记得${memory}，那时候日子过得特别慢，也特别好。

愿你${wish}。下次见面，我们再来一次。`,
  ],
  [
    /孩子叫(.+?)，今年(.+?)岁，最近我看见(.+?)，我想告诉.(.+?)。/,
    (name, _, seen, words) => `${name}：

最近我看见${toYou(seen)}。

我想告诉你，${toYou(words)}。

今天不讲道理，只想让你知道：我看见了。`,
  ],
  [
    /想对(.+?)说(.+?)，我记得(.+?)，以后我想(.+?)。/,
    (who, words, memory, wish) => `${who}：

${words}。这句话在心里放了很久，今天写下来。

我一直记得${toYou(memory)}。当时没说什么，后来常常想起。

以后我想${wish}。也没什么要紧事，就想听听你说话。`,
  ],
  [
    /我们家想约好(.+?)，因为(.+?)，谁没做到就(.+?)。/,
    (rule, reason, forfeit) => `我们家的约定

1. ${rule}。
2. 为什么？因为${reason}。
3. 谁没做到，就${forfeit}，大人也一样。
4. 提醒别人的时候，要笑着说。
5. 本约定由冰箱负责监督。`,
  ],
  [
    /读的是(.+?)，让我停下来的是(.+?)，我想起了(.+?)，现在我觉得(.+?)。/,
    (
      book,
      passage,
      memory,
      thought,
    ) => `读《${book.replace(/[《》]/g, '')}》的时候，我停在了${passage}。不是读不懂，是忽然不想翻到下一页。

那一刻我想起了${memory}。当时的许多细节早就模糊了，心情却还在：有一点慌，有一点倔，也盼着有人能告诉我该往哪边走。后来也就那样走过来了。我一直把它当成一件过去了的小事，直到在别人的故事里又遇见它。

合上书，我多坐了一会儿。现在我觉得，${thought}。这句话要是早几年听到，我大概只会点点头；今天自己说出来，才知道它有分量。

好书大概就是这样：写的是别人，照见的是自己。下次再遇到类似的时候，我会记得这一段，也会对自己多一点耐心。`,
  ],
  [
    /想讲清楚(.+?)，听的人是(.+?)，生活里像(.+?)。/,
    (subject, _, image) => `今天来说说${subject}。

先打个比方：它就像${image}。开头不起眼，看清楚它怎么一步一步变化，就懂了一大半。

第一步，看看一开始有什么。第二步，看看每过一段时间多了什么、少了什么。第三步，把这个变化重复几次，再看结果，往往会吓一跳。

出一道小题：时间拉长一倍，结果会不会也只是原来的两倍？先猜一猜，再动手试一试。`,
  ],
  [
    /主角是(.+?)，它想要(.+?)，遇到的麻烦是(.+?)，最后(.+?)。/,
    (hero, wish, trouble, end) => `${hero}有一个愿望：${wish}。

“你都这把年纪了。”门边的扫帚说。
“愿望又不看年纪。”

麻烦来得很快：${trouble}。一天过去了，没有人想起它。又一天过去了，还是没有。

“算了吧。”扫帚说。
“再等一天。”
“等到了又怎样？”
“不怎样。就是想让它发生一次。”

那天傍晚，门忽然开了。扫帚第一次没有说话。

最后，${end}。

夜里，扫帚小声问：“值得吗？”
“你听，”它说，“我到现在还在笑呢。”`,
  ],
]

/**
 * Where a filled template stands in the prompt, and what stands in its blanks. Its fixed words are
 * looked for one after the other: as one pattern, many blanks take forever over a hostile text.
 */
function blanksOf(template: RegExp, prompt: string) {
  const words = template.source.split('(.+?)').map((part) => new RegExp(part, 'g'))
  let start = 0
  for (const line of prompt.split('\n')) {
    const blanks: string[] = []
    let index = -1
    let from = 0
    const isFilled = words.every((word, at) => {
      // A blank holds at least one sign.
      word.lastIndex = at ? from + 1 : 0
      const found = word.exec(line)
      if (!found) return false
      if (at) blanks.push(line.slice(from, found.index))
      else index = found.index
      from = word.lastIndex
      return true
    })
    if (isFilled) return { index: start + index, blanks }
    start += line.length + 1
  }
  return undefined
}

/** The letter, speech or story that a filled template asks for; what else the user wrote stays in it. */
export function writeLetter(prompt: string): string | undefined {
  for (const [template, write] of letters) {
    const found = blanksOf(template, prompt)
    if (!found) continue
    const own = prompt
      .slice(0, found.index)
      .replace(/(?<!。)。+$/, '')
      .trim()
    const [first, ...rest] = write(...found.blanks).split('\n\n')
    return [first, ...(own ? [`${own}。`] : []), ...rest].join('\n\n')
  }
  return undefined
}
