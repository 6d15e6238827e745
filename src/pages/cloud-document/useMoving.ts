/*
 * Moves a document or a folder into another folder, whether it was picked from a list or dragged;
 * both ways end in `move`. A folder changes its place in the stored tree through `change`, while a
 * document is moved by rewriting its keywords. An offered thing stays in `moved`, from which
 * `places` is derived and which `moveTo` reads, so an offer has to come first.
 */
import { computed, shallowRef } from 'vue'
import { isOk, showRefusal } from '@/backend/answers'
import { hideLoading, showLoading, toast } from '@/platform/dialogs'
import { moveFolder, placeInto, placesFor, type Folder, type Movable } from '@/records/folderTree'
import { rewrite } from '@/records/rewrite'
import type { RecordRow } from '@/records/useRecordList'
import { kindOfRecord } from './folderLists'
import { useDropping } from './useDropping'
import type { Folders } from './useFolders'

/** A document or a folder on its way into another folder. */
type Moved = Movable & ({ row: RecordRow } | { folder: Folder })

/**
 * The kind comes from the record itself, not from the folder that is open.
 */
const ofRow = (row: RecordRow): Moved => ({ row, dirType: kindOfRecord(row) })
const ofFolder = (folder: Folder): Moved => {
  const { dirType, id, pid } = folder
  return { folder, dirType, id, pid }
}

/** Moves things between folders: chosen from a list, or dragged. `filed` hears of each moved document. */
export function useMoving(
  { tree, change, stillStands }: Folders,
  filed: (id: RecordRow['id'], keywords: string, to: Folder) => void,
) {
  const moved = shallowRef<Moved>()
  const places = computed(() => (moved.value ? placesFor(tree.value, moved.value) : []))

  // Reads the tree afresh before writing, so a folder thrown away elsewhere takes nothing in.
  // `filed` hears only of a rewrite that succeeded.
  async function moveRecord({ id }: RecordRow, dirType: string, to: Folder): Promise<boolean> {
    let keywords = ''
    showLoading('正在移动...')
    if (!(await stillStands(to))) return false
    const answer = await rewrite(id, ({ info }) => {
      // Placed from the keywords that `rewrite` hands over, not those of the row, and kept outside
      // the callback for `filed`.
      keywords = placeInto(info.keywords, to, dirType)
      return keywords === info.keywords ? undefined : { keywords }
    })
    hideLoading()
    if (isOk(answer)) filed(id, keywords, to)
    else showRefusal(answer)
    return isOk(answer)
  }

  async function move(thing: Moved, to: Folder) {
    const isMoved =
      'row' in thing
        ? await moveRecord(thing.row, thing.dirType, to)
        : await change((all) => moveFolder(all, thing.folder.id, to.id), '正在移动...')
    if (isMoved) toast('移动成功', { icon: 'success' })
  }

  /** Whether there is a folder to choose for it. */
  function offer(thing: Moved): boolean {
    moved.value = thing
    if (!places.value.length) toast('还没有能放它的文件夹，先新建一个')
    return places.value.length > 0
  }

  const { drag, dragover, drop } = useDropping<Moved>(() => tree.value, move)
  return {
    places,
    offerRow: (row: RecordRow) => offer(ofRow(row)),
    offerFolder: (folder: Folder) => offer(ofFolder(folder)),
    moveTo: (to: Folder) => moved.value && move(moved.value, to),
    // Without a row, undefined passes through to `drag`, which ends the dragging.
    dragRow: (row?: RecordRow) => drag(row && ofRow(row)),
    dragFolder: (folder?: Folder) => drag(folder && ofFolder(folder)),
    dragover,
    drop,
  }
}
