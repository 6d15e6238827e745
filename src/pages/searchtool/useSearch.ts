/*
 * Holds the state of the search page and runs its searches. load takes the query the page was
 * opened with, sets scope and kind, and starts a search if there is a keyword; search keeps the
 * text in the history, asks for a login where the kind needs one, and fills the list. refresh
 * repeats the last search without clearing what is shown. Both compare the shared counter latest
 * after waiting, so that an answer overtaken by a newer search is dropped.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { tongji } from '@/backend/utility'
import { hideLoading, showLoading } from '@/platform/dialogs'
import { buildAddress, type Query } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { requireLogin } from '@/session/session'
import { network } from '@/platform/system'
import { changesSaved } from '@/records/rewrite'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { projectEdition } from '@/settings/settings'
import {
  chosenKind,
  forgotten,
  kinds,
  recorded,
  type Kind,
  type SearchHistory,
} from './searchHistory'
import { needsUser, searches, type Found, type SearchScope } from './searches'

export function useSearch() {
  // The project edition offers only the first two kinds, so the order of kinds matters: a new kind
  // put in front would change what that edition shows.
  const radiolist1 = kinds.slice(0, globalData.subDomain === projectEdition ? 2 : kinds.length)
  const radiovalue1 = ref<Kind>('工具')
  const inputVal = ref('')
  /** The user is typing: the results below belong to an earlier text. */
  const isTyping = ref(false)
  const list = shallowRef<Found[]>([])
  const searchDone = ref(false)
  const failed = ref(false)
  const searchedKind = ref<Kind>()
  /** The results below are of another kind than the chosen one. */
  const isOtherKind = computed(
    () =>
      (searchDone.value || failed.value) &&
      !!inputVal.value &&
      searchedKind.value !== radiovalue1.value,
  )
  const scope = shallowRef<SearchScope>({})

  const searchHistory = shallowRef<SearchHistory>(getStorage('searchHistory') || {})
  const currentHistoryList = computed(() => searchHistory.value[radiovalue1.value] ?? [])
  // The history is replaced as a whole, never changed in place: a shallowRef notices only a new
  // value.
  function keepHistory(history: SearchHistory) {
    searchHistory.value = history
    setStorage('searchHistory', history)
  }
  const forget = (text?: string) =>
    keepHistory(forgotten(searchHistory.value, radiovalue1.value, text))

  let latest = 0
  let searchedText = ''

  watch(radiovalue1, (kind) => setStorage('radiovalue2', kind))

  async function search(text = inputVal.value) {
    const wanted = text.trim()
    inputVal.value = wanted
    isTyping.value = false
    // A blank text ends here, before anything is cleared, so the earlier results stay.
    if (!wanted) return
    const kind = radiovalue1.value
    keepHistory(recorded(searchHistory.value, kind, wanted))
    list.value = []
    searchDone.value = false
    failed.value = false
    // Counted before the login is asked for, so a search still under way loses its claim to the
    // list even if this one ends at the login.
    const own = ++latest
    searchedKind.value = kind
    searchedText = wanted
    const here = { ...scope.value, radiovalue1: kind, keyword: wanted }
    // The address carries the kind, the keyword and the scope under the names load reads, so
    // opening it repeats this search.
    if (needsUser(kind) && !(await requireLogin(buildAddress('pages/searchtool/index', here))))
      return hideLoading()
    showLoading('搜索中...')
    // A failure becomes undefined, which the lines below tell apart from an empty list: an empty
    // array is truthy and counts as done.
    const found = await searches[kind](wanted, scope.value).catch(() => undefined)
    // Another search has begun meanwhile.
    if (own !== latest) return
    hideLoading()
    list.value = found ?? []
    searchDone.value = !!found
    failed.value = !found
  }

  /** What was found may have been renamed or thrown away on its own page. */
  async function refresh() {
    const kind = searchedKind.value
    // Only a finished search is repeated. Offline, or for a user's own things without a token, the
    // list stays as it is.
    if (!network.value || !searchDone.value || !kind || (needsUser(kind) && !store.token)) return
    // The counter is read but not raised: a new search overtakes a refresh, but a refresh never
    // cancels a search.
    const own = latest
    await changesSaved()
    const found = await searches[kind](searchedText, scope.value).catch(() => undefined)
    // A failed refresh keeps the old rows and leaves failed alone.
    if (own === latest && found) list.value = found
  }

  function load({ keyword, radiovalue1: kind, from, bookcat }: Query) {
    scope.value = { from, bookcat }
    // The kind in the address goes before the stored one. If it is given but not offered, the
    // result is 工具, not the stored kind.
    radiovalue1.value = chosenKind(radiolist1, kind, getStorage('radiovalue2'))
    // Has to follow the two lines above, since search reads the scope and the kind at once.
    if (keyword) void search(keyword)
    tongji(store.uid, '搜索', 'tap')
  }

  return {
    radiolist1,
    radiovalue1,
    inputVal,
    isTyping,
    list,
    searchDone,
    failed,
    isOtherKind,
    scope,
    currentHistoryList,
    forget,
    search,
    refresh,
    load,
  }
}
