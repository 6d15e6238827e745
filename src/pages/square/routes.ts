/*
 * Ties three addresses to their components, each fetched by a dynamic import when needed.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/square/index', load: () => import('./index.vue') },
  { path: 'pages/square/energy', load: () => import('./energy.vue') },
  { path: 'pages/square/search', load: () => import('./search.vue') },
] satisfies PageRecord[]
