/*
 * Lists three pages by path; each component is imported only when its load runs.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/kaiwei/index', load: () => import('./index.vue') },
  { path: 'pages/kaiwei/search', load: () => import('./search.vue') },
  { path: 'pages/kaiwei/detail', load: () => import('./detail.vue') },
] satisfies PageRecord[]
