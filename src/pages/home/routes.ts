import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/home/index', title: '公司与认证', load: () => import('./index.vue') },
] satisfies PageRecord[]
