/*
 * Checks that followChanges carries edited table text and deleted messages into a step's records
 * and history. noteShown first ties each stored text to its message; then one run sees nothing
 * changed, and a second follows a rewritten table and a missing message.
 */
import { expect, it } from 'vitest'
import { followChanges, noteShown } from './followChanges'
import { emptyState, type FlowMessage } from './flowSession'
import type { FlowStep } from './flowSteps'

it('what was changed in a table or taken back is no longer known to any step', () => {
  const cells = new Map([
    ['said', '妈妈要卖房子'],
    ['plan', '先谈价'],
  ])
  const tables = { textOf: (uuid: string) => cells.get(uuid) ?? '' }
  const my = { role: 'my' as const, type: 'chat' as const }
  const messages: FlowMessage[] = [
    { id: 'a', role: 'my', type: 'think', content: '妈妈要卖房子', tablesData: 'said' },
    { id: 'b', ...my, content: '好' },
    { id: 'c', ...my, content: '好' },
    { id: 'd', role: 'ai', type: 'think', content: '', tablesData: 'plan' },
  ]
  const said = ['妈妈要卖房子', '好', '好']
  const plan = '## 1 谈价\n1. 先谈价'
  const texts = () => ({ myInputs: [...said], aiOutputs: [plan], aiConclusions: [] })
  const step: FlowStep = {
    type: 'game',
    title: '想',
    completed: false,
    fold: false,
    records: { ...texts(), thinkSummary: [] },
    history: { 0: { index: 0, ...texts(), thinkSummary: [] }, process: [...said] },
  }
  // Notes compare what is shown, not what is stored: the plan's stored text has a heading and
  // numbering, its table says just 先谈价. So the first run below finds the shown mark unchanged and
  // leaves the stored form alone.
  said.forEach((text, at) => noteShown(step, text, [messages[at]!], tables))
  noteShown(step, plan, [messages[3]!], tables)
  const root = { title: '试', cateId: 1, subMain: '', children: [step] }
  const state = { ...emptyState(), messages, root }

  followChanges(state, tables)
  expect(step.records?.aiOutputs).toEqual([plan])
  cells.set('said', '婆婆要买房子').set('plan', '先看房')
  state.messages = messages.filter(({ id }) => id !== 'c')
  followChanges(state, tables)
  // Messages b and c both say 好. Removing c empties the first 好 that matches the mark, index 1,
  // and the other one stays in its place.
  const left = ['婆婆要买房子', '', '好']
  expect(step.records).toMatchObject({ myInputs: left, aiOutputs: ['先看房'] })
  expect(step.history).toMatchObject({ 0: { myInputs: left }, process: left })
  expect(messages[0]!.content).toBe('婆婆要买房子')
})
