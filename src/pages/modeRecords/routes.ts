/*
 * Registers the page of mode records, imported only on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/modeRecords/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
