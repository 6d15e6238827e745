/*
 * Pairs the address of each game page with a dynamic import, so that a page's code is fetched only
 * when `load` is called.
 */
import type { PageRecord } from '@/platform/pages'

export default [
  { path: 'pages/game/index', load: () => import('./index.vue') },
  { path: 'pages/game/scene/card', load: () => import('./CardPage.vue') },
  { path: 'pages/game/scene/cardsSet', load: () => import('./CardsSet.vue') },
  { path: 'pages/game/scene/sanguan', load: () => import('./Sanguan.vue') },
  { path: 'pages/game/scene/drawbody', load: () => import('./DrawBody.vue') },
] satisfies PageRecord[]
