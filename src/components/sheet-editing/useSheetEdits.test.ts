/*
 * Runs the edits of a sheet against a fake document whose clock the tests move by hand, so that
 * saving, questions and lost answers come in a known order. One test removes a row that holds
 * another person's private text, the other pastes while answers get lost. Both read the outcome
 * from the shared dialog state.
 */
import { expect, it } from 'vitest'
import { dialogState } from '@/platform/dialogs'
import { removeRows } from '@/sheets/core/ops'
import { bodyKey, fakeDocument, grid } from '@/sheets/store/fakeDocument.fixture'
import { useSheetEdits } from './useSheetEdits'

// The member gets no question and all 4 rows stay; the owner is asked, agrees, and 3 are left.
it.each([
  { who: 'a member', uid: '7', asked: undefined, rows: 4 },
  { who: 'the owner', uid: '1', asked: /私密/, rows: 3 },
])('a row with private text of somebody else: $who', async ({ uid, asked, rows }) => {
  const { clock, open } = await fakeDocument({ row: ['角', 'A'], col: ['1', '2', '总结'] })
  const [store, other] = [await open(uid), await open('8')]
  other.edit(bodyKey(other, 1, 1), { html: '<p><s>密</s></p>' })
  await clock.pass(2000)
  void store.refresh()
  await clock.pass(20)
  const { remove } = useSheetEdits({
    sheet: () => grid(store),
    store: () => store,
    reader: () => ({ uid, owner: '1' }),
  })
  // Not awaited yet: for the owner it stays pending until the question below is answered.
  const removing = remove(removeRows(bodyKey(store, 1, 0)))
  await clock.pass(10)
  const question = dialogState.asked?.question
  expect(question && 'content' in question ? question.content : undefined).toEqual(
    asked && expect.stringMatching(asked),
  )
  dialogState.asked?.answer(true)
  await clock.pass(3000)
  await removing
  expect(grid(store).layers[0]!.rows).toHaveLength(rows)
})

it('says at once what a paste left out, also when no answer comes', async () => {
  const { clock, open } = await fakeDocument({ row: ['角', 'A'], col: ['1', '总结'] })
  let lost: 'answer' | undefined
  const store = await open('7', () => ({ there: 10, back: 10, lost }))
  // Set only after opening, which needs its answers; the function above reads it anew at each
  // call.
  lost = 'answer'
  const { write } = useSheetEdits({
    sheet: () => grid(store),
    store: () => store,
    reader: () => ({ uid: '7', owner: '1' }),
  })
  void write(new Map([[bodyKey(store, 1, 1), { html: '甲' }]]), '放不下的没有粘贴', true)
  expect(dialogState.notice?.text).toBe('放不下的没有粘贴')
  await clock.pass(5000)
  // The late failure is joined to the first notice, which it would otherwise replace unread.
  expect(dialogState.notice?.text).toMatch(/^放不下的没有粘贴。网络不通/)
})
