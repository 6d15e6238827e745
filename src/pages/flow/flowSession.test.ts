/*
 * Takes conversations through storage and back: writeSession builds the record, writeStored makes
 * it text, and readSession turns that into a state again. The steps all grow from one bare sample,
 * and 'chat' is both the mode's key and the key for reading. What is checked is which fields
 * survive the trip, also when a field is absent or described the older way.
 */
import { expect, it } from 'vitest'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import { writeStored } from '@/text/storedText'
import { answerTable, processAllSwitch } from './allSwitch'
import { emptyState, readSession, writeSession } from './flowSession'
import { START, stepAt, type FlowStep } from './flowSteps'

const grid = { sheettype: 'quanjing', type: 'dan', row: ['部分', '要点'], col: ['一'] } as const
const allSwitch = processAllSwitch([{ switchText: '', '1': { ...grid, aitip: '读法' } }])
const step = { type: 'aithink', title: '拆', completed: false, fold: false } satisfies FlowStep
const mode = { key: 'chat', worktype: 'aiStepTasks', thinkmode: 'answer' }

it('a step keeps the table for its answers, also one that earlier versions described', () => {
  // The same table twice: once as a processed switch group, once as a plain definition on the
  // step. answerTable has to accept both.
  const [first, second] = [
    { ...step, allSwitch, aitip: '读法' },
    { ...step, table: { ...grid, aitip: '读法' } },
  ].map((stored) => {
    // One child is enough, as START points at the first step of the first level.
    const root = { title: '', cateId: 1, subMain: '', children: [stored] }
    const content = writeStored(writeSession({ ...emptyState(), root }, [], [0, 0], mode))
    const { state } = readSession(content, 'chat')!
    return answerTable(stepAt(state.root!, START)!)!
  })
  expect(first!.aitip).toBe('读法')
  expect(writeContentSheet(first!.sheet).jilu).toEqual(writeContentSheet(second!.sheet).jilu)
})

it('a conversation names its step and its list of steps in full', () => {
  const children = [
    { ...step, title: '甲' },
    { ...step, title: '乙', children: [step, { ...step, title: '深' }] },
  ]
  const state = emptyState()
  state.root = { title: '试', cateId: 1, subMain: 't', children }
  // 乙 is the second step and 深 its second child. 深 has no children, so the path ends after two
  // levels: currentLevel is 2, and the last two zeros name nothing.
  state.position = [1, 1, 0, 0]
  state.messages = [{ id: 's', role: 'ai', type: 'steps', content: { title: '试步骤' } }]
  const stored = writeSession(state, [], [2, 3], mode)
  expect(stored).toMatchObject({
    curTableIndex: 2,
    curTableColIndex: 3,
    curTaskItem: {
      title: '深',
      task: { moduleIndex: 1, itemIndex: 1, subItemIndex: 0, moduleTitle: '乙', currentLevel: 2 },
    },
    messages: [{ content: { title: '试步骤', moduleIndex: 1, children: [{ title: '甲' }, {}] } }],
  })
  expect(readSession(writeStored(stored), 'chat')!.state.position).toEqual([1, 1, 0, 0])
  // A list of steps that lost its content is kept and gets an empty object; a message of another
  // type would be dropped.
  const { content: _, ...bare } = state.messages[0]!
  const [list] = readSession(writeStored({ messages: [bare] }), 'chat')!.state.messages
  expect(list!.content).toEqual({})
  // Without a root the step list is written as {}, which has no children, so reading leaves the
  // root undefined.
  const none = writeSession(emptyState(), [], [0, 0], mode)
  expect(none).toMatchObject({ curTaskItem: null, stepTaskList: {} })
  expect(readSession(writeStored(none), 'chat')!.state.root).toBeUndefined()
})
