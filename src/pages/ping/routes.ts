/*
 * Maps the ping page path to its lazily imported component.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/ping/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
