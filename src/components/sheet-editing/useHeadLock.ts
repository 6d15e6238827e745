import { onBeforeUnmount, ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { later } from '@/text/later'

/** Whether the heads of a sheet stay in view, and how far it was moved sideways: kept on this phone. */
export function useHeadLock(
  thinkId: () => number | string,
  bname: () => string,
  isPinnedAtFirst: boolean,
) {
  const suo = () => `suo${thinkId()}${bname()}`
  const left = () => `biaotiLeft${thinkId()}`
  const isPinned = ref((getStorage(suo()) || (isPinnedAtFirst ? 'suo' : 'nosuo')) !== 'nosuo')
  const biaotiScrollLeft = ref(Number(getStorage(left())) || 0)
  const saving = later(300)
  onBeforeUnmount(saving.flush)

  return {
    isPinned,
    /** Where a sheet of two layers starts; it isn't told every step of a finger. */
    biaotiScrollLeft,
    fnSuo() {
      isPinned.value = !isPinned.value
      setStorage(suo(), isPinned.value ? 'suo' : 'nosuo')
      toast(isPinned.value ? '表头已固定' : '表头跟随滚动') // a lock might mean many things
    },
    receiveFromRender: (offset: number) => saving(() => setStorage(left(), offset)),
    storedLeft() {
      saving.flush()
      return Number(getStorage(left())) || 0
    },
  }
}
