/*
 * Joins the listed routes with the records that the areas export, matched by path. Later spreads
 * win, so an area's record overrides title, tab and loader; records with unlisted paths are
 * appended.
 */
import type { PageRecord } from '@/platform/pages'
import { routes } from './routes'

const areas = import.meta.glob<PageRecord[]>('../pages/*/routes.ts', {
  eager: true,
  import: 'default',
})
/**
 * Of two records with one path, the later stays.
 */
const built = new Map(
  Object.values(areas)
    .flat()
    .map((record) => [record.path, record]),
)

const tabs: Record<string, PageRecord['tab']> = {
  'pages/index/index': { index: 0, text: '首页', icon: 'home' },
  'pages/myHome/index': { index: 1, text: '我的家', icon: 'family' },
  'pages/goods/index': { index: 2, text: '三馆产品', icon: 'shop' },
  'pages/my/index': { index: 3, text: '我的', icon: 'user' },
}

/**
 * Stays the loader of a listed route that has no area record.
 */
const notBuilt = () => import('./NotBuilt.vue')

/** Every page of the app. What an area's own `routes.ts` says about a page comes first. */
export const pageTable: PageRecord[] = [
  ...routes.map((route) => ({
    load: notBuilt,
    tab: tabs[route.path],
    ...route,
    ...built.get(route.path),
  })),
  ...[...built.values()].filter(({ path }) => !routes.some((route) => route.path === path)),
]
