/*
 * Maps three page paths to Vue components, which are imported only when load is called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/goods/index', load: () => import('./index.vue') },
  { path: 'pages/goods/detail2', load: () => import('./detail2.vue') },
  { path: 'pages/goods/detail', load: () => import('./detail.vue') },
] satisfies PageRecord[]
