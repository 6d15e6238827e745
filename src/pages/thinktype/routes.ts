/*
 * Ties three paths to page components, each imported only when its load is called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/thinktype/index', load: () => import('./index.vue') },
  { path: 'pages/thinktype/tools', load: () => import('./tools.vue') },
  { path: 'pages/square/shopMap', load: () => import('./shopMap.vue') },
] satisfies PageRecord[]
