import { computed, ref } from 'vue'
import { getStorage, setStorage } from '@/platform/storage'
import { windowSize } from '@/platform/system'

/** A series or a category of a tree that folds. */
interface Branch {
  title: string
  child?: readonly Branch[]
}

interface Collapsed {
  collapsedSeries: string[]
  collapsedCategories: string[]
}

/** Where an entry stands: its series, its place there, and below a category its place in that. */
export type ItemPath = number[]

const LEAST = 100

/** Opens a branch and closes its neighbours, or closes it. */
const alone = (closed: string[], name: string, all: string[]) =>
  closed.includes(name)
    ? [...new Set([...closed, ...all])].filter((other) => other !== name)
    : [...closed, name]

const toggled = (list: string[], name: string) =>
  list.includes(name) ? list.filter((other) => other !== name) : [...list, name]

/**
 * How the menu looks. It stays the same from page to page, so each change is written down at once. Only
 * the home page stays folded: elsewhere whoever opens the menu wants to see it.
 */
export function usePanel(isHome = false) {
  const fontSize = ref(Number(getStorage('fontSize')) || 14)
  const isNarrow = computed(() => windowSize.width < 500)
  const wanted = ref(Number(getStorage('leftPanelWidth')) || 0)
  const initial = () =>
    windowSize.width > 500 ? 220 : Math.max(150, (windowSize.width * fontSize.value) / 100)
  const width = computed(() => Math.min(wanted.value || initial(), windowSize.width * 0.8))
  const isFolded = ref(isHome && getStorage('leftPanelHidden') === true)
  const isHidden = computed(() => isNarrow.value && isFolded.value)

  const stored = getStorage<Partial<Collapsed>>('collapseState')
  const collapsed = ref<Collapsed>({ collapsedSeries: [], collapsedCategories: [], ...stored })
  let isKnown = !!stored

  function setCollapsed(change: Partial<Collapsed>) {
    isKnown = true
    collapsed.value = { ...collapsed.value, ...change }
    setStorage('collapseState', collapsed.value)
  }

  const path = getStorage<ItemPath>('myApp_selectedPath')
  const selectedPath = ref<ItemPath>(Array.isArray(path) ? path : [])
  function mark(to: ItemPath) {
    selectedPath.value = to
    setStorage('myApp_selectedPath', to)
  }

  return {
    fontSize,
    isNarrow,
    width,
    isHidden,
    collapsed,
    selectedPath,

    resize(to: number) {
      wanted.value = Math.round(Math.max(LEAST, Math.min(to, windowSize.width * 0.8)))
      setStorage('leftPanelWidth', wanted.value)
    },

    toggleSide() {
      isFolded.value = !isFolded.value
      if (isHome) setStorage('leftPanelHidden', isFolded.value)
    },

    toggleSeries: ({ title }: Branch) =>
      setCollapsed({ collapsedSeries: toggled(collapsed.value.collapsedSeries, title) }),
    /** The same where only one of them is open. */
    turnTo({ title }: Branch, tree: readonly Branch[]) {
      const all = tree.map((series) => series.title)
      setCollapsed({ collapsedSeries: alone(collapsed.value.collapsedSeries, title, all) })
    },
    turnToCategory(series: Branch, { title }: Branch) {
      const name = (one: string) => `${series.title}-${one}`
      const all = (series.child ?? []).flatMap((one) => (one.child ? [name(one.title)] : []))
      const { collapsedCategories } = collapsed.value
      setCollapsed({ collapsedCategories: alone(collapsedCategories, name(title), all) })
    },
    toggleCategory: (series: Branch, { title }: Branch) =>
      setCollapsed({
        collapsedCategories: toggled(
          collapsed.value.collapsedCategories,
          `${series.title}-${title}`,
        ),
      }),

    unfold: (series: Branch, { title }: Branch) =>
      setCollapsed({
        collapsedCategories: collapsed.value.collapsedCategories.filter(
          (name) => name !== `${series.title}-${title}`,
        ),
      }),

    /** The first time, only the user's own series is open. */
    collapseAtFirst(tree: readonly Branch[]) {
      if (isKnown || !tree.length) return
      setCollapsed({
        collapsedSeries: tree.slice(1).map(({ title }) => title),
        collapsedCategories: tree.flatMap((series) =>
          (series.child ?? [])
            .filter(({ child }) => child)
            .map(({ title }) => `${series.title}-${title}`),
        ),
      })
    },

    mark,
    choose(to: ItemPath, scrollTop: number) {
      mark(to)
      setStorage('leftPanelScrollTop', scrollTop)
    },
    scrollTop: () => Number(getStorage('leftPanelScrollTop')) || 0,
  }
}
