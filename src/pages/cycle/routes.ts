import type { PageRecord } from '@/platform/pages'

export const routes: PageRecord[] = [
  { path: 'pages/cycle/index', load: () => import('./index.vue') },
]
