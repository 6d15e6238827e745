/*
 * Lists three pages by path, each with a loader that imports its component on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/class/zhou', load: () => import('./zhou.vue') },
  { path: 'pages/class/column', load: () => import('./column.vue') },
  { path: 'pages/class/detail', load: () => import('./detail.vue') },
] satisfies PageRecord[]
