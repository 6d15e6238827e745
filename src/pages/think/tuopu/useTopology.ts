import { computed, ref, shallowRef } from 'vue'
import type { DocumentLink } from '@/documents/useOpening'
import type { StepNode } from '@/documents/stepTree'
import { usePutBack } from '@/documents/usePutBack'
import { useSteps } from '@/documents/useSteps'
import { getStorage, setStorage } from '@/platform/storage'
import { modeIds } from '@/settings/catalogue'
import {
  FOLDED,
  shownDocument,
  type Item,
  type ShownDocument,
  type Step,
  type Topology,
} from './topology'

/**
 * One topology: its steps, which of them is selected, and the document that shows below them. The
 * selection goes by keys, so that it stays on its item whatever others move.
 */
export function useTopology(page: { isEmbedded: boolean }, begun: () => unknown) {
  const document = useSteps<Topology>(page, () => {
    restorePlace()
    show()
    begun()
  })
  const { opened, tree } = document
  const tableType = ref('tuopu')
  const steps = computed(() => tree.value?.steps ?? [])
  const stepKey = ref('')
  const itemKey = ref('')
  const step = computed(() => steps.value.find(({ nodeKey }) => nodeKey === stepKey.value))
  const item = computed(() =>
    step.value?.children?.find(({ nodeKey }) => nodeKey === itemKey.value),
  )
  /** It stays as it is until the person opens another one. */
  const shown = shallowRef<ShownDocument>()
  const unfolded = ref(new Set<string>())
  const isLine = computed(() => Number(opened.value?.modeId) === modeIds.assemblyLine)

  const placeKey = () => `tuopu${opened.value?.article.id}`
  const placeOf = (list: readonly StepNode[], key: string) =>
    list.findIndex(({ nodeKey }) => nodeKey === key)

  function keepPlace() {
    const at = placeOf(steps.value, stepKey.value)
    setStorage(placeKey(), `${at}_${placeOf(step.value?.children ?? [], itemKey.value)}`)
  }

  function select(newStep: string, newItem = '') {
    stepKey.value = newStep
    itemKey.value = newItem
  }

  /** Shows the document of the selected item, if it has one. */
  function show() {
    if (!opened.value || !step.value || !item.value || isLine.value) return
    const { article, modeId } = opened.value
    const host = { id: article.id, modeId, tableType: tableType.value }
    const document = shownDocument(step.value, item.value, host)
    if (document) shown.value = document
  }

  /** Selects a step and the item at the same place as before, or its last one. */
  function selectStep(key: string) {
    const at = Math.max(0, placeOf(step.value?.children ?? [], itemKey.value))
    select(key)
    const items = step.value?.children ?? []
    itemKey.value = (items[at] ?? items.at(-1))?.nodeKey ?? ''
    show()
  }

  /** Selects and shows an item, also one that was just added. */
  function openItem(newStep: string, newItem: string) {
    select(newStep, newItem)
    keepPlace()
    show()
  }

  /** Inside another page it begins with its first item. */
  function restorePlace() {
    const place = page.isEmbedded ? '' : getStorage<string>(placeKey())
    const [at = 0, itemAt = 0] = place.split('_').map(Number)
    const found = steps.value[at] ?? steps.value[0]
    if (!found) return
    const kept = found.children?.[itemAt] ?? found.children?.[0]
    if (itemAt >= FOLDED) unfolded.value.add(found.nodeKey)
    select(found.nodeKey, kept?.nodeKey)
  }

  function open(link: DocumentLink) {
    shown.value = undefined
    unfolded.value = new Set()
    select('')
    return document.open(link)
  }

  const shownKey = () => shown.value?.key.replace(/-\d+$/, '')
  usePutBack(document, shownKey)

  /** After an entry went: the item of the document that shows is selected, or else another one opens. */
  function settle() {
    if (item.value || !tree.value) return
    const key = shownKey() ?? ''
    const home = steps.value.find(({ children = [] }) => placeOf(children, key) >= 0)
    if (home) return select(home.nodeKey, key)
    shown.value = undefined
    const rest = step.value ?? steps.value[0]
    select(rest?.nodeKey ?? '', rest?.children?.[0]?.nodeKey)
    show()
  }

  function toggleFold(key: string): boolean {
    const isOpen = unfolded.value.has(key)
    const at = placeOf(step.value?.children ?? [], itemKey.value)
    if (isOpen && key === stepKey.value && at >= FOLDED) return false
    if (!unfolded.value.delete(key)) unfolded.value.add(key)
    return true
  }

  return {
    ...document,
    steps,
    step,
    item,
    stepKey,
    itemKey,
    shown,
    unfolded,
    isLine,
    tableType,
    select,
    selectStep,
    openItem,
    show,
    settle,
    toggleFold,
    open,
  }
}

export type TopologyDocument = ReturnType<typeof useTopology>
export type { Item, Step }
