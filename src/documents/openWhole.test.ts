/*
 * Opens one stored document twice, as two pages would, and lets both write to it in turn. Each
 * opening has a store of its own, and they meet in the stored article: a save or a check takes in
 * what the other has put there. The steps build on each other, as every expected list follows from
 * the rows added, moved or brought back before it.
 */
import { expect, test, vi } from 'vitest'
import * as api from '@/backend/operations'
import { setStorage, storageKeys } from '@/platform/storage'
import { signedIn } from '@/session/signedIn.fixture'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import type { GridSheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import { addRows } from '@/sheets/core/ops'
import { openWhole } from './openWhole'
import { readParts, writeParts } from './parts'
import { sheetContent } from './sheetContent'
import type { WholeNews } from './wholeDocument'

// Two openings of one document on the local back end itself.
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn(), $showModal: vi.fn() }))

test('the second opening takes in what the first has saved, and a state can be brought back', async () => {
  const { token, uid } = signedIn()
  setStorage('token', token)
  const sheet = newSheet({ row: ['角', 'A'], col: ['1', '2', '总'] }, 'quanjing')!
  const content = writeParts([{ value: [writeContentSheet(sheet)] }])
  // modeData isn't part of the content; it is here to show further down that saving the content
  // leaves it alone.
  const form = { token, title: '题', content, isDraft: true, postJsonString: '{"modeData":"m"}' }
  const { id } = (await api.cmsArticleCreateV2(form)).data

  async function open() {
    const news: WholeNews[] = []
    const article = (await api.cmsArticleDetail(id, token)).data
    const document = openWhole(
      article,
      (text, changed) =>
        sheetContent(readParts(text), { uid: String(uid), random: Math.random, changed }),
      { hasSnapshots: true, tell: (one) => news.push(one) },
    )
    document.start()
    const { store } = document.content
    // Read anew at each call, since a merge may change the rows. The list is the second column
    // from its heading down, so it begins with 'A'.
    const texts = () =>
      (store.groups[0]![0] as GridSheet).layers[0]!.rows.map((row) => row[1]!.html)
    const key = (row: number) => (store.groups[0]![0] as GridSheet).layers[0]!.rows[row]![1]!.key
    return { ...document, store, texts, key, news }
  }
  const first = await open()
  const second = await open()
  // Cloned before anything is written, so that no later edit can reach the state that is brought
  // back below.
  const before = structuredClone(second.content.backup())

  first.store.edit(first.key(1), { html: '<p>"一" & 二</p>' })
  await first.store.change(first.store.groups[0]![0]!.title.key, addRows(first.key(1), 1, '#eee'))
  await first.flush()
  second.store.edit(second.key(2), { html: '<p>三</p>' })
  await second.save()
  // The second wrote in row 2 of four rows. The first's new row went in after row 1, so that cell
  // is now row 3: edits follow the cell's key and not its position.
  expect(second.texts()).toEqual(['A', '<p>"一" & 二</p>', '', '<p>三</p>', ''])
  expect(second.news.map(({ type }) => type)).toContain('reloaded')

  const stored = (await api.cmsArticleDetail(id, token)).data
  expect(stored.extJson).toEqual({ modeData: 'm' })
  await first.check()
  expect(first.texts()).toEqual(second.texts())

  first.content.bringBack(before)
  await first.close()
  const again = await open()
  expect(again.texts()).toEqual(['A', '', '', ''])
  // A phone that still shows what stood there before writes on in the same cells.
  second.store.edit(second.key(4), { html: '<p>四</p>' })
  await second.save()
  // The second still had five rows and wrote in row 4. Without the added row that cell is row 3,
  // and the texts that bringBack removed stay away.
  expect(second.texts()).toEqual(['A', '', '', '<p>四</p>'])
  // No change is left waiting on the phone once all saves were answered.
  expect(storageKeys().filter((key) => key.startsWith('unsent'))).toEqual([])
})
