import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/ai/aidraw', load: () => import('./aidraw.vue') },
] satisfies PageRecord[]
