/*
 * Registers a single page whose component is loaded on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/cycle/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
