import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/game/index', load: () => import('./index.vue') },
] satisfies PageRecord[]
