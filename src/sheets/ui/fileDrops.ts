import type Quill from 'quill/core.js'
import type { Range } from 'quill/core.js'

/** Lets a text take files: what becomes of them stands where they were dropped or pasted. */
export const fileDrops = (files: (files: File[]) => void) => ({
  handler(this: { quill: Quill }, range: Range | null, chosen: File[]) {
    if (range) this.quill.setSelection(range)
    files(chosen)
  },
})
