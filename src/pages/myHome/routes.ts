import type { PageRecord } from '@/platform/pages'

export const routes: PageRecord[] = [
  { path: 'pages/myHome/index', load: () => import('./index.vue') },
]
