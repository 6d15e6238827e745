import type { Browser, BrowserContext, Page } from 'playwright-core'
import { openPhone } from '../stand'
import type { DocumentKind, Taken } from './kind'
import type { Line } from './line'
import { wordsIn, type Ledger } from './words'

export interface TorturePhone {
  /** Begins the words that are typed on it. */
  readonly mark: string
  readonly mobile: string
  readonly line: Line
  readonly context: BrowserContext
  readonly page: Page
}

/**
 * A clipboard for each phone: those of one browser share the real one. What the app puts there, its
 * person has been given.
 */
function ownClipboard() {
  let text = ''
  const plain = (value: string) => new Blob([value], { type: 'text/plain' })
  const copied = (value: string) => {
    text = value
    return (window as unknown as { noteCopy(value: string): Promise<void> }).noteCopy(value)
  }
  const clipboard = {
    writeText: copied,
    write: async ([item]: ClipboardItem[]) =>
      copied(await (await item!.getType('text/plain')).text()),
    readText: () => Promise.resolve(text),
    read: () => Promise.resolve([new ClipboardItem({ 'text/plain': plain(text) })]),
  }
  Object.defineProperty(navigator, 'clipboard', { value: clipboard })
}

export async function openTorturePhone(
  browser: Browser,
  line: Line,
  { mark, mobile }: { mark: string; mobile: string },
  words: Ledger,
): Promise<TorturePhone> {
  const context = await openPhone(browser, line.url, mobile)
  await context.exposeFunction('noteCopy', (text: string) => words.told(text, mobile))
  // Functions handed to the page may name others by it.
  await context.addInitScript('globalThis.__name = (named) => named')
  await context.addInitScript(ownClipboard)
  const page = await context.newPage()
  page.setDefaultTimeout(30_000)
  return { mark, mobile, line, context, page }
}

/** What people do with the app's questions: nothing is given up, and nobody's text is overruled. */
const answers = ['两段都留下', '复制这段文字', '先留着', '取消', '确定']

/** Answers whatever the app asks by itself; gives the questions. */
export async function answerQuestions({ page }: TorturePhone): Promise<string[]> {
  const asked: string[] = []
  for (let tries = 0; tries < 20; tries++) {
    const dialog = page.locator('dialog[open]')
    if (!(await dialog.count())) break
    const buttons = dialog.getByRole('button')
    const names = (await buttons.allInnerTexts()).map((name) => name.trim())
    const at = names.indexOf(answers.find((one) => names.includes(one)) ?? names[0] ?? '')
    asked.push(`${(await dialog.innerText()).replace(/\s+/g, ' ')} -> ${names[at]}`)
    await buttons.nth(at).tap({ timeout: 2000 })
    await page.waitForTimeout(150)
  }
  return asked
}

/** The entries of an open menu: it lies under the finger, or is a dialog at the bottom of the screen. */
export const menuEntries = (page: Page) =>
  page.getByRole('menuitem').or(page.locator('dialog.sheet[open] button'))

/** Closes a menu that offers nothing, as a tap beside it does. */
export async function closeMenu({ page }: TorturePhone) {
  const menu = page.getByRole('menu').first()
  if (await menu.isVisible()) await menu.locator('..').click({ position: { x: 1, y: 1 } })
}

/**
 * Pastes into what is open. Into a text it goes like typing; a piece of a table fills the cells from there
 * on. Gives the words whose place it took then, and those that had none, as the app says.
 */
export async function pasteText({ page }: TorturePhone, text: string): Promise<string[]> {
  const { before, now, notice } = await page.evaluate(async (pasted) => {
    const read = () =>
      [...document.querySelectorAll<HTMLElement>('[data-k]')].map((cell) => {
        const isField = cell instanceof HTMLTextAreaElement
        return [cell.dataset.k!, isField ? cell.value : cell.textContent] as const
      })
    // Another notice may take the place of the one about the paste at once.
    const told: string[] = []
    const find = () => document.querySelector('.notice-layer .notice')
    const earlier = find()
    const hear = () => find() !== earlier && told.push(find()?.textContent ?? '')
    const notices = new MutationObserver(hear)
    notices.observe(document.body, { childList: true, characterData: true, subtree: true })
    const said = () => told.find((text) => /粘贴|不能修改/.test(text))
    // What one sees and what one does are one moment: between them others may write.
    const seen = read()
    const editor = document.activeElement!
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', pasted)
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    // The app keeps the piece of a table from the text that is open.
    let isTyped = false
    editor.addEventListener('paste', () => (isTyped = true), { once: true })
    // Fields do it themselves, but only for a real hand.
    if (editor.dispatchEvent(event)) document.execCommand('insertText', false, pasted)
    if (isTyped) return { before: seen, now: seen, notice: '' }
    for (let tries = 0; tries < 60 && !said(); tries++) {
      await new Promise((done) => setTimeout(done, 50))
    }
    notices.disconnect()
    return { before: seen, now: read(), notice: said() ?? '' }
  }, text)
  const words = new Set(wordsIn(text))
  const texts = new Map(now)
  const filled = new Set(
    [...texts].flatMap(([key, html]) => (wordsIn(html).some((word) => words.has(word)) ? key : [])),
  )
  const placed = new Set(wordsIn([...filled].map((key) => texts.get(key)).join('|')))
  const missing = [...words].filter((word) => !placed.has(word))
  // What has no room, or would take the place of a friend's text, stays in the clipboard.
  const left = /放不下|不能修改/.test(notice) ? missing : []
  // What the app is about to ask about doesn't show, but took somebody's place as well.
  const isAsked = missing.length > left.length
  const replaced = before.flatMap(([key, html]) =>
    isAsked || filled.has(key)
      ? wordsIn(html).filter((word) => texts.has(key) && !texts.get(key)!.includes(word))
      : [],
  )
  return [...replaced, ...left]
}

/** The words that one sees in a cell, or in all cells beside or below it. */
export function wordsAt(
  { page }: TorturePhone,
  kind: DocumentKind,
  key: string,
  taken: Taken,
): Promise<string[]> {
  return page
    .evaluate(
      ([sheets, at, how]) => {
        const cell = document.querySelector(`[data-k="${at}"]`)
        if (!cell) return ''
        const place = cell.getBoundingClientRect()
        const isTaken = (other: Element) => {
          const { left, right, top, bottom } = other.getBoundingClientRect()
          const [x, y] = [(left + right) / 2, (top + bottom) / 2]
          if (how === 'circle') return other.closest('.circle') === cell.closest('.circle')
          if (how === 'row') return y > place.top && y < place.bottom
          return how === 'column' ? x > place.left && x < place.right : other === cell
        }
        const cells = cell.closest(sheets)?.querySelectorAll('[data-k]') ?? []
        return [...cells]
          .filter(isTaken)
          .map((one) => one.textContent)
          .join('|')
      },
      [kind.sheet, key, taken] as const,
    )
    .then(wordsIn)
}
