import { isOk, showRefusal } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { backToFlow } from './flowVisit'
import { openPage } from '@/platform/pages'
import { writeAudio } from '@/records/audioLink'
import { newRecord } from '@/records/newRecord'
import { lastKnown, rewrite } from '@/records/rewrite'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { oneByOne } from '@/text/oneByOne'

const parentId = categoryIds.thinking

/**
 * Opens what a play's mascot leads to: the conversation that its player came from, or else a document
 * about growing, which is made the first time.
 */
export const growthFlow = (play: Id, mascot: { prizeName?: string; card: string }) =>
  oneByOne(`growth|${play}`, async () => {
    if (backToFlow(mascot.card)) return
    // Only the record as it is stored says whether there is one: nothing is made twice.
    const read = await rewrite(play, () => undefined)
    const stored = lastKnown(play)
    if (!isOk(read) || !stored) return showRefusal(read)
    let id = Number(stored.extJson?.masId) || 0
    if (!id) {
      const name = mascot.prizeName ? `${mascot.prizeName}-` : ''
      const made = await newRecord('author', {
        categoryId: globalData.itemcate,
        title: `${name}吉祥成长内涵`,
        keywords: 'Moravel',
        descript: '二级',
        audio: writeAudio({ kind: 'zuhe', modeId: modeIds.mascotGrowth, parentId }),
      })
      if (!isOk(made)) return showRefusal(made)
      id = made.data.id
      await rewrite(play, ({ extJson }) => ({
        postJsonString: JSON.stringify({ ...extJson, masId: id }),
      }))
    }
    const { income, audio } = stored.info
    openPage('/pages/think/zuhe', {
      id,
      cateId: modeIds.mascotGrowth,
      pid: parentId,
      ...(income === 'wjg-qicai' && audio && { lingGanId: audio }),
    })
  })
