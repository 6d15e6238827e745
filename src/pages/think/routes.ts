import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/think/project', custom: true, load: () => import('./project/ProjectPage.vue') },
] satisfies PageRecord[]
