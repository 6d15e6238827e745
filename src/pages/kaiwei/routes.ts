import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/kaiwei/detail', load: () => import('./detail.vue') },
] satisfies PageRecord[]
