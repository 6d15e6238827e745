/*
 * Ties the address of each page in this folder to its component. A component is imported only when
 * its `load` is called, not when this list is read.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/ai/index', load: () => import('./index.vue') },
  { path: 'pages/ai/aidraw', load: () => import('./aidraw.vue') },
  { path: 'pages/ai/aivideo', load: () => import('./aivideo.vue') },
  { path: 'pages/ai/aimusic', load: () => import('./aimusic.vue') },
  { path: 'pages/ai/aiwen', load: () => import('./aiwen.vue') },
  { path: 'pages/ai/checkcard', load: () => import('./checkcard.vue') },
] satisfies PageRecord[]
