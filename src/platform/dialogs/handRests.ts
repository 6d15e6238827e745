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

/** Tells what others did meanwhile, as soon as it takes no key away. */
export async function tellAtRest(content: string) {
  await handRests()
  await confirmed({ content, showCancel: false })
}
