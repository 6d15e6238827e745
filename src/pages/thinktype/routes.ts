import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/thinktype/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
