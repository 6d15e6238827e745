/*
 * Checks the demo model's part in a game of three speakers. The game's own conversation function
 * builds the messages; the last one goes to writeAnswer as the prompt and the rest as what was
 * said before.
 */
import { expect, test } from 'vitest'
import { conversation, emptyTopic, type Speech } from '@/games/turns'
import { writeAnswer } from './model.ts'

const topic = {
  ...emptyTopic(),
  topic: '周末回不回家',
  description: '三周没见面了',
  speakers: {
    主动方: { name: '妈妈，退休了', useAI: true },
    被动方: { name: '女儿', useAI: true },
    第三方: { name: '', useAI: true },
  },
}
const speech = (party: '主动方' | '被动方' | '第三方', speeches: Speech[] = []) => {
  const asked = conversation({ ...topic, speeches }, party)
  return writeAnswer(asked.at(-1)!.content, asked.slice(0, -1))
}

test('each party speaks for its own side, and to what was said', () => {
  const first = (['主动方', '被动方', '第三方'] as const).map((party) => speech(party))
  expect(new Set(first).size).toBe(3)
  for (const text of first) {
    expect(text).toContain('周末回不回家')
    expect(text).not.toMatch(/现在你来扮演|演示回答/)
  }
  // The third party has no name of its own and speaks about the others by theirs.
  expect(first[2]).toContain('妈妈')
  const answer = speech('被动方', [{ role: '主动方', content: '菜都给你留着。快回来' }])
  expect(answer).toContain('菜都给你留着')
})

test.each([
  '上面的内容进行润色修改，使文字更通畅生动，打动人心',
  '上文进行润色扩充修改，总字数950字到1000字',
])("a polished text is the person's own, and never the task: %s", (wish) => {
  const told = '嗯，我今天很高兴。那个，我觉得散步很有用'
  // Filler such as 嗯 and 那个 goes, set phrases are reworded, and the request from "请对" on leaves no
  // trace.
  expect(writeAnswer(`${told}。请对${wish}`)).toBe('我今天高兴得想哼歌。在我看来散步很有用。')
})
