/*
 * Registers two addresses that share one component, imported only on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/modeIndex/index', load: () => import('./index.vue') },
  { path: 'pages/modeIndex/homechat', load: () => import('./index.vue') },
] satisfies PageRecord[]
