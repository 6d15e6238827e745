import { computed, ref } from 'vue'
import { askText, Cancelled, toast } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { windowSize } from '@/platform/system'

const chosen = ref(Math.round(Number(getStorage('circleWidth'))))

/**
 * How wide the circles of all spirals are, in px. Until somebody chooses, a phone also shows the edge of
 * the next circle, so that people find it.
 */
export const circleWidth = computed(
  () => chosen.value || Math.min(350, Math.max(300, windowSize.width - 76)),
)

export async function luoxuanSetCircleSize() {
  try {
    const value = String(circleWidth.value)
    const size = Math.round(Number(await askText({ title: '设置螺旋圈大小', value })))
    if (!(size >= 200 && size <= 1200)) return toast('请输入200到1200之间的数字')
    chosen.value = size
    setStorage('circleWidth', size)
  } catch (error) {
    if (!(error instanceof Cancelled)) throw error
  }
}
