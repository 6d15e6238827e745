/*
 * Registers the pages about the user's own account and profile; each component is imported only
 * when its load function is called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/my/index', load: () => import('./index.vue') },
  { path: 'pages/my/homepage', load: () => import('./homepage.vue') },
  { path: 'pages/my/info', load: () => import('./info.vue') },
  { path: 'pages/my/fenxiao', load: () => import('./fenxiao.vue') },
  { path: 'pages/my/scoreLogs', load: () => import('./scoreLogs.vue') },
] satisfies PageRecord[]
