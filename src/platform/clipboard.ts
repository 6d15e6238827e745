import { confirmed } from './dialogs'

export interface ClipContent {
  text: string
  /** "" when nothing but plain text was copied. */
  html: string
}

// Phones that refuse to read still give back what this app copied last.
let lastCopy: ClipContent = { text: '', html: '' }

/** For plain http and old phones: the browser's own copy command, which fires a copy event. */
function copyByCommand({ text, html }: ClipContent): boolean {
  const holder = document.createElement('textarea')
  holder.value = text || ' '
  holder.readOnly = true
  holder.style.cssText = 'position:fixed;top:0;left:0;opacity:0;font-size:16px'
  const host = document.querySelector('dialog[open]') ?? document.body
  const focused = document.activeElement as HTMLElement | null
  const fill = (event: ClipboardEvent) => {
    event.preventDefault()
    event.clipboardData?.setData('text/plain', text)
    if (html) event.clipboardData?.setData('text/html', html)
  }
  host.append(holder)
  document.addEventListener('copy', fill)
  try {
    holder.select()
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    document.removeEventListener('copy', fill)
    holder.remove()
    focused?.focus({ preventScroll: true })
  }
}

/** Copies text, with its HTML for programs that take it. False when the phone refused. */
export async function copyText(text: string, html = ''): Promise<boolean> {
  lastCopy = { text, html }
  try {
    if (html) {
      const part = (type: string, value: string) => new Blob([value], { type })
      await navigator.clipboard.write([
        new ClipboardItem({
          'text/plain': part('text/plain', text),
          'text/html': part('text/html', html),
        }),
      ])
    } else {
      await navigator.clipboard.writeText(text)
    }
    return true
  } catch {
    return copyByCommand({ text, html }) || copyByTap({ text, html })
  }
}

/** Some phones copy only within a tap: what was asked of the network in between ended it. */
async function copyByTap(content: ClipContent): Promise<boolean> {
  const shown = content.text.length > 200 ? `${content.text.slice(0, 200)}…` : content.text
  return (await confirmed({ content: shown, confirmText: '复制' })) && copyByCommand(content)
}

/** What was copied last, here or elsewhere; where the phone refuses, what this app copied last. */
export async function readClipboard(): Promise<ClipContent> {
  try {
    const content: ClipContent = { text: '', html: '' }
    for (const item of await navigator.clipboard.read()) {
      if (item.types.includes('text/plain')) {
        content.text = await (await item.getType('text/plain')).text()
      }
      if (item.types.includes('text/html')) {
        content.html = await (await item.getType('text/html')).text()
      }
    }
    return content
  } catch {
    try {
      return { text: await navigator.clipboard.readText(), html: '' }
    } catch {
      return { ...lastCopy }
    }
  }
}

/** The content of a paste event, which needs no permission. */
export function pastedContent(event: ClipboardEvent): ClipContent {
  return {
    text: event.clipboardData?.getData('text/plain') ?? '',
    html: event.clipboardData?.getData('text/html') ?? '',
  }
}
