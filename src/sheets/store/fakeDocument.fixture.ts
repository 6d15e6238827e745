/*
 * Sets up one stored document with a single grid, on a fake clock and a fake back end, and opens
 * field stores on it as different users. Stores opened here share the clock, the server and the
 * random source unless `more` replaces them. Answers wait for the clock, so requests are started
 * first and awaited later.
 */
import { sheetLayout } from '../core/documentLayout'
import { initSheet } from '../core/initSheet.fixture'
import type { GridSheet, SheetTemplate } from '../core/model'
import { seededRandom } from '../core/seededRandom.fixture'
import { fakeClock, fakeFields, fakeKeeper, type Journey } from './fakeFields.fixture'
import { createFieldStore, type FieldStore, type FieldStoreOptions } from './fieldStore'
import type { SheetNews } from './sheetStore'

/** A stored document with one grid, which people open on their phones. */
export async function fakeDocument(template: SheetTemplate) {
  const clock = fakeClock()
  const server = fakeFields(clock)
  // Not awaited at once: the default journey takes 10 there and 10 back, so the answer comes with
  // `pass(20)`. Awaiting first would hang.
  const creating = server.as('1').create(initSheet(0, template, 'quanjing', 100000, '题')![1])
  await clock.pass(20)
  await creating
  const random = seededRandom(5)

  async function open(
    uid: string,
    journey?: () => Journey,
    more: Partial<FieldStoreOptions> = {},
  ): Promise<FieldStore & { news: SheetNews[] }> {
    const store = createFieldStore({
      backend: server.as(uid, journey),
      uid,
      document: '9',
      layout: sheetLayout(1, random),
      stale: () => 'mine',
      mayGo: () => Promise.resolve(true),
      clock,
      keeper: fakeKeeper(),
      random,
      ...more,
    })
    const news: SheetNews[] = []
    store.listen((one) => news.push(one))
    const loading = store.load()
    // Stops at the first sheet, or after 50 turns when requests get lost.
    for (let turn = 0; turn < 50 && !store.groups[0]!.length; turn++) await clock.pass(100)
    await loading
    return Object.assign(store, { news })
  }
  const textOf = (k: string) =>
    (JSON.parse(server.cells.get(k)?.content ?? '{}') as { data?: string }).data
  return { clock, server, open, textOf }
}

export const grid = (store: FieldStore) => store.groups[0]![0] as GridSheet
export const bodyKey = (store: FieldStore, row: number, col: number) =>
  grid(store).layers[0]!.rows[row]![col]!.key
