import type { PageRecord } from '@/platform/pages'

const home = () => import('./home.vue')

export const indexPages: PageRecord[] = [
  {
    path: 'pages/index/index',
    custom: true,
    load() {
      home().catch(() => {}) // the entry page shows it at once: both come together
      return import('./index.vue')
    },
  },
  { path: 'pages/index/home', title: '首页', load: home },
]
