/*
 * Registers one titled page whose component is loaded on demand.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/daka/groupMembers', title: '关注', load: () => import('./groupMembers.vue') },
] satisfies PageRecord[]
