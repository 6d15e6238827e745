/*
 * Lists three pages by path, imported on demand; the detail page uses a component of
 * myAssemblyLine.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/lawSquare/index', load: () => import('./index.vue') },
  { path: 'pages/lawSquare/lawlist', load: () => import('./lawlist.vue') },
  { path: 'pages/lawSquare/detail', load: () => import('../myAssemblyLine/share.vue') },
] satisfies PageRecord[]
