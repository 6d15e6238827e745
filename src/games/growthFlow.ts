/*
 * Leads from a play to a page. If backToFlow takes the mascot's card, that ends it and nothing is
 * looked up. Otherwise the id of a document kept in the play's extJson is found, or a document is
 * made and its id written there, and the page opens with that id.
 */
import { isOk, showRefusal } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { whileHere } from '@/platform/dialogs'
import { openPage } from '@/platform/pages'
import { writeAudio } from '@/records/audioLink'
import { belonging } from '@/records/belonging'
import { marks } from '@/records/marks'
import { newDocument } from '@/records/newDocument'
import { lastKnown } from '@/records/rewrite'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { backToFlow } from './flowVisit'

const parentId = categoryIds.thinking

/**
 * Opens what a play's mascot leads to: the conversation that its player came from, or else a document
 * about growing, which is made the first time.
 */
export async function growthFlow(play: Id, mascot: { prizeName?: string; card: string }) {
  if (backToFlow(mascot.card)) return
  const answer = await whileHere(() =>
    belonging(play, 'growth', {
      // A masId that is absent, zero or not a number comes out as 0.
      known: ({ extJson }) => Number(extJson?.masId) || 0,
      // The other keys of extJson are spread in first, so that naming the document doesn't drop
      // them.
      naming: (masId, { extJson }) => ({ postJsonString: JSON.stringify({ ...extJson, masId }) }),
      make: () =>
        newDocument('author', {
          categoryId: globalData.itemcate,
          title: `${mascot.prizeName ? `${mascot.prizeName}-` : ''}吉祥成长内涵`,
          keywords: 'Moravel',
          descript: marks.part,
          audio: writeAudio({ kind: 'zuhe', modeId: modeIds.mascotGrowth, parentId }),
        }),
    }),
  )
  if (!isOk(answer)) return showRefusal(answer)
  const { income, audio } = lastKnown(play)!.info
  // Spreading a falsy value adds no key, so lingGanId goes along just for this income with a
  // non-empty audio.
  openPage('/pages/think/zuhe', {
    id: answer.data,
    cateId: modeIds.mascotGrowth,
    pid: parentId,
    ...(income === 'wjg-qicai' && audio && { lingGanId: audio }),
  })
}
