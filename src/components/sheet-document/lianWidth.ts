import { ref } from 'vue'
import { getStorage, setStorage } from '@/platform/storage'

export const MOST_WIDTH = 1150

/** How wide the circles of energy chains are, in px. */
export const lianWidth = ref(Math.round(Number(getStorage('lianWidth'))) || 500)

export function setLianWidth(size: number) {
  lianWidth.value = Math.round(size)
  setStorage('lianWidth', lianWidth.value)
}
