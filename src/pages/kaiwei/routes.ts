import type { PageRecord } from '@/platform/pages'

export const kaiweiPages: PageRecord[] = [
  { path: 'pages/kaiwei/detail', load: () => import('./detail.vue'), custom: true },
]
