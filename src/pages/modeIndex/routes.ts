import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/modeIndex/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
