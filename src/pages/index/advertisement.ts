import type { Article } from '@/backend/operations'

/** An advertisement that the user has seen: since when, and for how many days it may be shown. */
export interface ShownAd {
  id: number
  stamp: number
  days: string
}

const DAY = 86_400_000

/** One of those that aren't worn out yet, by chance. An entry without a number of days never wears out. */
export function pickAd<T extends Pick<Article, 'id'>>(
  ads: T[],
  shown: ShownAd[],
  now: number,
  random: () => number,
): T | undefined {
  const isWornOut = ({ stamp, days }: ShownAd) =>
    Math.trunc((now - stamp) / DAY) + 1 >= Number.parseInt(days, 10)
  const left = ads.filter(({ id }) => !shown.some((ad) => ad.id === id && isWornOut(ad)))
  return left[Math.trunc(random() * left.length)]
}

/** Where an advertisement leads: a picture to look at, or an address. */
export function adTarget(
  income: string,
  ownAddress: string,
): { picture: string } | { address: string } {
  if (/.\.(jpg|jpeg|png)/.test(income)) return { picture: income }
  const address = income.replace(ownAddress, '').replaceAll('%3D', '=').replaceAll('＆', '&')
  return { address }
}
