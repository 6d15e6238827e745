import { onBeforeUnmount, onMounted, ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { fullScreen, lockOrientation } from '@/platform/system'
import { globalData } from '@/settings/globalData'

/** Wide sheets across the whole screen, on its long side; closing the page ends that. */
export function useFullScreen() {
  const isFull = ref(false)

  // The phone's own way back leaves full screen too.
  function follow() {
    isFull.value = !!document.fullscreenElement
    void lockOrientation(isFull.value ? 'landscape' : globalData.Orientation)
  }

  async function toggleFullScreen() {
    if (!(await fullScreen(!isFull.value))) toast('这部手机不能全屏显示')
  }

  onMounted(() => document.addEventListener('fullscreenchange', follow))
  onBeforeUnmount(() => {
    document.removeEventListener('fullscreenchange', follow)
    if (!isFull.value) return
    void fullScreen(false)
    void lockOrientation(globalData.Orientation)
  })

  return { isFull, toggleFullScreen, canFill: document.fullscreenEnabled }
}
