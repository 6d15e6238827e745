/*
 * Maps two page paths to components, each imported on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/fahuo/index', load: () => import('./index.vue') },
  { path: 'pages/fahuo/detail', load: () => import('./detail.vue') },
] satisfies PageRecord[]
