/*
 * Maps the checkout path to its lazily imported component.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/pay/order', load: () => import('./order.vue') },
] satisfies PageRecord[]
