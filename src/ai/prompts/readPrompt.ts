/*
 * Builds the request texts for learning a subject in full, tracing its history, finding what
 * things have in common and taking a space apart. Each entry hands prompt a function for the
 * opening words and a template, so only the opening depends on the argument. Two entries take a
 * bare topic; the other two take the page and join its intro with what stands in sheet 3.
 * Templates spell out a few sample themes and leave the real number to a note: the history prompt
 * shows three stages and then asks for six.
 */
import { columnText, sheetOf, type PromptPage } from './page'
import {
  definitions,
  inspirations,
  quantities,
  takenApart,
  takenApartEnding,
  woven,
} from './sharedThemes'
import { numbered, points, prompt, theme } from './template'

/** The sheet that holds what the user adds between the steps. */
const additions = (page: PromptPage) => sheetOf(page, 3)

/** Learning a text completely, and seeing how things are built. */
export const readPrompt = {
  generateAIPromptWordFC_guina_read: prompt(
    (topic: string) =>
      `我需要完整地学习：【${topic}】。
请把它分成6到9个子主题，每个子主题列出6到9个简短的部分（构成的内容、内涵、故事、元素、规律、原理或道理等），每个部分不超过60字。以原文为准，不要编造。`,
    [
      ...numbered(3, (n) =>
        theme(
          `{子主题${n}}`,
          points('{构成的内容/内涵/故事/元素/规律/原理/道理等N}', '简短描述，不超过60字'),
        ),
      ),
      '每个子主题最少6个要点，最多9个要点',
      '最少6个子主题，最多9个子主题',
    ],
  ),

  generateAIPromptWordLSKeLi_read: prompt(
    (topic: string) =>
      `请追溯这个主题的整个历程：【${topic}】。把它分成六个大阶段，让我看清它是怎么变成今天这样的。`,
    [
      ...numbered(3, (n) =>
        theme(`{阶段${n}}`, [
          ['### 1 存量', '这个阶段的现状和起点，50字'],
          ['### 1 变量', '这个阶段遇到了什么，50字'],
          ['### 1 增量', '怎么应对，50字'],
        ]),
      ),
      '一共写六个阶段，内容真实、好懂，每个量50字',
      `${quantities}。变量包括变化、意外、问题和需求、新的机会、情绪的起伏，以及让人触动的事；增量包括应对变量的想法、行动和策略`,
      ...woven,
    ],
    inspirations,
  ),

  generateAIPromptWordFC_chouGongXing: prompt(
    (page: PromptPage) =>
      `我的情况是：【${page.thinkIntro ?? ''}】，【${columnText(additions(page), 1)}】。
请梳理这个主题里所有人、事、物的思考和行为，在此基础上看清全景，再抽取出它们的共性。用平实的口语来说，每一条不超过60字。`,
    [
      theme('{子主题1}', points('{构成的表现等N}', '描述，不超过60字')),
      ...numbered(2, (n) =>
        theme(`{子主题${n + 1}}`, points('{构成的内容/表现/应对等N}', '描述，不超过60字')),
      ),
      theme('看清全景', points('{全景视角N}', '从整体上看到了什么，不超过60字')),
      theme('抽取共性', points('{共性N}', '描述这个共性，不超过60字')),
      '共性是许多事物、事件或数据背后共有的底层特征，要越过外在的形状、材料、颜色和某个学科的表面逻辑才能看到。例如古人从万事万物中看到阴阳之分，又看到八卦和五行。只写最突出的三个共性',
      '每个主题6到9个要点，一共6到9个主题',
    ],
  ),

  generateAIPromptWordFC_spaceJiegou: prompt(
    (page: PromptPage) => {
      // Unlike the entry above, this one takes columns 1 and 2. The join keeps its "。" even when
      // one text is empty, so "A" and an empty second column give "A。".
      const added = [1, 2].map((column) => columnText(additions(page), column)).join('。')
      return `我的情况是：【${page.thinkIntro ?? ''}】，【${added}】。
${definitions}
然后拆解上面的内容是由什么构成的：主题1写基础代码，最多9个；主题2写用到的编织原理，只写原理，有几条写几条；主题3简要写编织过程；主题4写最后的布局；主题5写这个布局的功效和功能；最后用一句话点睛，要有人文哲理。基础代码和编织原理要用普通人听得懂的词。`
    },
    takenApart,
    takenApartEnding,
  ),
}
