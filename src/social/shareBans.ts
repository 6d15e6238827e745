import { readPageText } from '@/backend/pageText'
import { parseTime, trueNow } from '@/text/dates'

const BANS_PAGE = 4

/** Until when somebody may not share, of lines that say "user, date"; undefined when they may. */
export function bannedUntil(lines: string, uid: string, now = trueNow()): string | undefined {
  return lines
    .replaceAll('，', ',')
    .split(/\r?\n/)
    .map((line) => line.split(',').map((part) => part.trim()))
    .find(([user, date = '']) => user === uid && parseTime(date) > now)?.[1]
}

export const readBan = (uid: string): Promise<string | undefined> =>
  readPageText(BANS_PAGE).then(
    (lines) => bannedUntil(lines, uid),
    () => undefined, // the back end checks what is published
  )
