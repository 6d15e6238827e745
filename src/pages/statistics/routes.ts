import type { PageRecord } from '@/platform/pages'

// For those who look after the site.
export default [
  { path: 'pages/alltool/tongji', load: () => import('./tongji.vue') },
  { path: 'pages/modeIndex/largeData', load: () => import('./largeData.vue') },
  { path: 'pages/help/getTongji', load: () => import('./getTongji.vue') },
] satisfies PageRecord[]
