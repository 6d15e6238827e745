import { shallowRef, type Component } from 'vue'

/** The editor of cells. Documents show before it is there, and who may write gets it right after. */
export const cellEditor = shallowRef<Component>()

export async function loadCellEditor() {
  cellEditor.value ??= (await import('./CellEditor.vue')).default
}
