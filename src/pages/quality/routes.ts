/*
 * Maps the paths of the library, from catalogues and search through bookshelf and book details to
 * notes and the reader, to components that are imported when their page is first loaded.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/quality/index', load: () => import('./index.vue') },
  { path: 'pages/quality/catalogs', load: () => import('./catalogs.vue') },
  { path: 'pages/quality/search', load: () => import('./search.vue') },
  { path: 'pages/quality/bookshelf', load: () => import('./bookshelf.vue') },
  { path: 'pages/quality/bookinfo', load: () => import('./bookinfo.vue') },
  { path: 'pages/quality/notelist', load: () => import('./notelist.vue') },
  { path: 'pages/quality/reader', load: () => import('./reader.vue') },
] satisfies PageRecord[]
