/*
 * Ties both tool pages to their components, each imported on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/alltool/index', load: () => import('./index.vue') },
  { path: 'pages/alltool/tools', load: () => import('./tools.vue') },
] satisfies PageRecord[]
