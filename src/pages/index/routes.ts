import type { PageRecord } from '@/platform/pages'

const home = () => import('./home.vue')

export default [
  {
    path: 'pages/index/index',
    load() {
      home().catch(() => {}) // the entry page shows it at once: both come together
      return import('./index.vue')
    },
  },
  { path: 'pages/index/workspace', title: '工作台', load: () => import('./workspace.vue') },
  { path: 'pages/index/home', title: '首页', load: home },
] satisfies PageRecord[]
