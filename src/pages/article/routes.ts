/*
 * Gives two addresses the same component, through one shared loader.
 */
import type { PageRecord } from '@/platform/pages'

const load = () => import('./ArticleDetail.vue')

export default [
  { path: 'pages/article/detail', load },
  { path: 'pages/help/detail', load },
] satisfies PageRecord[]
