import { getCurrentInstance, inject, shallowRef, type Component } from 'vue'
import { buildAddress, parseAddress, resolveTarget, type QueryInput } from './address'
import { onPageShow, pageScopeKey } from './hooks'
import {
  emptyStack,
  makeEntry,
  opened,
  redirected,
  relaunched,
  restored,
  tabSwitched,
  topOf,
  wentBack,
  type PageEntry,
  type PageStack,
} from './stack'
import { followStack, isMark, marksOf } from './trail'

export type { Query, QueryInput } from './address'
export { addressIn, buildAddress, parseAddress } from './address'
export {
  embedPage,
  onBackPress,
  onPageHide,
  onPageLoad,
  onPageReturn,
  onPageScroll,
  onPageShow,
  onPullDown,
  onReachBottom,
  useEmbedded,
  useInnerScroller,
  usePageTitle,
  usePageVisible,
} from './hooks'

export interface PageRecord {
  /** Such as "pages/index/index". */
  path: string
  load: () => Promise<{ default: Component }>
  title?: string
  tab?: { index: number; text: string; icon: string }
}

const table = new Map<string, PageRecord>()
let home = ''
let lastId = Date.now() // ids stay in the browser's history, so a reload must not give them again
let sync: () => Promise<void> = () => Promise.resolve()
const layers: (() => void)[] = []

/** What is open; the shell draws it. */
export const pageStack = shallowRef<PageStack>(emptyStack)

export function definePages(records: PageRecord[]) {
  table.clear()
  for (const record of records) table.set(record.path, record)
  home = tabPages()[0]?.path ?? records[0]?.path ?? ''
}

export function findPage(path: string): PageRecord | undefined {
  return table.get(parseAddress(path).path)
}

export function tabPages(): PageRecord[] {
  return [...table.values()].filter(({ tab }) => tab).sort((a, b) => a.tab!.index - b.tab!.index)
}

const isTab = (path: string) => !!table.get(path)?.tab

function change(next: PageStack) {
  for (const close of layers.splice(0).reverse()) close()
  pageStack.value = next
  void sync()
}

const entryFor = (path: string, query?: QueryInput) =>
  makeEntry(++lastId, buildAddress(path, query))

export function openPage(path: string, query?: QueryInput) {
  if (findPage(path)?.tab) return switchTab(path)
  change(opened(pageStack.value, entryFor(path, query)))
}

/** Opens a page in place of the one in front. */
export function redirectPage(path: string, query?: QueryInput) {
  if (findPage(path)?.tab) return switchTab(path)
  change(redirected(pageStack.value, entryFor(path, query)))
}

/** Goes back, never past the first page. From a page that was opened alone the way back is home. */
export function goBack(steps = 1) {
  const { pages } = pageStack.value
  if (pages.length > 1) change(wentBack(pageStack.value, steps))
  else if (pages[0] && !isTab(pages[0].path)) relaunch(home)
}

/** Goes back to this page, or opens it in place of all: after a login nothing lies behind. */
export function goBackTo(path: string) {
  const { pages } = pageStack.value
  const at = pages.findLastIndex((page) => page.path === path)
  if (at < 0) relaunch(path)
  else goBack(pages.length - 1 - at)
}

/** Closes all pages and opens this one. */
export function relaunch(path: string, query?: QueryInput) {
  const entry = entryFor(path, query)
  change(relaunched(entry, isTab(entry.path)))
}

export function switchTab(path: string) {
  if (!findPage(path)?.tab) return relaunch(path)
  change(tabSwitched(pageStack.value, entryFor(path)))
}

/** The full address of the page in front, with its query as it was opened: "/pages/pay/order?id=1". */
export function currentPath(): string {
  return topOf(pageStack.value)?.address ?? ''
}

/** Tells later whether this page is still in front: what took its time opens nothing over another one. */
export function rememberPlace(): () => boolean {
  const page = () => topOf(pageStack.value)?.id // its address may change meanwhile
  const here = page()
  return () => page() === here
}

/** Gives an open page another query, so that a reload opens what was made on it meanwhile. */
export function changeQuery(page: PageEntry, query: QueryInput) {
  const changed = makeEntry(page.id, buildAddress(`/${page.path}`, query))
  // A tab page stands in both lists.
  const put = (one: PageEntry) => (one.id === page.id ? changed : one)
  const { pages, tabs } = pageStack.value
  pageStack.value = { pages: pages.map(put), tabs: tabs.map(put) }
  void sync()
}

const targetOf = (address: string) =>
  resolveTarget(address, location.origin, (path) => table.has(path))

/** Whether an address leads anywhere this app would go. */
export const canOpen = (address: string) => !!targetOf(address)

