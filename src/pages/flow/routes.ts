import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/flow/flow', load: () => import('./flow.vue') },
] satisfies PageRecord[]
