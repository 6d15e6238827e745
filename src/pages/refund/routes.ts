/*
 * Maps the after-sale application path to its lazily imported component.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/refund/apply', load: () => import('./apply.vue') },
] satisfies PageRecord[]
