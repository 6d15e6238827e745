import { answered, isOk } from '@/backend/answers'
import { tenantArticles, tenantCategories } from '@/backend/tenants'
import { toast, whileHere } from '@/platform/dialogs'
import { categoryIds } from '@/settings/catalogue'
import { cardTenant } from '@/settings/settings'
import { draw } from '@/text/draw'

/** A mascot that can be won: its picture, and the card on which it says something. */
export interface MascotReward {
  id: number
  prizeName: string
  image: string
  card: string
  /** What it says. */
  words: string
  /** Its place on the wheel, from 1. */
  num: number
}

/** All mascots of a category and of those below it; none when nobody answers. */
export async function readMascots(categoryId: number): Promise<MascotReward[]> {
  const query = { categoryId, page: 1, pageSize: 200, showPics: true }
  const answer = await answered(tenantArticles(cardTenant, query))
  if (!isOk(answer)) return []
  const { result, pics = [] } = answer.data
  return result.map(({ id, title, pic, descript }, at) => {
    const card = pics.find(({ newsId, pic: other }) => newsId === id && other !== pic)
    // One without a card shows itself.
    return {
      id,
      prizeName: title,
      image: pic,
      card: card?.pic ?? pic,
      words: descript,
      num: at + 1,
    }
  })
}

/** The mascot with this card, which is all that a play keeps of it. */
export async function mascotOn(card: string): Promise<MascotReward | undefined> {
  const mascots = await readMascots(categoryIds.energyMascots)
  return mascots.find((mascot) => mascot.card === card)
}

/** One of them by chance, which a tap waits for. Undefined when there is none at the moment: that was told. */
export async function drawMascot(categoryId: number): Promise<MascotReward | undefined> {
  const [mascot] = draw(await whileHere(() => readMascots(categoryId)), 1)
  if (!mascot) toast('暂时没有抽到，请稍后再试')
  return mascot
}

/** So many as a wheel holds, in the order of their places there. */
export const drawEight = (mascots: readonly MascotReward[], random?: () => number) =>
  draw(mascots, 8, random).map((mascot, at) => ({ ...mascot, num: at + 1 }))

/** The groups that mascots come in. */
async function readGroups(): Promise<number[]> {
  const answer = await answered(tenantCategories(cardTenant))
  if (!isOk(answer)) return []
  return answer.data.flatMap(({ id, pid }) => (pid === categoryIds.energyMascots ? id : []))
}

let groups: number[] = []
/** Those that haven't come yet, the last one shown at the end. */
let left: number[] = []

/** Mascots of one group for a wheel. Each group comes once before any comes again. */
export async function anotherEight(): Promise<MascotReward[]> {
  if (!groups.length) groups = await readGroups()
  const others = groups.filter((id) => id !== left.at(-1))
  const next = left.length > 1 ? left.slice(0, -1) : others.length ? others : groups
  left = draw(next, next.length)
  const id = left.at(-1)
  return id ? drawEight(await readMascots(id)) : []
}
