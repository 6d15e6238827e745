/*
 * Lists the flow pages, each importing its component when load runs.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/flow/flow', load: () => import('./flow.vue') },
  { path: 'pages/flow/aiguide', title: 'AI引导', load: () => import('./aiguide.vue') },
] satisfies PageRecord[]
