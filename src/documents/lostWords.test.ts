/*
 * Follows refused words from the phone's storage through the dialog: cancelling leaves them there,
 * an answer removes them.
 */
import { expect, it, vi } from 'vitest'
import { dialogState } from '@/platform/dialogs'
import { storageKeys } from '@/platform/storage'
import { offerLost, rescueWords } from './lostWords'

const choose = async (answer?: number) => {
  // The dialog opens some time after the call, so this tries again until a question stands.
  const { asked, question } = await vi.waitFor(() => {
    expect(dialogState.asked).toBeDefined()
    const { asked } = dialogState
    return { asked: asked!, question: JSON.stringify(asked!.question) }
  })
  if (answer === undefined) asked.cancel()
  else asked.answer(answer)
  return question
}

it('words without a place stay on the phone until their author has decided', async () => {
  const kept = () => storageKeys().filter((key) => key.startsWith('unsent-')).length
  rescueWords(9, '<p>早睡</p>')
  // The same words again are neither stored nor asked about twice.
  rescueWords(9, '<p>早睡</p>')
  expect(kept()).toBe(1) // also when the phone goes out now
  expect(await choose()).toContain('早睡')

  const again = offerLost(9)
  expect(await choose(1)).toContain('早睡')
  await again
  expect(kept()).toBe(0)
  expect(dialogState.asked).toBeUndefined()
})
