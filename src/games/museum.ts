import type { Article, ExtJson } from '@/backend/operations'

/** What a museum play has reached: the piece, what it stands for today, and how far one has gone. */
export interface MuseumPlay {
  item: string
  theme: string
  step: number
}

/** The title joins both until it is changed; an item may hold an "x" itself. */
export function readMuseum(
  { title, author, video }: Pick<Article, 'title' | 'author' | 'video'>,
  ext: ExtJson = {},
) {
  const start = `${author}x`
  const theme = String(
    ext.theme ?? (author && title.startsWith(start) ? title.slice(start.length) : ''),
  )
  return { item: author, theme, step: Math.min(2, Number(video) || 0) } satisfies MuseumPlay
}

export const museumTitle = ({ item, theme }: Pick<MuseumPlay, 'item' | 'theme'>) =>
  `${item}x${theme}`

export const museumPrompt = ({ item, theme }: Pick<MuseumPlay, 'item' | 'theme'>) =>
  `请以一个受欢迎的博物馆馆长的口吻为我做主题展品介绍。
展品是【${item}】，今天的主题是【${theme}】。
一、介绍【${item}】在【${theme}】这个主题下的来历：忠于事实，不急不慢，引人入胜。
二、沿着时间线，分3到9个阶段讲它的【${theme}】。每个阶段说清：存量（最初的样子）、变量（遇到的冲击、变化、机会）、增量（它怎样回应）。变量多的，接着写变量2增量2、变量3增量3。
三、先学会三个概念：基础代码，是一件事物或一个空间最基本的成分或单元；编织原理，是它底层的治理和本质规律；编织，是它怎样形成、后来怎样布局。再解构【${item}】的【${theme}】怎样演变：第一，基础代码，最多6个，编号；第二，用到的编织原理，只列原理，不讨论，编号；第三，简短的编织过程，编号；第四，最后的结构布局，编号。
四、写一首收尾的小诗，并邀请大家在流水表里说说最打动自己的地方。
大标题和小标题所在的行请用<strong></strong>包裹`

/** A streamed text for the page: lines stay lines, and headings are bold however the model marks them. */
export const museumText = (text: string) =>
  text
    .replace(/^#+\s*(.+)$/gm, '<strong>$1</strong>')
    .replace(/\*\*([^*\n]+)\*\*/g, '<strong>$1</strong>')
    .replaceAll('\n', '<br />')
