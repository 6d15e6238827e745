/*
 * Runs the hooks of a host page and of a page inside it without mounting a component. Both scopes
 * share one set of hooks, filled host first, and each hook that runs writes itself into `heard`.
 * Changing `drawn` hides the inner page or turns the hooks' answers.
 */
import { expect, it } from 'vitest'
import { runHooks, staysOnBack, type PageScope } from './hooks'
import { makeEntry } from './stack'

/** A page with another one inside it, which scrolls in a box of its own. */
function pages() {
  const heard: string[] = []
  const drawn = { inner: true, stays: true }
  const page: PageScope = {
    entry: makeEntry(1, '/pages/a/host'),
    isEmbedded: false,
    hooks: new Set(),
    isFront: () => true,
    isVisible: () => true,
    isDrawn: () => true,
    scroller: () => undefined,
    nameWindow: () => {},
  }
  // The copy shares the `hooks` set, but its `scroller` must be a new function: `hooksOf` compares
  // scrollers by identity.
  const inner = { ...page, scroller: () => undefined, isDrawn: () => drawn.inner }
  const kinds = ['show', 'reachBottom', 'backPress'] as const
  for (const [name, scope] of Object.entries({ page, inner }))
    for (const kind of kinds)
      page.hooks.add({ kind, scope, run: () => (heard.push(`${name} ${kind}`), drawn.stays) })
  return { page, inner, heard, drawn }
}

it('a page inside another one hears what its host hears, and of the box that it scrolls in', () => {
  const { page, inner, heard } = pages()
  runHooks(page, 'show')
  runHooks(page, 'reachBottom')
  runHooks(inner, 'reachBottom')
  expect(heard).toEqual(['page show', 'inner show', 'page reachBottom', 'inner reachBottom'])
})

it('the way back is asked of the innermost page that shows, and goes on where none objects', () => {
  const { page, heard, drawn } = pages()
  expect(staysOnBack(page)).toBe(true)
  drawn.inner = false
  expect(staysOnBack(page)).toBe(true)
  // One entry per question: the first true ends the asking, and a hidden page is skipped.
  expect(heard).toEqual(['inner backPress', 'page backPress'])
  drawn.stays = false
  expect(staysOnBack(page)).toBe(false)
})
