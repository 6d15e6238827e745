import { copyText } from '@/platform/clipboard'
import { Cancelled, confirmed, showActionSheet, toast } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { store as session } from '@/session/store'
import { hasOthersPrivate, maskPrivate } from '@/sheets/core/cellHtml'
import { findCell } from '@/sheets/core/cells'
import { keepBoth } from '@/sheets/core/mergeTexts'
import type { SheetNews } from '@/sheets/store/sheetStore'
import type { FieldStore } from '@/sheets/store/fieldStore'
import { extractTextFromHTML, linesOf } from '@/text/html'
import { oneByOne } from '@/text/oneByOne'
import { startOf } from '@/text/startOf'

type Conflict = Extract<SheetNews, { type: 'conflict' }>

const short = (html: string) => {
  const text = extractTextFromHTML(maskPrivate(html, session.uid, ''))
  return text.length > 40 ? `${startOf(text, 40)}…` : text
}

const become = (theirs: string) => {
  const text = short(theirs)
  return text ? `改成了：“${text}”` : '清空了'
}

const choose = (choices: string[], question: string) =>
  showActionSheet(choices, question).catch((reason: unknown) => {
    if (reason instanceof Cancelled) return undefined
    throw reason
  })

const cellNow = (store: FieldStore, key: string) => {
  for (const sheet of store.groups.flat()) {
    const cell = findCell(sheet, key)
    if (cell) return cell
  }
  return undefined
}

/** Lets the person take words along that have no place any more; false while they haven't decided. */
export async function offerCopy(what: string, mine: string): Promise<boolean> {
  if (!extractTextFromHTML(mine)) return true
  const question = `${what}。你写的是：“${short(mine)}”`
  const choice = await choose(['复制这段文字', '不要了'], question)
  if (choice === 0 && !(await copyText(linesOf(mine), mine))) {
    toast('复制失败')
    return false
  }
  if (choice === 0) toast('已复制')
  return choice !== undefined
}

/** The cell of the text went while it was being written, or somebody wrote over it without knowing. */
async function rescue(store: FieldStore, { key, mine, theirs }: Conflict, isGone: boolean) {
  const now = isGone ? '不在了' : become(theirs) // perhaps on one's own other phone
  if (await offerCopy(`这一格已经${now}`, mine)) store.settle(key, false, mine)
}

/** Asks before texts go that somebody wrote into what is being deleted. */
export const mayGo = async (texts: string[]) => {
  await handRests()
  const shown = texts.slice(0, 3).map((text) => `“${short(text)}”`)
  const more = texts.length > shown.length ? `等${texts.length}段` : ''
  const content = `这里刚有人写了${shown.join('、')}${more}。要一起删除吗？`
  return confirmed({ title: '提示', content, cancelText: '先留着', confirmText: '删除' })
}

/**
 * A cell got another text before the one typed on this phone arrived. The person decides; whoever
 * doesn't keeps both.
 */
export const settleConflict = (store: FieldStore, conflict: Conflict): Promise<void> =>
  oneByOne('conflict', async () => {
    await handRests()
    const { key, mine, from = '', isOver } = conflict
    for (;;) {
      // The others may have written on since the conflict arose.
      const theirs = cellNow(store, key)?.html
      if (theirs === undefined || isOver) return rescue(store, conflict, theirs === undefined)
      const question = `这一格已经${become(theirs)}。你写的是：“${short(mine)}”`
      const choices = ['两段都留下', '留现在的']
      // Nobody replaces what others keep private.
      if (!hasOthersPrivate(theirs, session.uid, '')) choices.push('用我写的')
      const choice = await choose(choices, question)
      const now = cellNow(store, key)?.html
      // Nor what came while the question stood there: it is asked anew.
      if (now === undefined || (choice === 2 && now !== theirs)) continue
      const isMine = choice === 2
      const html = isMine || choice === 1 ? now : keepBoth(now, mine, from)
      if (html !== now) store.edit(key, { html })
      return store.settle(key, isMine, mine)
    }
  })
