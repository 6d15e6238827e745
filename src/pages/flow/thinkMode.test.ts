/*
 * Plays three turns of a thinking mode with a stubbed AI run, then checks that a message dropped
 * between turns is missing from the table text.
 */
import { expect, it, vi } from 'vitest'
import type { SheetGroup } from '@/records/modeTemplate'
import { createConversation } from './conversation'
import type { FlowMode } from './flowMode'
import { createThinkMode, thinkTables } from './thinkMode'

vi.mock('@/documents/useAiRun', () => ({
  // `start` writes nothing, so no turn advances the stage and all three texts go to the same
  // column.
  useAiRun: () => ({
    allAiSteps: { value: [{ group: 0 }] },
    async start() {},
    stop() {},
    close() {},
  }),
}))

it('later steps read what was said before, but nothing that was taken back', async () => {
  const sheet = { sheettype: 'liushui', title: '补充', biaoti: '一,二' }
  // Eight sheets, because `note` writes to the group at index 7.
  const group = Object.fromEntries(Array.from({ length: 8 }, (_, at) => [at + 1, sheet]))
  const groups = [group] as unknown as SheetGroup[]
  const config = { worktype: 'aithinkmode' }
  const mode = { id: 7, name: '试', keywords: '', config, switch: groups } as unknown as FlowMode
  const place = { id: 0, known: [] }
  const tables = thinkTables(groups)
  const talk = createConversation({ mode, key: 'k', place, tables, isMine: false })
  const thinking = createThinkMode(talk)
  const say = async (content: string) => {
    const { id } = talk.put({ role: 'my', type: 'chat', content })
    await thinking.answer(content)
    return id
  }
  await say('要不要卖房？')
  const debt = await say('欠了老周钱')
  // Dropping leaves the sheet as it is; the next answer clears the paragraph out.
  talk.drop(({ id }) => id === debt)
  await say('我弟想卖')
  expect(talk.tables.allText()).toBe('要不要卖房？\n我弟想卖')
})
