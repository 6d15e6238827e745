/*
 * Maps page paths to components that are imported only when `load` is called. The paths zuhe,
 * sanliang and quanjing share one component, so a change to ZuhePage.vue reaches all three pages.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/think/project', load: () => import('./project/ProjectPage.vue') },
  { path: 'pages/think/coflow', load: () => import('./coflow/CoflowPage.vue') },
  { path: 'pages/think/zuhe', load: () => import('./zuhe/ZuhePage.vue') },
  { path: 'pages/think/sanliang', load: () => import('./zuhe/ZuhePage.vue') },
  { path: 'pages/think/hetu', load: () => import('./hetu/HetuPage.vue') },
  { path: 'pages/think/quanjing', load: () => import('./zuhe/ZuhePage.vue') },
  { path: 'pages/think/luoxuan', load: () => import('./luoxuan/LuoxuanPage.vue') },
  { path: 'pages/think/tuopu', load: () => import('./tuopu/TuopuPage.vue') },
] satisfies PageRecord[]
