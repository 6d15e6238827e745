/*
 * Sends three page paths through one shared loader to the same component.
 */
import type { PageRecord } from '@/platform/pages'

const load = () => import('./DrawPage.vue')

export default [
  { path: 'pages/modeIndex/createAnswer', load },
  { path: 'pages/modeIndex/randtool', load },
  { path: 'pages/yijing/index', load },
] satisfies PageRecord[]
