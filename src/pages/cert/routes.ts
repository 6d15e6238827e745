import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/cert/index', title: '证书管理', load: () => import('./index.vue') },
  { path: 'pages/cert/addcert', title: '新增证书', load: () => import('./addcert.vue') },
  { path: 'pages/cert/searchcert', title: '认证查询', load: () => import('./searchcert.vue') },
  { path: 'pages/cert/search', title: '证书详情', load: () => import('./search.vue') },
  { path: 'pages/cert/mycert', title: '我的认证', load: () => import('./mycert.vue') },
] satisfies PageRecord[]
