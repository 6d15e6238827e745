/*
 * Ties the search page's address to its component, fetched by a dynamic import.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/searchtool/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
