import { computed, shallowRef } from 'vue'
import { answered, isNone, isOk, showRefusal } from '@/backend/answers'
import { jsonListV2 } from '@/backend/operations'
import { unchanged, updateJsonRecord } from '@/backend/userData'
import { hideLoading, showLoading } from '@/platform/dialogs'
import { readTree, type Folder } from '@/records/folderTree'
import { store } from '@/session/store'
import { globalData } from '@/settings/globalData'

/** The person's folders as they are stored, and the one way to change them. */
export function useFolders() {
  const stored = shallowRef<Folder>()
  const tree = computed(() => readTree(stored.value))
  const hasFailed = shallowRef(false)

  async function load() {
    const { token } = store
    const type = globalData.FILE_DIRECTORY
    const answer = token ? await answered(jsonListV2<Folder>({ token, type })) : undefined
    hasFailed.value = !!answer && !isOk(answer) && !isNone(answer)
    if (!hasFailed.value) stored.value = isOk(answer) ? answer.data.result[0]?.jsonData : undefined
  }

  /** Changes the newest tree there is. True when something was changed; what hinders it was told. */
  async function change(edit: (tree: Folder) => Folder | undefined, doing = ''): Promise<boolean> {
    let changed: Folder | undefined
    showLoading(doing)
    const answer = await answered(
      updateJsonRecord<Folder>(globalData.FILE_DIRECTORY, (newest) => {
        changed = edit(readTree(newest))
        return changed ?? unchanged
      }),
    )
    hideLoading()
    if (!isOk(answer)) showRefusal(answer)
    if (!isOk(answer) || !changed) return false
    stored.value = changed
    return true
  }

  return { tree, hasFailed, load, change }
}

export type Folders = ReturnType<typeof useFolders>
