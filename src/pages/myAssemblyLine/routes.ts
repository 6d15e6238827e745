import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/myAssemblyLine/share', load: () => import('./share.vue') },
] satisfies PageRecord[]
