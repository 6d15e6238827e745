import type { Page } from 'playwright-core'

/** Phones in a walk have no voice: this one takes a moment for each text. Gives what was marked meanwhile. */
export async function giveVoice(page: Page): Promise<() => Promise<string[]>> {
  await page.addInitScript(() => {
    const heard: string[] = []
    Object.assign(window, { heard })
    speechSynthesis.speak = (words) => {
      setTimeout(() => {
        heard.push(document.querySelector('.spoken')?.textContent ?? '')
        words.dispatchEvent(new Event('end'))
      }, 50)
    }
  })
  return () => page.evaluate(() => (window as unknown as { heard: string[] }).heard.filter(Boolean))
}
