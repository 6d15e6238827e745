/*
 * Lists five pages by path. Each load is a function, so a page's component is imported only when
 * it is called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/login/login', load: () => import('./login.vue') },
  { path: 'pages/login/reg', load: () => import('./reg.vue') },
  { path: 'pages/login/resetpwd', load: () => import('./resetpwd.vue') },
  { path: 'pages/login/bindmobile', load: () => import('./bindmobile.vue') },
  { path: 'pages/login/lostpass', load: () => import('./lostpass.vue') },
] satisfies PageRecord[]
