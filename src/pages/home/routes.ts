/*
 * Gives two pages their paths, titles and components, which load on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/home/index', title: '公司与认证', load: () => import('./index.vue') },
  { path: 'pages/home/companies', title: '全部公司与支付', load: () => import('./companies.vue') },
] satisfies PageRecord[]
