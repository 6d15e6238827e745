/*
 * Registers the message page, whose component is imported only on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/message/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
