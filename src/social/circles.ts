import { dataOf } from '@/backend/answers'
import { changeNick, cmsArticlesV3, type Organisation } from '@/backend/operations'
import { globalData } from '@/settings/globalData'
import { readGroups } from '@/session/organisation'
import { nickName, store } from '@/session/store'

/** So many circles hear of one check-in. */
export const MOST_CIRCLES = 3

/** Circles are organisations in which people tell that they have thought today: a key and an id mark them. */
export const isCircle = ({ remark }: Pick<Organisation, 'remark'>) => remark?.indexOf(',') > 0

export const readCircles = async (): Promise<Organisation[]> =>
  (await readGroups()).filter(isCircle)

/** How many times this person will have checked in to a circle with the next post. */
export async function nextCount(circle: number): Promise<number> {
  const posts = await dataOf(
    cmsArticlesV3({
      token: store.token,
      uid: store.uid,
      categoryId: globalData.opencate,
      keywordsLike: `,${circle}|`,
      orderBy: 'newer',
      page: 1,
      pageSize: 1,
    }),
    { result: [], totalRow: 0, totalPage: 0 },
  )
  return posts.totalRow + 1
}

/** Members see beside the name how often somebody was there. */
export const showCount = (circle: number, count: number) =>
  changeNick({
    token: store.token,
    organizeId: circle,
    nick: `${nickName.value}!~${count}`,
  })
