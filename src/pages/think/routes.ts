import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/think/project', load: () => import('./project/ProjectPage.vue') },
] satisfies PageRecord[]
