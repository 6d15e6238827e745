/*
 * Ties the study page's address to its component, fetched on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/study/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
