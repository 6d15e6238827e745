/*
 * Drives the put-back question from start to end with a plain `shallowRef` as the tree and a
 * stubbed `document` whose `matches` decides whether somebody is writing. Emptying the tree takes
 * the entry away, and the answer given through `dialogState` decides whether the tree becomes
 * `full` again. The steps depend on each other, since each loss needs the tree and the caret that
 * the step before left behind.
 */
import { expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { dialogState } from '@/platform/dialogs'
import { editSteps, type StepEdit, type StepTree } from './stepTree'
import { usePutBack } from './usePutBack'

/**
 * Mock factories run before the module's other code, so the answer they hand out is hoisted too.
 * As one shared object, its `code` can be changed halfway through the test.
 */
const answer = vi.hoisted(() => ({ code: 0 }))
vi.mock('@/backend/operations', async (actual) => ({
  ...(await actual<object>()),
  cmsArticleDetail: async () => answer,
}))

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

  // A friend finds its document closed, also in an entry that they put back.
  answer.code = 10000
  // The caret has to be set before the tree is emptied, because the watcher runs within that
  // assignment and looks at the caret there. Releasing it straight afterwards only lets the dialog
  // come up.
  field.activeElement.matches = () => true
  tree.value = { steps: [] }
  field.activeElement.matches = () => false
  await vi.waitFor(() => expect(dialogState.asked).toBeDefined(), 3000)
  dialogState.asked!.answer({ confirm: true })
  // Gives a put-back that shouldn't happen the time to show in the tree before it is compared.
  await new Promise((done) => setTimeout(done, 10))
  expect(tree.value).toEqual({ steps: [] })
  tree.value = full

  tree.value = { steps: [] } // nobody writes now
  await new Promise((done) => setTimeout(done, 10))
  expect(dialogState.asked).toBeUndefined()
})
