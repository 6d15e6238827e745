/*
 * Checks who gets unsent text back and when it gives way to another. The tests change users by
 * setting `uid` in the store, and the next read or opening works on that user's key. Each test has
 * a text name of its own, so none finds what another left.
 */
import { expect, it } from 'vitest'
import { nextTick, ref } from 'vue'
import { fieldText, keptText } from './keptText'
import { setStoreValue } from './store'
import { useDraft } from './useDraft'

it("keeps a typed text for its author, and a guest's for whoever then signs in", () => {
  const spark = keptText<string>('spark')
  setStoreValue('uid', '')
  spark.write('还没有登录时写的')
  setStoreValue('uid', '7')
  expect(spark.read()).toBe('还没有登录时写的')
  spark.clear()

  spark.write('只有我知道')
  setStoreValue('uid', '')
  expect(spark.read()).toBeUndefined()
  setStoreValue('uid', '8')
  expect(spark.read()).toBeUndefined()
  setStoreValue('uid', '7')
  expect(spark.read()).toBe('只有我知道')
})

it('shows what a guest signed in to send, and then what the person had begun before', () => {
  setStoreValue('uid', '7')
  useDraft('letter', { text: '' }).draft.text = '早先写的'
  setStoreValue('uid', '')
  useDraft('letter', { text: '' }).draft.text = '登录前写的'
  setStoreValue('uid', '7')

  // The first opening sets 7's older text aside and moves the guest's into its place; the second
  // finds that place taken and moves nothing.
  const typed = () => useDraft('letter', { text: '' })
  expect(typed().draft.text).toBe('登录前写的')
  const { draft, accepted } = typed()
  expect(draft.text).toBe('登录前写的')
  accepted()
  draft.text = '又写了一句'
  expect(typed().draft.text).toBe('又写了一句')
  accepted()
  expect(typed().draft.text).toBe('早先写的')
  accepted()
  expect(typed().draft.text).toBe('')
})

it('keeps what is typed over a stored text until that is stored too', async () => {
  const stored = ref('旧的')
  const open = () => fieldText('intro', 900, () => stored.value)
  const field = open()
  stored.value = '别的手机写的'
  await nextTick()
  expect(field.value).toBe('别的手机写的')
  field.value = '刚刚写的'
  // The field no longer equals the previous stored text, so this change leaves it alone.
  stored.value = '又来了一句'
  await nextTick()
  expect([field.value, open().value]).toEqual(['刚刚写的', '刚刚写的'])
  // Now both are equal, which clears the kept copy, and the field follows the stored text again.
  stored.value = '刚刚写的'
  await nextTick()
  stored.value = '后来的'
  await nextTick()
  expect([field.value, open().value]).toEqual(['后来的', '后来的'])
})
