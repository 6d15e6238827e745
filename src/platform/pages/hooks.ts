import {
  getCurrentInstance,
  inject,
  onBeforeMount,
  onMounted,
  onUnmounted,
  provide,
  type ComponentInternalInstance,
  type InjectionKey,
} from 'vue'
import { buildAddress, parseAddress, type Query, type QueryInput } from './address'
import type { PageEntry } from './stack'

interface HookCalls {
  show: () => unknown
  hide: () => unknown
  unload: () => unknown
  pullDown: () => unknown
  reachBottom: () => unknown
  scroll: (top: number) => unknown
  backPress: () => unknown
}
type HookKind = keyof HookCalls

interface Hook {
  kind: HookKind
  owner: ComponentInternalInstance
  run: HookCalls[HookKind]
}

/** What a page on screen offers to the components in it. */
export interface PageScope {
  entry: PageEntry
  /** The component that holds the page; the page itself is its direct child. */
  view: ComponentInternalInstance
  hooks: Set<Hook>
  isVisible: () => boolean
  scroller: () => HTMLElement | undefined
}

export const pageScopeKey: InjectionKey<PageScope> = Symbol('page')

// Pages that run inside another page. Their hooks only hear what their host passes on.
const embedded = new WeakSet<ComponentInternalInstance>()

function partOf(instance: ComponentInternalInstance): ComponentInternalInstance | undefined {
  let step: ComponentInternalInstance | null = instance
  while (step && !embedded.has(step)) step = step.parent
  return step ?? undefined
}

function hooksOf(scope: PageScope, kind: HookKind, part?: ComponentInternalInstance) {
  return [...scope.hooks].filter((hook) => hook.kind === kind && partOf(hook.owner) === part)
}

export function hasHook(scope: PageScope, kind: HookKind): boolean {
  return hooksOf(scope, kind).length > 0
}

/** Runs the page's own hooks of a kind; one that fails doesn't keep the others from running. */
export function runHooks<K extends HookKind>(
  scope: PageScope,
  kind: K,
  args: Parameters<HookCalls[K]>,
  part?: ComponentInternalInstance,
): unknown[] {
  return hooksOf(scope, kind, part).map((hook) => {
    try {
      return (hook.run as (...given: Parameters<HookCalls[K]>) => unknown)(...args)
    } catch (error) {
      console.error(error)
      return undefined
    }
  })
}

function addHook<K extends HookKind>(kind: K, run: HookCalls[K]) {
  const owner = getCurrentInstance()
  const scope = inject(pageScopeKey, undefined)
  if (!owner || !scope) return undefined
  const hook: Hook = { kind, owner, run }
  scope.hooks.add(hook)
  onUnmounted(() => scope.hooks.delete(hook))
  return { owner, scope }
}

/** Runs once, before the page is first drawn, with the query it was opened with. */
export function onPageLoad(run: (query: Query) => void) {
  const owner = getCurrentInstance()
  const scope = inject(pageScopeKey, undefined)
  if (owner && scope) onBeforeMount(() => void (partOf(owner) ?? run(scope.entry.query)))
}

/** Runs when the page comes to the front: at first, after a return, and when the phone wakes up. */
export function onPageShow(run: () => unknown) {
  const added = addHook('show', run)
  if (added) onMounted(() => added.scope.isVisible() && !partOf(added.owner) && void run())
}

/** Runs when another page covers this one or the phone sleeps, not when the page is closed. */
export const onPageHide = (run: () => unknown) => void addHook('hide', run)
/** Runs when the page is closed for good. What must also happen in an embedded part belongs into `onBeforeUnmount`. */
export const onPageUnload = (run: () => unknown) => void addHook('unload', run)
/** The sign of refreshing stays until the promise ends. */
export const onPullDown = (run: () => Promise<unknown> | void) => void addHook('pullDown', run)
export const onReachBottom = (run: () => unknown) => void addHook('reachBottom', run)
export const onPageScroll = (run: (top: number) => void) => void addHook('scroll', run)
/** The phone's own back button: answer true to stay on the page. `goBack()` doesn't ask. */
export const onBackPress = (run: () => boolean | void) => void addHook('backPress', run)

/**
 * For a component that runs as a page or inside another: `load` gets the route's query or the
 * host's parameters. Expose the returned function as `setCorvessaParam`.
 */
export function useParams(load: (params: Query) => void): (params: QueryInput) => void {
  const instance = getCurrentInstance()
  const scope = inject(pageScopeKey, undefined)
  if (instance && instance.parent !== scope?.view) embedded.add(instance)
  else onPageLoad(load)
  return (params) => load(parseAddress(buildAddress('', params)).query)
}

/** Whether the calling component lies in an embedded page, which draws no title bar of its own. */
export function useEmbedded(): boolean {
  const instance = getCurrentInstance()
  return !!instance && !!partOf(instance)
}

/** For hosts whose embedded pages scroll in a box of their own: call it in setup. */
export function useInnerScroller(scroller: () => HTMLElement | undefined) {
  const scope = inject(pageScopeKey, undefined)
  if (scope) provide(pageScopeKey, { ...scope, scroller })
}

/** For hosts: passes a notice on to an embedded page, given as its template reference. */
export async function passNotice(
  part: unknown,
  notice: 'show' | 'hide' | 'pullDown' | 'reachBottom',
): Promise<void> {
  const instance = (part as { $?: ComponentInternalInstance } | null)?.$
  if (!instance || !embedded.has(instance)) return
  const scope = scopeOf(instance)
  if (scope) await Promise.all(runHooks(scope, notice, [], instance))
}

function scopeOf(instance: ComponentInternalInstance): PageScope | undefined {
  // `provides` is how Vue hands injections down; there is no public way to ask for another component.
  const { provides } = instance as unknown as { provides: Record<symbol, PageScope | undefined> }
  return provides[pageScopeKey as symbol]
}
