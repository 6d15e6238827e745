/*
 * Lists the address pages, each with a loader that imports it when called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/address/index', load: () => import('./index.vue') },
  { path: 'pages/address/addSite', load: () => import('./addSite.vue') },
] satisfies PageRecord[]
