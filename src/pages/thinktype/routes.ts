import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/thinktype/index', load: () => import('./index.vue') },
  { path: 'pages/thinktype/tools', load: () => import('./tools.vue') },
] satisfies PageRecord[]
