/*
 * Starts something new in the open folder: an album in the album folder, otherwise a document made
 * with a chosen tool. The choice is first resolved to a mode; a kind with its own `start` opens
 * its page, and the others are created here and filed by their keywords.
 */
import { openPage } from '@/platform/pages'
import { showRefusal, isOk } from '@/backend/answers'
import { createAlbum } from '@/documents/albums'
import { askText, toast, whileHere } from '@/platform/dialogs'
import { ALBUM_FOLDER, MY_FOLDER } from '@/records/cloudFolders'
import { chooseTool, type ToolChoice } from '@/records/chooseTool'
import { createDocument } from '@/records/createDocument'
import { kindOf } from '@/records/documentKinds'
import { mayTake, placeInto, type Folder } from '@/records/folderTree'
import { readMode } from '@/records/startingPoint'

async function newAlbum() {
  // Carries the new album's id from `save` to the page that opens after the dialog.
  let id = 0
  async function save(title: string) {
    const answer = await createAlbum(title)
    if (!isOk(answer)) return showRefusal(answer)
    id = answer.data.id
  }
  await askText({ title: '名称', placeholder: '专辑名称', save })
  openPage('/pages/think/album', { id })
}

/** Makes a document with a tool that the person chooses, in the folder that is open. */
export async function newFile(tree: Folder, folder: Folder): Promise<void> {
  if (folder.dirType === ALBUM_FOLDER) return newAlbum()
  async function save(choice: ToolChoice) {
    if (!('modeId' in choice)) return false
    const { modeId, cateId, topic } = choice
    const start = await whileHere(() => readMode(modeId, cateId).catch(() => undefined))
    if (!start) return (toast('这个工具暂时打不开，请稍后再试'), false)
    const { mode, keywords } = start
    const begin = kindOf(mode.info.type)?.start?.({ modeId, cateId })
    if (begin) return void openPage(begin.path, begin.query)
    // A folder that can't take an ordinary document leaves the keywords as the tool gave them, so
    // the document is made but not filed there.
    const isFiled = mayTake(tree, folder, { dirType: MY_FOLDER })
    const made = await createDocument({
      mode,
      parentId: cateId,
      title: topic,
      keywords: isFiled ? placeInto(keywords, folder, MY_FOLDER) : keywords,
    })
    return !!made
  }
  await chooseTool({ title: '用什么工具写', takesTopic: true, recent: 4, save })
}
