/*
 * Lists one page, whose component is imported when `load` is called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/wenDetail/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
