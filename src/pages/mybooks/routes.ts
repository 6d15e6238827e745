/*
 * Maps the paths of the book list and its two detail pages to lazily imported components.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/mybooks/index', load: () => import('./index.vue') },
  { path: 'pages/mybooks/detail/detail', load: () => import('./detail/detail.vue') },
  { path: 'pages/mybooks/details', load: () => import('./details.vue') },
] satisfies PageRecord[]
