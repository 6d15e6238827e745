import { Cancelled, showActionSheet } from '@/platform/dialogs'
import type { SheetNews } from '@/sheets/store/sheetStore'
import type { FieldStore } from '@/sheets/store/fieldStore'
import { extractTextFromHTML } from '@/text/html'
import { oneByOne } from '@/text/oneByOne'

type Conflict = Extract<SheetNews, { type: 'conflict' }>

const choices = ['两段都留下', '用我写的', '用对方写的']

const short = (html: string) => {
  const text = extractTextFromHTML(html)
  return text.length > 40 ? `${text.slice(0, 40)}…` : text
}

/**
 * Somebody else wrote into a cell whose text never left this phone. The person decides; until they do,
 * their text stays on the phone.
 */
export const settleConflict = (store: FieldStore, { key, mine, theirs }: Conflict): Promise<void> =>
  oneByOne('conflict', async () => {
    const question = `这一格别人也写了：“${short(theirs)}”。你写的是：“${short(mine)}”`
    const choice = await showActionSheet(choices, question).catch((reason: unknown) => {
      if (reason instanceof Cancelled) return undefined
      throw reason
    })
    if (choice === undefined) return
    if (choice === 0) store.edit(key, { html: theirs + mine })
    else store.settle(key, choice === 1)
  })
