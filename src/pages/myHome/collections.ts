import { defineAsyncComponent, type Component } from 'vue'
import type { IconName } from '@/ui/icons'

/** A collection of the person's own records, shown under its tab. It loads and goes on by itself. */
export interface Collection {
  /** Kept on the phone and named by links, so it never changes. */
  index: number
  text: string
  icon: IconName
  show: Component
}

/** In the order of the tabs. */
export const collections: Collection[] = [
  {
    index: 1,
    text: '思考',
    icon: 'document',
    show: defineAsyncComponent(() => import('./mylist.vue')),
  },
]
