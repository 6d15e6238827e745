/*
 * Registers the page of all documents, imported only on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/myAllThinks/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
