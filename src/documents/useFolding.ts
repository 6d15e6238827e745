/*
 * Works out which groups of sheets show folded and lets taps change that. A choice made on the
 * page goes before the stored list, which goes before the template's defaults, and every tap on a
 * title passes through one function that writes a whole new list. Another document id drops the
 * choice and reads the upper part's own flag again.
 */
import { computed, ref, watch } from 'vue'
import { toast } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { useLater } from '@/platform/useLater'
import { isFilling } from '@/sheets/fill/useFill'
import { chaptersOf, type CombinationTemplate } from './combinationTemplate'
import type { SheetDocument } from './sheetDocument'

/** Which groups of a document are folded away. It keeps that itself; the upper part folds on this phone. */
export function useFolding(
  { opened, record }: Pick<SheetDocument, 'opened' | 'record'>,
  template: () => CombinationTemplate | undefined,
) {
  const chosen = ref<boolean[]>()
  const saving = useLater(1000)
  const entries = computed(() => template()?.entries ?? [])
  const chapters = computed(() => chaptersOf(entries.value))
  // Undefined means that this template doesn't fold at all. An empty stored list counts as none,
  // and by default a group is folded unless its entry has an `unfold` key, whatever its value.
  const tablesFold = computed(() => {
    if (!template()?.folds) return undefined
    const stored = record.extJson.value.tablesFold as boolean[] | undefined
    return (
      chosen.value ?? (stored?.length ? stored : entries.value.map((one) => !('unfold' in one)))
    )
  })

  const aboveKey = computed(() => `id${opened.value?.article.id}`)
  const foldAboveTables = ref(false)
  // Only another id resets the choice: a newer version of the same document leaves the key, and so
  // the choice, as it is.
  watch(
    aboveKey,
    (key) => {
      chosen.value = undefined
      foldAboveTables.value = Number(getStorage(key)) === 1
    },
    { immediate: true },
  )

  /** Folds these groups, or opens them. */
  function fold(groups: readonly number[], isFolded: boolean) {
    // Groups that aren't named keep their state: with [true, false, false], folding group 1 gives
    // [true, true, false].
    const list = entries.value.map((_, at) =>
      groups.includes(at) ? isFolded : !!tablesFold.value?.[at],
    )
    chosen.value = list
    // A reader's choice shows too, but stays on the page.
    if (opened.value?.isMine) saving(() => record.saveExt(() => ({ tablesFold: list })))
  }
  // A partly folded chapter counts as open, so the first tap folds the rest and the second opens
  // them all.
  const isFolded = (groups: readonly number[]) => groups.every((at) => tablesFold.value?.[at])
  const toggle = (groups: readonly number[]) => fold(groups, !isFolded(groups))
  const all = () => [...entries.value.keys()]

  return {
    tablesFold,
    foldAboveTables,
    isChapterFolded: (group: number) => {
      const chapter = chapters.value.get(group)
      return chapter && tablesFold.value ? isFolded(chapter) : undefined
    },
    allZhedie: computed(() => !!tablesFold.value && isFolded(all())),
    tapTitle: (group: number) => toggle([group]),
    tapTitle1: (group: number) => toggle(chapters.value.get(group) ?? []),
    foldAllTables: () => toggle(all()),
    /** Hides the groups above the fold line, or shows them again. */
    foldAbove() {
      // An answer ends with the sheet that it is written in.
      if (!foldAboveTables.value && isFilling()) return toast('AI输出中，请稍等...')
      foldAboveTables.value = !foldAboveTables.value
      setStorage(aboveKey.value, foldAboveTables.value ? 1 : 0)
    },
  }
}
