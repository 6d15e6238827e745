import { parseAddress, type Query } from './address'

/** One opened page: two pages of the same route are two entries. */
export interface PageEntry {
  id: number
  path: string
  /** As it was opened, with its query and a leading slash. */
  address: string
  query: Query
}

/** The open pages from the first to the one in front, and the tab pages that stay alive beside them. */
export interface PageStack {
  pages: PageEntry[]
  tabs: PageEntry[]
}

export const emptyStack: PageStack = { pages: [], tabs: [] }

export function makeEntry(id: number, address: string): PageEntry {
  return { id, address, ...parseAddress(address) }
}

export function topOf(stack: PageStack): PageEntry | undefined {
  return stack.pages.at(-1)
}

/** Every page that keeps its state, shown or not. */
export function alivePages({ pages, tabs }: PageStack): PageEntry[] {
  return [...tabs, ...pages.filter((page) => !tabs.some(({ id }) => id === page.id))]
}

export function opened(stack: PageStack, entry: PageEntry): PageStack {
  return { ...stack, pages: [...stack.pages, entry] }
}

export function redirected(stack: PageStack, entry: PageEntry): PageStack {
  return { ...stack, pages: [...stack.pages.slice(0, -1), entry] }
}

/** Goes back, at most to the first page. */
export function wentBack(stack: PageStack, steps: number): PageStack {
  const left = Math.max(1, stack.pages.length - Math.max(0, Math.trunc(steps)))
  return { ...stack, pages: stack.pages.slice(0, left) }
}

/** Closes everything, the kept tab pages too, and starts again with one page. */
export function relaunched(entry: PageEntry, isTab: boolean): PageStack {
  return { pages: [entry], tabs: isTab ? [entry] : [] }
}

/** Shows a tab page, the kept one if it was open before, and closes the pages above the tabs. */
export function tabSwitched(stack: PageStack, entry: PageEntry): PageStack {
  const kept = stack.tabs.find(({ path }) => path === entry.path)
  return { pages: [kept ?? entry], tabs: kept ? stack.tabs : [...stack.tabs, entry] }
}

/** The stack that a place in the browser's history names; pages that are still alive are kept. */
export function restored(
  stack: PageStack,
  places: readonly { id: number; address: string }[],
  isTab: (path: string) => boolean,
): PageStack {
  const alive = alivePages(stack)
  const tabs = [...stack.tabs]
  const pages = places.map(({ id, address }) => {
    const entry = alive.find((page) => page.id === id) ?? makeEntry(id, address)
    if (!isTab(entry.path)) return entry
    const kept = tabs.find(({ path }) => path === entry.path)
    if (!kept) tabs.push(entry)
    return kept ?? entry
  })
  return { pages, tabs }
}
