/*
 * Maps the paths of the personal home page and its rating, matrix map and used tools pages to
 * lazily imported components.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/myHome/index', load: () => import('./index.vue') },
  { path: 'pages/myHome/rate', load: () => import('./rate.vue') },
  { path: 'pages/myHome/juzhenMap', load: () => import('./juzhenMap.vue') },
  { path: 'pages/myHome/usedModes', load: () => import('./usedModes.vue') },
] satisfies PageRecord[]
