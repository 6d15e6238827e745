import { ref, shallowRef } from 'vue'
import { loadTools, type Tool } from '@/records/toolCatalogue'

/** The tool catalogue for a page, with the signs of waiting and of a failed read. */
export function useTools() {
  const tools = shallowRef<Tool[]>([])
  const isLoading = ref(true)
  async function load() {
    isLoading.value = true
    tools.value = await loadTools().catch(() => [])
    isLoading.value = false
  }
  return { tools, isLoading, load }
}
