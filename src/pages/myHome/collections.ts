import type { Component } from 'vue'
import type { IconName } from '@/ui/icons'
import MyList from './mylist.vue'

/** A collection of the person's own records, shown under its tab. It loads and goes on by itself. */
export interface Collection {
  /** Kept on the phone and named by links, so it never changes. */
  index: number
  text: string
  icon: IconName
  show: Component
}

/** In the order of the tabs. The first comes with the page, others as `defineAsyncComponent`. */
export const collections: Collection[] = [
  {
    index: 1,
    text: '思考',
    icon: 'document',
    show: MyList,
  },
]
