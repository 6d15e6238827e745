/*
 * Lists two pages, each imported when its own `load` is called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/wuxing/index', load: () => import('./index.vue') },
  { path: 'pages/wuxing/result', load: () => import('./result.vue') },
] satisfies PageRecord[]
