/*
 * Maps the private space path, with its title, to a lazily imported component.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/private/index', title: '私人空间', load: () => import('./index.vue') },
] satisfies PageRecord[]
