/*
 * Runs an exchange through the real menu entries on a fake document that two users have open, then
 * undoes it.
 */
import { expect, it } from 'vitest'
import { bodyKey, fakeDocument, grid } from '@/sheets/store/fakeDocument.fixture'
import { useExchange } from './useExchange'
import { useSheetEdits } from './useSheetEdits'

it('two cells change places with what others wrote in them since, and back', async () => {
  const { clock, open, textOf } = await fakeDocument({ row: ['角', 'A'], col: ['1', '2', '总结'] })
  const [store, other] = [await open('7'), await open('8')]
  const editor = {
    sheet: () => grid(store),
    store: () => store,
    reader: () => ({ uid: '7', owner: '7' }),
  }
  const edits = useSheetEdits(editor)
  const itemsOf = useExchange(editor, edits)
  const [first, second] = [bodyKey(store, 1, 1), bodyKey(store, 2, 1)]
  other.edit(first, { html: '别人的' })
  await clock.pass(2000)
  await itemsOf(first)[0]!.handler!()
  // Entry 1 exists because entry 0 of the first cell has chosen that one. The call isn't awaited;
  // the clock is moved on instead.
  void itemsOf(second)[1]!.handler!()
  await clock.pass(2000)
  // The second cell was empty, so the other user's text moves there and leaves the first one
  // empty.
  expect([textOf(first), textOf(second)]).toEqual(['', '别人的'])
  void edits.handleUndo()
  await clock.pass(2000)
  expect([textOf(first), textOf(second)]).toEqual(['别人的', ''])
})
