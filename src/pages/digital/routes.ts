/*
 * Lists the pages of this section, each imported on demand. `openTool` and `tellSubmitted` write
 * out paths under the same prefix, so a path renamed here has to change there too.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/digital/index', load: () => import('./index.vue') },
  { path: 'pages/digital/agreement', title: '协议', load: () => import('./agreement.vue') },
  { path: 'pages/digital/voice', title: '声音克隆', load: () => import('./voice.vue') },
  { path: 'pages/digital/clone', title: '形象克隆', load: () => import('./clone.vue') },
  { path: 'pages/digital/video', title: '视频制作', load: () => import('./video.vue') },
  { path: 'pages/digital/play', load: () => import('./play.vue') },
  { path: 'pages/digital/down', load: () => import('./down.vue') },
] satisfies PageRecord[]
