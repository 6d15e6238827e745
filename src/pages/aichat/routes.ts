/*
 * Ties the chat page's address to its component, imported on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/aichat/chat', load: () => import('./chat.vue') },
] satisfies PageRecord[]
