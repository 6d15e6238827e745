/*
 * Plays out a conflict between two stores on one fake document, with a clock that the tests move
 * by hand. dispute brings the conflict about, and each test then answers the dialogs through
 * dialogState. settleConflict is awaited only after the last answer, as it doesn't end before.
 */
import { expect, it } from 'vitest'
import { dialogState } from '@/platform/dialogs'
import { bodyKey, fakeDocument } from '@/sheets/store/fakeDocument.fixture'
import { fakeKeeper } from '@/sheets/store/fakeFields.fixture'
import { settleConflict } from './settleConflict'

/** Two people changed the same line; the first one is to be asked. */
async function dispute() {
  const { clock, open, textOf } = await fakeDocument({ row: ['角', 'A'], col: ['1', '总结'] })
  const keeper = fakeKeeper()
  const flow = { keeper, stale: () => 'join' as const }
  const [store, other] = [await open('7', undefined, flow), await open('8')]
  const key = bodyKey(store, 1, 1)
  store.edit(key, { html: '<p>早</p><p>午</p><p>晚</p>' })
  // Time for the first text to be stored, so that the other person starts from it.
  await clock.pass(2000)
  void other.refresh()
  await clock.pass(100)
  other.edit(key, { html: '<p>早</p><p>餐</p><p>晚</p>' })
  await clock.pass(500)
  // Typed after the other's edit and without knowing of it, which makes this one the late text.
  store.edit(key, { html: '<p>早</p><p>晚</p>' })
  await clock.pass(3000)
  const conflict = store.news.find((news) => news.type === 'conflict')!
  return { clock, store, other, key, conflict, textOf, keeper }
}

it('a conflict that is decided is not asked about again', async () => {
  const { clock, store, key, conflict, textOf, keeper } = await dispute()
  const settled = settleConflict(store, conflict)
  await clock.pass(100)
  // Keeps both. The own lines 早 and 晚 stand in the other text already, so nothing is added.
  dialogState.asked!.answer(0)
  await settled
  await clock.pass(3000)
  expect(textOf(key)).toBe('<p>早</p><p>餐</p><p>晚</p>')
  void store.refresh()
  await clock.pass(100)
  expect(keeper.values.size).toBe(0)
})

it('an own text replaces only what its author was shown, and the others hear of it', async () => {
  const { clock, store, other, key, conflict, textOf } = await dispute()
  const settled = settleConflict(store, conflict)
  await clock.pass(100)
  const first = dialogState.asked!
  // Written while the question is open, so the answer below refers to a text that is no longer
  // there.
  other.edit(key, { html: '<p>早</p><p>餐</p><p>晚</p><p>夜</p>' })
  await clock.pass(2000)
  void store.refresh()
  await clock.pass(100)
  first.answer(2)
  await clock.pass(100)
  expect(textOf(key)).toContain('夜')
  // The first answer replaced nothing, and a new question shows the text with 夜.
  expect(dialogState.asked).not.toBe(first)
  dialogState.asked!.answer(2)
  await settled
  await clock.pass(3000)
  expect(textOf(key)).toBe('<p>早</p><p>晚</p>')
  void other.refresh()
  await clock.pass(100)
  const mine = '<p>早</p><p>餐</p><p>晚</p><p>夜</p>'
  // The other person's text was overwritten knowingly, so the news carries it with isOver and
  // offers no choice between the two.
  expect(other.news).toContainEqual(
    expect.objectContaining({ type: 'conflict', mine, isOver: true }),
  )
})
