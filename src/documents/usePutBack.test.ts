import { expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { dialogState } from '@/platform/dialogs'
import { editSteps, type StepEdit, type StepTree } from './stepTree'
import { usePutBack } from './usePutBack'

test('an entry that goes while somebody writes in its document can be put back', async () => {
  const field = { activeElement: { matches: () => true } }
  vi.stubGlobal('document', field)
  const item = { nodeKey: 'b', title: '九步梳理', id: 7 }
  const full: StepTree = { steps: [{ nodeKey: 'a', title: '第一步', children: [item] }] }
  const tree = shallowRef<StepTree>(full)
  const change = async (...edits: StepEdit[]) => {
    tree.value = edits.reduce(editSteps, tree.value)
    return true
  }
  const shown = shallowRef('b')
  usePutBack({ tree, change }, () => shown.value)
  tree.value = { steps: [] }
  expect(dialogState.asked).toBeUndefined() // it would swallow what is being typed
  field.activeElement.matches = () => false
  await vi.waitFor(() => expect(dialogState.asked).toBeDefined(), 3000)
  dialogState.asked!.answer({ confirm: true })
  await vi.waitFor(() => expect(tree.value).toEqual(full))
  tree.value = { steps: [] } // nobody writes now
  await new Promise((done) => setTimeout(done, 10))
  expect(dialogState.asked).toBeUndefined()
})
