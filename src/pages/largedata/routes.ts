/*
 * Lists three pages by path; each component is imported only when its load runs.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/largedata/index', load: () => import('./index.vue') },
  { path: 'pages/largedata/record', load: () => import('./record.vue') },
  { path: 'pages/largedata/fenxi', load: () => import('./fenxi.vue') },
] satisfies PageRecord[]
