import {
  getCurrentInstance,
  inject,
  onBeforeMount,
  onMounted,
  onUnmounted,
  provide,
  type InjectionKey,
} from 'vue'
import { buildAddress, type Query, type QueryInput } from './address'
import { makeEntry, type PageEntry } from './stack'

interface HookCalls {
  show: () => unknown
  hide: () => unknown
  pullDown: () => unknown
  reachBottom: () => unknown
  scroll: (top: number) => unknown
  backPress: () => unknown
}
type HookKind = keyof HookCalls

interface Hook {
  kind: HookKind
  scope: PageScope
  run: HookCalls[HookKind]
}

/** What a page offers to the components in it. */
export interface PageScope {
  entry: PageEntry
  /** Whether it stands inside another page. */
  isEmbedded: boolean
  /** Those of the page on the whole screen and of all pages inside it. */
  hooks: Set<Hook>
  /** Whether the page on the whole screen is in front. */
  isFront: () => boolean
  /** The same while the phone is awake. */
  isVisible: () => boolean
  /** Whether nothing in its host hides it. */
  isDrawn: () => boolean
  scroller: () => HTMLElement | undefined
  /** The window bears this name whenever the page is in front. */
  nameWindow: (title: string) => void
}

export const pageScopeKey: InjectionKey<PageScope> = Symbol('page')

/** Boxes that scroll by themselves tell only what lies in them. */
const ofScroller = new Set<HookKind>(['scroll', 'reachBottom'])

function hooksOf(scope: PageScope, kind: HookKind) {
  return [...scope.hooks].filter(
    (hook) =>
      hook.kind === kind && (!ofScroller.has(kind) || hook.scope.scroller === scope.scroller),
  )
}

export function hasHook(scope: PageScope, kind: HookKind): boolean {
  return hooksOf(scope, kind).length > 0
}

/** One that fails doesn't keep the others from running. */
function call<K extends HookKind>({ run }: Hook, args: Parameters<HookCalls[K]>): unknown {
  try {
    return (run as (...given: Parameters<HookCalls[K]>) => unknown)(...args)
  } catch (error) {
    console.error(error)
    return undefined
  }
}

export function runHooks<K extends HookKind>(
  scope: PageScope,
  kind: K,
  ...args: Parameters<HookCalls[K]>
): unknown[] {
  return hooksOf(scope, kind).map((hook) => call<K>(hook, args))
}

/** Asks from the inside out whether the phone's back button shall leave the page open. */
export function staysOnBack(scope: PageScope): boolean {
  const hooks = hooksOf(scope, 'backPress').reverse()
  return hooks.some((hook) => hook.scope.isDrawn() && call<'backPress'>(hook, []) === true)
}

function addHook<K extends HookKind>(kind: K, run: HookCalls[K]) {
  const scope = inject(pageScopeKey, undefined)
  if (!scope) return undefined
  const hook: Hook = { kind, scope, run }
  scope.hooks.add(hook)
  onUnmounted(() => scope.hooks.delete(hook))
  return scope
}

/** Runs once, before the page is first drawn, with the query it was opened with. */
export function onPageLoad(run: (query: Query) => unknown) {
  const scope = inject(pageScopeKey, undefined)
  if (scope) onBeforeMount(() => void run(scope.entry.query))
}

/** Runs when the page comes to the front: at first, after a return, and when the phone wakes up. */
export function onPageShow(run: () => unknown) {
  const scope = addHook('show', run)
  if (scope) onMounted(() => scope.isVisible() && void run())
}

/** Runs when the page comes back to the front: what it reads when it opens may have changed meanwhile. */
export const onPageReturn = (run: () => unknown) => void addHook('show', run)

/** Runs when another page covers this one or the phone sleeps, not when the page is closed. */
export const onPageHide = (run: () => unknown) => void addHook('hide', run)
/** The sign of refreshing stays until the promise ends. */
export const onPullDown = (run: () => Promise<unknown> | void) => void addHook('pullDown', run)
export const onReachBottom = (run: () => unknown) => void addHook('reachBottom', run)
export const onPageScroll = (run: (top: number) => void) => void addHook('scroll', run)
/** The phone's own back button: answer true to stay on the page. `goBack()` doesn't ask. */
export const onBackPress = (run: () => boolean | void) => void addHook('backPress', run)

/** Whether the calling component lies in an embedded page, which draws no title bar of its own. */
export const useEmbedded = (): boolean => !!inject(pageScopeKey, undefined)?.isEmbedded

/** Gives the function that names the window after the page; an embedded one leaves it its name. */
export function usePageTitle(): (title: string) => void {
  const scope = getCurrentInstance() ? inject(pageScopeKey, undefined) : undefined
  return (title) => scope?.isEmbedded || scope?.nameWindow(title)
}

/** Tells whether the page on the whole screen, which the calling component lies in, is in front. */
export function usePageVisible(): () => boolean {
  const scope = inject(pageScopeKey, undefined)
  return () => !!scope?.isVisible()
}

/**
 * For hosts: what is drawn below is a page with a query of its own. It hears what the host hears. Gives
 * the way to another query, for a page that is made anew.
 */
export function embedPage(path: string, params: QueryInput | undefined, isDrawn: () => boolean) {
  const host = inject(pageScopeKey)!
  // It isn't among the open pages, so that it can't change the address bar.
  const entryOf = (query?: QueryInput) => makeEntry(0, buildAddress(path, query))
  const scope: PageScope = { ...host, isEmbedded: true, isDrawn, entry: entryOf(params) }
  provide(pageScopeKey, scope)
  return (query: QueryInput) => void (scope.entry = entryOf(query))
}

/**
 * For hosts whose pages scroll in a box of their own: call it in setup. Gives the function that tells
 * them what happens to it.
 */
export function useInnerScroller(scroller: () => HTMLElement | undefined) {
  const page = inject(pageScopeKey, undefined)
  const scope = page && { ...page, scroller }
  if (scope) provide(pageScopeKey, scope)
  return <K extends 'scroll' | 'reachBottom'>(kind: K, ...args: Parameters<HookCalls[K]>) =>
    void (scope && runHooks(scope, kind, ...args))
}
