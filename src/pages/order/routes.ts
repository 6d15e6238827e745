/*
 * Maps the order list and detail paths to lazily imported components.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/order/index', load: () => import('./index.vue') },
  { path: 'pages/order/detail', load: () => import('./detail.vue') },
] satisfies PageRecord[]
