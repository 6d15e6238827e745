import { nextTick, shallowRef, watch } from 'vue'
import { answered, isNone, isOk, showRefusal, type ApiResponse } from '@/backend/answers'
import { followPageText } from '@/backend/pageText'
import { unchanged, updateJsonRecord } from '@/backend/userData'
import { toast } from '@/platform/dialogs'
import { sectionKeys, sectionList, type SectionList } from '@/records/assemblyLineTools'
import { updateArticleKeywords } from '@/records/recordUpdates'
import { setStoreValue, store } from '@/session/store'
import { mergeLists } from '@/text/mergeLists'
import { parseStored } from '@/text/storedText'
import { parseAddress } from '@/platform/pages'
import type { ToolEntry } from '@/records/toolCatalogue'
import { readCache, writeCache } from './cache'
import { editSections, type SectionEdit } from './edits'
import { buildTree, recentSection, shownSections, type AxisItem, type OwnRecords } from './menu'
import { readDocuments, readOwnRecords } from './ownRecords'

const MENU_PAGE = 57
/** After so long another phone may have arranged the menu anew. */
const AWAY = 10 * 60_000
const done = { up: '上移成功', down: '下移成功', remove: '移除成功' }

/** The tree of the navigation axis: known at once, then as the back end holds it. */
export function useAxis(isHome: boolean) {
  const menu = shallowRef<AxisItem[]>([])
  const tree = shallowRef<AxisItem[]>([])
  const own = shallowRef<OwnRecords>({})
  const failed = shallowRef(false)
  /** The section of the newest records, from the moment it has its first ones. */
  const firstRecents = shallowRef<AxisItem>()
  let attempt = 0
  let isReading = false
  let readAt = 0

  const show = () => (tree.value = buildTree(menu.value, own.value))

  async function readMenu(isCurrent: () => boolean) {
    const isRead = await followPageText(MENU_PAGE, (text) => {
      if (!isCurrent()) return
      menu.value = parseStored<AxisItem[]>(text) ?? []
      show()
    })
    if (isCurrent()) failed.value = !isRead && !menu.value.length
  }

  function learn(uid: string, next: OwnRecords) {
    const isFirst = !own.value.recents?.length && !!next.recents?.length
    own.value = next
    show()
    if (isFirst) firstRecents.value = recentSection(tree.value)
    writeCache(uid, next)
  }

  async function refreshDocuments() {
    const { token, uid } = store
    if (!token) return
    const documents = await readDocuments({ token, uid }, own.value)
    if (store.token === token) learn(uid, { ...own.value, ...documents })
  }

  async function readOwn(isFresh: boolean, isCurrent: () => boolean) {
    const { token, uid } = store
    const known = token ? readCache(uid) : undefined // a login that ended shows nobody its titles
    own.value = known ?? {}
    show()
    if (!token) return
    if (known && !isFresh) return refreshDocuments()
    const next = await readOwnRecords({ token, uid }, known)
    if (isCurrent() && store.token === token) learn(uid, next)
  }

  /** Everybody who waits for the sign of a changed favourite has seen it by the next tick. */
  async function load(isFresh: boolean) {
    const mine = ++attempt
    const isCurrent = () => mine === attempt
    if (store.favChange) void nextTick(() => setStoreValue('favChange', false))
    isReading = true
    readAt = Date.now()
    try {
      await Promise.all([readMenu(isCurrent), readOwn(isFresh, isCurrent)])
    } finally {
      if (isCurrent()) isReading = false
    }
  }

  watch(
    () => store.favChange,
    (isChanged) => isChanged && void load(true),
  )
  watch(
    () => store.token,
    () => void load(true),
  )

  const keep = async <T>(type: string, change: (stored: T | undefined) => T) =>
    saved(await answered(updateJsonRecord<T>(type, change)))

  function saved(answer: ApiResponse, message = '') {
    if (!isOk(answer)) return showRefusal(answer)
    if (message) toast(message, { icon: 'success' })
    setStoreValue('favChange', true)
    return true
  }

  async function editSection(key: string, edit: SectionEdit) {
    const shown = shownSections(tree.value)
    let isDone = false
    const change = updateJsonRecord<SectionList>('myFluent', (stored) => {
      const next = editSections(menu.value, stored, shown, key, edit)
      isDone = !!next
      return next ?? unchanged
    })
    const answer = await answered(change)
    const isRead = isOk(answer) || isNone(answer)
    if (isDone || !isRead) saved(answer, done[edit])
  }

  return {
    menu,
    tree,
    own,
    failed,
    firstRecents,
    load: (isFresh = isHome || store.favChange) => load(isFresh),
    /** For a page that is shown again; one that still reads its menu needs nothing more. */
    refresh() {
      if (isReading) return
      // Whoever shows favourites and own tools reads them again, too.
      if (store.token && Date.now() - readAt > AWAY) setStoreValue('favChange', true)
      else void refreshDocuments()
    },
    editSection,

    // Each says whether it was stored; if not, the editor stays open. `before` is the list that the
    // editor began with: what another phone changed meanwhile stays.
    saveSections: (keys: string[], before: string[]) =>
      keep<SectionList>('myFluent', (stored) =>
        sectionList(
          menu.value,
          stored ? mergeLists(before, keys, sectionKeys(menu.value, stored)) : keys,
        ),
      ),
    saveTools: (data: ToolEntry[], before: ToolEntry[]) =>
      keep<{ data?: ToolEntry[] }>('myTools', (stored) => ({
        data: mergeLists(before, data, stored?.data ?? []),
      })),
    /** Only their order is kept here. */
    saveFiles: (files: AxisItem[]) => keep('myFiles', () => ({ data: files.map(({ id }) => id) })),

    /** Takes a bound record out of its assembly line. */
    async removeBound({ link = '' }: AxisItem) {
      const { id } = parseAddress(link).query
      if (!id) return toast('无效的项目链接', { icon: 'fail' })
      const bound = { articleID: id, token: store.token, type: 'remove' }
      const code = await updateArticleKeywords(bound)
      saved({ code, msg: '', data: null }, done.remove)
    },
  }
}
