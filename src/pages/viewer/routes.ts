/*
 * Lists the four viewer pages; a component is imported only when the load beside its path is
 * called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/viewer/index', load: () => import('./index.vue') },
  { path: 'pages/viewer/build', load: () => import('./build.vue') },
  { path: 'pages/viewer/fillin', load: () => import('./fillin.vue') },
  { path: 'pages/viewer/dashboard', load: () => import('./dashboard.vue') },
] satisfies PageRecord[]