/** Opens an address that came from data. False means that it leads nowhere this app would go. */
export function openTarget(address: string): boolean {
  const target = targetOf(address)
  if (!target) return false
  if ('page' in target) openPage(target.page)
  else window.open(target.url, '_blank', 'noopener,noreferrer')
  return true
}

/** Sends the browser itself elsewhere, after the history has settled (a step back would undo it). */
export async function leaveTo(url: string) {
  await sync()
  location.assign(url)
}

/**
 * For what lies above a page (a dialog, a panel): the next step back calls `close` and stays.
 * Returns the function to call when it was closed otherwise.
 */
export function holdBack(close: () => void): () => void {
  layers.push(close)
  void sync()
  return () => {
    const index = layers.indexOf(close)
    if (index < 0) return
    layers.splice(index, 1)
    void sync()
  }
}

// The shell registers here who may refuse the phone's back button.
let staysOnBack: () => boolean = () => false
export function askBeforeBack(ask: () => boolean) {
  staysOnBack = ask
}

/** The way back in a title bar: what refuses the phone's button refuses it too. */
export function pressBack() {
  if (!staysOnBack()) goBack()
}

/** The page that the calling component lies in; call it in setup. */
export function usePage(): PageEntry | undefined {
  return getCurrentInstance() ? inject(pageScopeKey, undefined)?.entry : undefined
}

/**
 * The ways on from the page that the calling component lies in; call it in setup. Once another page is in
 * front they lead nowhere: a late answer takes nobody away from there. A page that gives way to another one
 * does so when somebody comes back to it.
 */
export function useWaysOn() {
  const isInPage = !!getCurrentInstance()
  const scope = isInPage ? inject(pageScopeKey, undefined) : undefined
  const isFront = () => scope?.isFront() ?? true
  const ifFront =
    <A extends unknown[]>(go: (...args: A) => void) =>
    (...args: A) => {
      if (isFront()) go(...args)
    }
  let giveWay: (() => void) | undefined
  if (isInPage)
    onPageShow(() => {
      giveWay?.()
      giveWay = undefined
    })
  return {
    openPage: ifFront(openPage),
    redirectPage(...to: Parameters<typeof redirectPage>) {
      if (isFront()) redirectPage(...to)
      else giveWay = () => redirectPage(...to)
    },
    goBack: ifFront(goBack),
  }
}

/** Gives what scrolls the page of the calling component; call it in setup. */
export function usePageScroller(): () => HTMLElement | undefined {
  const scope = getCurrentInstance() ? inject(pageScopeKey, undefined) : undefined
  return () => scope?.scroller()
}

/**
 * Gives a function that scrolls the page of the calling component, up to a target's scroll margin;
 * call it in setup.
 */
export function usePageScroll(): (target: number | Element, duration?: number) => void {
  const scrollerOf = usePageScroller()
  return (target, duration = 300) => {
    const scroller = scrollerOf()
    if (!scroller) return
    const from = scroller.scrollTop
    // Sheets on the way may grow as they come into view.
    const end = () => {
      const wanted =
        typeof target === 'number'
          ? target
          : scroller.scrollTop +
            target.getBoundingClientRect().top -
            scroller.getBoundingClientRect().top -
            (Number.parseFloat(getComputedStyle(target).scrollMarginTop) || 0)
      return Math.max(0, Math.min(wanted, scroller.scrollHeight - scroller.clientHeight))
    }
    const start = performance.now()
    const step = (now: number) => {
      const part = duration ? Math.min(1, Math.max(0, now - start) / duration) : 1
      scroller.scrollTop = from + (end() - from) * part * (2 - part)
      if (part < 1) requestAnimationFrame(step)
    }
    requestAnimationFrame(step)
  }
}

/** Opens what the address bar names, or what was open before a reload. */
export function startPages() {
  const state: unknown = history.state
  const here = location.pathname + location.search
  if (isMark(state) && state.pages.every(({ address }) => findPage(address))) {
    pageStack.value = restored(emptyStack, state.pages, isTab)
  } else {
    const entry = entryFor(findPage(here) ? here : home)
    pageStack.value = relaunched(entry, isTab(entry.path))
  }
  sync = followStack(
    window,
    () => marksOf(pageStack.value.pages, layers.length),
    (mark) => {
      const count = pageStack.value.pages.length
      if (layers.length) {
        for (const close of layers.splice(mark.pages.length < count ? 0 : mark.layer).reverse())
          close()
      }
      if (mark.pages.length < count && staysOnBack()) return
      pageStack.value = restored(pageStack.value, mark.pages, isTab)
    },
  )
  void sync()
}
