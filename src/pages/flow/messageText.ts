import { linesOf } from '@/text/html'
import type { FlowMessage } from './flowSession'

const isTagged = (text: string) => /<\/?[a-z][^<>]*>/i.test(text)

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

/** The same as words: to be copied, read aloud, asked and called by. */
export function plainWords(message: FlowMessage): string {
  const text = shownText(message)
  return !isMine(message) && isTagged(text) ? linesOf(text) : text
}
