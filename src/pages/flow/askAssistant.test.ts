/*
 * Runs a real conversation over a mocked answer stream that notes the turn of each question and
 * ends as `ending` says. Those turns tell whether a repeated question is the same one or a new
 * one.
 */
import { expect, it, vi } from 'vitest'
import { createConversation } from './conversation'
import type { FlowMode } from './flowMode'

const turns: string[] = []
let ending = 'failed'
vi.mock('@/ai/answerStream', () => ({
  async answerStream({ turn }: { turn: string }) {
    turns.push(turn)
    await new Promise((done) => setTimeout(done))
    return { text: '', ending, message: '', tokens: 0 }
  },
  stopAnswer() {},
  isOwnService: () => true,
}))

it('a lost answer is asked for under its turn, and so paid once; a stopped one is another', async () => {
  const mode = { id: 7, name: '试', keywords: '', config: {} } as unknown as FlowMode
  const talk = createConversation({ mode, key: 'k', place: { id: 0, known: [] }, isMine: false })
  const rests = () => vi.waitFor(() => expect(talk.isBusy.value).toBe(false))
  void talk.ask({ text: '怎么早起' })
  await rests()
  talk.askAgain()
  // `askAgain` gets to its run without waiting, since an empty message needs no look at the
  // points, so `stop` finds the question already under way.
  void talk.stop()
  await rests()
  talk.askAgain()
  await rests()
  const [first, second, third] = turns
  expect(second).toBe(first)
  expect(third).not.toBe(first)

  // An answer without a word is none either.
  ending = 'done'
  talk.askAgain()
  await rests()
  expect(talk.state.failed).toBeDefined()
})
