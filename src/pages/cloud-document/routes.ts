/*
 * Registers one titled page whose component is loaded on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/cloud-document/index', title: '我的文档', load: () => import('./index.vue') },
] satisfies PageRecord[]
