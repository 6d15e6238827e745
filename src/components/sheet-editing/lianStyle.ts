import { ref } from 'vue'
import { getStorage, setStorage } from '@/platform/storage'

/** How this person likes to see all chains. */
export const lianStyle = ref(getStorage<'long' | 'short'>('lianStyle') || 'long')

export function switchStyle() {
  lianStyle.value = lianStyle.value === 'long' ? 'short' : 'long'
  setStorage('lianStyle', lianStyle.value)
}
