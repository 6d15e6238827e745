/*
 * Holds one font size for all sheets as an index into `sizes`, read from storage at import and
 * stored again after each choice.
 */
import { computed, ref } from 'vue'
import { Cancelled, showActionSheet } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { parseStored } from '@/text/storedText'

const sizes = ['13px', '15px', '16px', '18px', '22px', '28px']

interface Setting {
  fontIndex: number
}

const index = ref(parseStored<Setting>(getStorage('setting'))?.fontIndex ?? 2)

/** How big this person reads and writes in all sheets. */
export const fontSize = computed(() => sizes[index.value] ?? '16px')

export async function setFontsize() {
  try {
    index.value = await showActionSheet(sizes, '字体大小')
    setStorage('setting', JSON.stringify({ fontIndex: index.value } satisfies Setting))
  } catch (error) {
    // A cancelled choice ends here, with the index and the storage as they were.
    if (!(error instanceof Cancelled)) throw error
  }
}
