import { categoryIds, modeIds } from '@/settings/catalogue'
import { localDate } from '@/text/dates'

/** The check-in of both lines, and the category above it. */
export const twoWay = { modeId: modeIds.bothLines, cateId: categoryIds.thinking }

/** In the keywords of a record: before the id of the assembly line that it is bound to. */
const binding = '-BindAssembly'

/** What else the keywords say stays, such as the folder that the record was put into. */
export const withoutBinding = (keywords: string) =>
  keywords.replace(new RegExp(`${binding}[^,]*`), '')

/** A check-in of both lines, bound to the line it was started from. */
export const twoWayTitle = (line: string, now: Date) =>
  `${line}-双运线打卡${localDate(now).slice(5).replace('-', '.')}`
export const twoWayKeywords = (lineId: number | string) => `思考圈:双运线2${binding}${lineId}`
