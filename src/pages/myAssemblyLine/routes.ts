/*
 * Maps the two assembly line page paths to lazily imported Vue components.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/myAssemblyLine/index', load: () => import('./index.vue') },
  { path: 'pages/myAssemblyLine/share', load: () => import('./share.vue') },
] satisfies PageRecord[]
