import type { PageRecord } from '@/platform/pages'

export const indexPages: PageRecord[] = [
  { path: 'pages/index/index', custom: true, load: () => import('./index.vue') },
  { path: 'pages/index/home', title: '首页', load: () => import('./home.vue') },
]
