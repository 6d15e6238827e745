import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/myHome/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
