import { splitThink } from '@/components/ua-markdown/splitThink'
import { linesOf } from '@/text/html'
import type { FlowMessage } from './flowSession'

/** HTML; an address between angles or a tag in a piece of code doesn't make a text that. */
const isTagged = (text: string) =>
  /<\/?[a-z][a-z\d]*(\s[^<>]*)?\/?>/i.test(text.replace(/```[^]*?(```|$)|`[^`]*`/g, ''))

/** All words of a message, the uncertain ones at its end too; "" for one that is more than a text. */
const written = ({ content, onlineContent }: Pick<FlowMessage, 'content' | 'onlineContent'>) =>
  typeof content === 'string' ? content + (onlineContent || '') : ''

export const isMine = ({ role, my }: Pick<FlowMessage, 'role' | 'my'>) => role === 'my' || !!my

/**
 * What a bubble shows: an answer is Markdown or HTML. One's own words are plain, with whatever signs somebody
 * typed; only a whole paragraph of HTML was never typed.
 */
export function shownText(message: FlowMessage): string {
  const text = written(message)
  return isMine(message) && /^\s*<p[ >][^]*<\/p>\s*$/.test(text) ? linesOf(text) : text
}

/** The same as words, without what the AI thought before: to be copied, read aloud, asked and called by. */
export function plainWords(message: FlowMessage): string {
  const text = shownText(message)
  if (isMine(message)) return text
  const answer = splitThink(text).mainContent
  return isTagged(answer) ? linesOf(answer) : answer
}
