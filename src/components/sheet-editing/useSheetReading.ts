import { computed, nextTick, onMounted, ref, shallowRef, watch, type Ref } from 'vue'
import { ttsReadMixin } from '@/ai/speech/ttsReadMixin'
import { readList } from '@/sheets/core/readList'
import { readable, type ShownSheet } from './sheetEditor'

interface SheetView {
  root: Readonly<Ref<HTMLElement | null>>
  /** Makes the names of the cells that are read unlike those of other sheets. */
  name: () => string
  summaryName?: () => string
  /** The editor's kind and the key of a cell to show at first. */
  loc: () => string
}

/** Reads a sheet aloud and shows the cell that is being read, or the one that a link leads to. */
export function useSheetReading(
  editor: ShownSheet,
  { root, name, summaryName = () => '一句总结', loc }: SheetView,
) {
  const { highlightedId, showSpeakControl, startReading } = ttsReadMixin({
    isReading: ref(false),
    toggleRead: () => readSheet(),
  })
  const read = shallowRef(new Map<string | number, string>())
  function readSheet() {
    const items = readList(readable(editor), name(), summaryName())
    read.value = new Map(items.map(({ id, key }) => [id, key]))
    return startReading(items)
  }

  const spoken = computed(() => read.value.get(highlightedId.value ?? '') ?? '')
  function showCell(key: string) {
    const cell = root.value?.querySelector(`[id="e${CSS.escape(key)}"]`)
    if (!cell) return
    const { left, right } = cell.getBoundingClientRect()
    // Heads go along sideways, and many a Chromium takes that for the end of a gentle movement.
    const isBeside = left < 0 || right > window.innerWidth
    const behavior = isBeside ? 'instant' : 'smooth'
    cell.scrollIntoView({ behavior, block: 'center', inline: isBeside ? 'center' : 'nearest' })
  }
  watch(spoken, (key) => key && showCell(key))

  onMounted(async () => {
    if (!loc()) return
    await nextTick()
    showCell(loc().replace(/^(fc|ls)/, ''))
  })

  return { spoken, showSpeakControl, readSheet }
}
