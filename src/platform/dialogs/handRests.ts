import { onPageShow, usePageVisible } from '../pages'
import { isCaretSet } from '../system'
import { confirmed, dialogState } from '.'

const LOOK = 300

/** Somebody types, or answers another question. */
const isBusy = () => !!dialogState.asked || isCaretSet()

/**
 * Resolves once nobody types: a question that nobody asked for would swallow the words. Looks again and
 * again, since a text that is closed takes its focus along without a word.
 */
export async function handRests() {
  // The focus may just be on its way from one text to the next.
  for (let looks = isBusy() ? 2 : 0; looks > 0; looks = isBusy() ? 2 : looks - 1) {
    await new Promise((done) => setTimeout(done, LOOK))
  }
}

/**
 * The same for a question of one page, which calls nobody away from where they have gone on to: it waits until
 * they are back. Call it in setup.
 */
export function usePageRests(): () => Promise<void> {
  const isVisible = usePageVisible()
  const waiting = new Set<() => void>()
  onPageShow(() => {
    for (const goOn of waiting) goOn()
    waiting.clear()
  })
  return async () => {
    await handRests()
    while (!isVisible()) {
      await new Promise<void>((done) => waiting.add(done))
      await handRests()
    }
  }
}

/** Tells what others did meanwhile, as soon as it takes no key away. */
export async function tellAtRest(content: string) {
  await handRests()
  await confirmed({ content, showCancel: false })
}
