/*
 * Maps the paths for reading, adding and opening posts to lazily imported components.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/post/index', load: () => import('./index.vue') },
  { path: 'pages/post/add', load: () => import('./add.vue') },
  { path: 'pages/post/detail', load: () => import('./detail.vue') },
] satisfies PageRecord[]
