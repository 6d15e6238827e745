/*
 * Ties the addresses of the care centre's pages to their components, each imported on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/carecenter/list', load: () => import('./list.vue') },
  { path: 'pages/carecenter/index', load: () => import('./index.vue') },
  { path: 'pages/carecenter/zhou', load: () => import('./zhou.vue') },
] satisfies PageRecord[]
