/*
 * Maps one page path to a component imported on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/energy/index', load: () => import('./EnergyPage.vue') },
] satisfies PageRecord[]
