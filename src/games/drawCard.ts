import type { Article, Id } from '@/backend/operations'
import { getRandomCardPic } from '@/records/library'

const PAUSE = 1000

/** Whether a picture can be shown; it is on the phone afterwards. */
const loads = (url: string) =>
  new Promise<boolean>((done) => {
    const picture = new Image()
    picture.addEventListener('load', () => done(true))
    picture.addEventListener('error', () => done(false))
    picture.src = url
  })

/**
 * Draws a card of that category of the card library: an article whose `pic` is ready to be shown, with its
 * `title`, `descript` and `keywords`. Undefined when none could be had in three attempts.
 */
export async function drawCard(
  categoryId?: Id,
  { random = Math.random, isShown = loads, pause = PAUSE } = {},
): Promise<Article | undefined> {
  for (let attempt = 1; attempt <= 3; attempt++) {
    const card = await getRandomCardPic(categoryId, random).catch((error: unknown) => {
      console.warn('no card was drawn', error)
    })
    if (card?.pic && (await isShown(card.pic))) return card
    if (!card?.pic && attempt < 3) await new Promise((done) => setTimeout(done, pause))
  }
  return undefined
}
