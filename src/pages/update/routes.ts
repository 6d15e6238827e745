import type { PageRecord } from '@/platform/pages'

export const updatePages: PageRecord[] = [
  { path: 'pages/update/index', title: '发现新版本', load: () => import('./index.vue') },
]
