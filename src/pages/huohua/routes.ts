/*
 * Registers two pages whose components are imported when load runs.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/huohua/index', load: () => import('./index.vue') },
  { path: 'pages/huohua/spark', load: () => import('./spark.vue') },
] satisfies PageRecord[]
