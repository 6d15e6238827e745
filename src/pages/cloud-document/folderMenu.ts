/*
 * Builds the menu of a folder and runs what is picked from it, with each entry's text doubling as
 * the key of its action. Renaming and moving are left to the caller, while restoring and deleting
 * go through `change` here once they are confirmed.
 */
import { confirmed, popupMenu, toast } from '@/platform/dialogs'
import { binOf, moveFolder, restoreFolder, type Folder } from '@/records/folderTree'
import type { Folders } from './useFolders'
import type { OpenFolder } from './useOpenFolder'

interface Doing {
  rename: (folder: Folder) => void
  move: (folder: Folder) => void
}

/** What can be done with a folder, offered at the touched point. */
export function folderMenu({ tree, change }: Folders, opened: OpenFolder, doing: Doing) {
  async function restore({ id }: Folder) {
    if (!(await confirmed({ content: '确定要恢复吗？', confirmColor: 'var(--warning)' }))) return
    if (await change((all) => restoreFolder(all, id), '正在恢复...')) toast('已恢复')
  }

  async function remove(folder: Folder) {
    if (!(await confirmed({ content: `是否删除 '${folder.title}' 文件夹 ？` }))) return
    const bin = binOf(tree.value).id
    // `change` has already told the person why nothing was changed, so this only stops before the
    // folder is left.
    if (!(await change((all) => moveFolder(all, folder.id, bin), '正在删除...'))) return
    opened.leave(folder)
    toast('已删除')
  }

  const kept = { 重命名: doing.rename, 移动: doing.move, 删除: remove }
  return async function openMenu(folder: Folder, point: { x: number; y: number }) {
    const actions = Object.entries(opened.isBin.value ? { 恢复: restore } : kept)
    const texts = actions.map(([text]) => text)
    // A menu that rejects counts as -1, where no action lies.
    const at = await popupMenu(point, texts).catch(() => -1)
    await actions[at]?.[1](folder)
  }
}
