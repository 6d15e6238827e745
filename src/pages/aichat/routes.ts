import type { PageRecord } from '@/platform/pages'

export const aichatPages: PageRecord[] = [
  { path: 'pages/aichat/chat', load: () => import('./chat.vue'), custom: true },
]
