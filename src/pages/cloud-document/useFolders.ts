import { computed, shallowRef } from 'vue'
import { answered, isNone, isOk, showRefusal } from '@/backend/answers'
import { jsonListV2 } from '@/backend/operations'
import { unchanged, updateJsonRecord } from '@/backend/userData'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { toast, whileLoading } from '@/platform/dialogs'
import { findFolder, isThrownAway, readTree, type Folder } from '@/records/folderTree'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'

/** Where the phone keeps them for a day without a network. */
const KEPT = 'folders'

/** The person's folders as they are stored, and the one way to change them. */
export function useFolders() {
  const stored = shallowRef<Folder>()
  const tree = computed(() => readTree(stored.value))
  const hasFailed = shallowRef(false)

  async function load() {
    const { token } = store
    const type = globalData.FILE_DIRECTORY
    const answer = token ? await answered(jsonListV2<Folder>({ token, type })) : undefined
    const isRead = !answer || isOk(answer) || isNone(answer)
    if (isRead) {
      stored.value = isOk(answer) ? answer.data.result[0]?.jsonData : undefined
      saveTempStorageData(KEPT, { tree: stored.value })
    }
    const kept = getTempStorageData<{ tree?: Folder }>(KEPT)
    stored.value ??= kept?.tree
    hasFailed.value = !isRead && !kept // what was read before still serves
  }

  const tellGone = () => toast('这个文件夹刚刚在别处删掉了')

  /** Whether a folder can still take something in: another phone may have thrown it away. */
  async function stillStands({ id }: Folder): Promise<boolean> {
    await load()
    const found = findFolder(tree.value, id)
    const stands = !!found && !isThrownAway(found)
    if (!stands) tellGone()
    return stands
  }

  /** Changes the newest tree there is. True when something was changed; what hinders it was told. */
  async function change(edit: (tree: Folder) => Folder | undefined, doing = ''): Promise<boolean> {
    let newest: Folder | undefined
    let changed: Folder | undefined
    const saving = updateJsonRecord<Folder>(globalData.FILE_DIRECTORY, (found) => {
      newest = found
      changed = edit(readTree(found))
      return changed ?? unchanged
    })
    const answer = await whileLoading(answered(saving), doing)
    if (!isOk(answer)) return showRefusal(answer)
    stored.value = changed ?? newest
    if (!changed) tellGone()
    return !!changed
  }

  return { tree, hasFailed, load, change, stillStands }
}

export type Folders = ReturnType<typeof useFolders>
