import { flowLabels, isGrid } from './cells'
import type { Sheet, SheetEdit } from './model'

const NAME = '选主题'

/**
 * What the key says that chooses a sheet's theme; "" where it is only typed. Sheets of single records note
 * it beside their title, others in place of their first label.
 */
export function themeKeyOf({ title, rest }: Sheet): string {
  if (typeof title.rest?.theme === 'string' && title.rest.theme) return title.rest.theme
  const labels = rest?.lefttext
  const first: unknown = Array.isArray(labels) ? labels[0] : undefined
  return typeof first === 'string' && first !== flowLabels[0] ? first : ''
}

export const addThemeKey: SheetEdit = (sheet) =>
  isGrid(sheet)
    ? sheet
    : {
        ...sheet,
        title: { ...sheet.title, rest: { ...sheet.title.rest, theme: NAME } },
        rest: { ...sheet.rest, lefttext: [NAME, ...flowLabels.slice(1)] },
      }

/** Gives a sheet the key that it had in an earlier state. */
export const themeKeyBack =
  (before: Sheet): SheetEdit =>
  (sheet) =>
    themeKeyOf(sheet) === themeKeyOf(before)
      ? sheet
      : {
          ...sheet,
          title: {
            ...sheet.title,
            rest: { ...sheet.title.rest, theme: before.title.rest?.theme ?? '' },
          },
          rest: { ...sheet.rest, lefttext: before.rest?.lefttext },
        }
