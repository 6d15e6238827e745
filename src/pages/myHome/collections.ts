import type { Component } from 'vue'
import type { IconName } from '@/ui/icons'
import { lazyPart } from '@/ui/lazyPart'
import MyList from './mylist.vue'

/** A collection of the person's own records, shown under its tab. It loads and goes on by itself. */
export interface Collection {
  /** Kept on the phone and named by links, so it never changes. */
  index: number
  text: string
  icon: IconName
  show: Component
  /** Shows with the first game that was played. */
  isForPlayers?: boolean
}

/** In the order of the tabs. The first comes with the page, others as `lazyPart`. */
export const collections: Collection[] = [
  {
    index: 1,
    text: '思考',
    icon: 'document',
    show: MyList,
  },
  {
    index: 5,
    text: '游戏',
    icon: 'play',
    show: lazyPart(() => import('@/components/mygame/mygame.vue')),
    isForPlayers: true,
  },
  {
    index: 3,
    text: '矩阵',
    icon: 'grid',
    show: lazyPart(() => import('./myjuzhen.vue')),
  },
  {
    index: 2,
    text: '专辑',
    icon: 'book',
    show: lazyPart(() => import('@/components/myalbums/myalbums.vue')),
  },
  {
    index: 4,
    text: '创作',
    icon: 'edit',
    show: lazyPart(() => import('./mywen.vue')),
  },
]
