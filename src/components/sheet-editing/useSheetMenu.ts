import type { Sheet } from '@/sheets/core/model'
import type { SheetEntry } from './editorWays'
import { menuGroup, menuItem, offered, type Item } from './menus'
import { DELETE, mayTake, tell, type SheetEditor } from './sheetEditor'
import type { useSheetClipboard } from './useSheetClipboard'
import type { EditorProps } from './useSheetEditor'
import type { SheetFrame } from './useSheetFrame'

const changing = ['kind', 'paste', 'import', 'up', 'down', 'delete', 'more'] as const

/** Entries that only some kinds of sheets have. */
type OwnEntry = 'kind' | 'circles' | 'look' | 'import'

/** The menu of a whole sheet: what its editor offers out of everything that can be done with one. */
export function useSheetMenu<S extends Sheet>(
  props: EditorProps<S>,
  editor: SheetEditor<S>,
  { picture, reading }: SheetFrame,
  { copyBiao, pasteBiao }: ReturnType<typeof useSheetClipboard>,
  {
    move,
    own,
  }: {
    move: (way: 'up' | 'down') => void
    own: () => Partial<Record<OwnEntry, Item | Item[]>>
  },
) {
  async function delBiao() {
    if (!(await mayTake(editor, DELETE))) return
    tell(await editor.store().replace(editor.sheet().title.key, null), '已删除')
  }

  function savePicture() {
    const { thinkId, thinkTitle, audio } = props.param
    return picture.make({ thinkId: `${thinkId}-sp-${props.sheet.title.key}`, thinkTitle, audio })
  }

  return (): Item[] => {
    const entries: Record<SheetEntry, Item | Item[]> = {
      kind: [],
      circles: [],
      look: [],
      import: [],
      picture: menuItem('导出为图片', 's-tupian', () => picture.make()),
      keep: menuItem('保存图片', 's-tupian', savePicture),
      read: menuItem('朗读', 'audiostart', reading.readSheet),
      copy: menuItem('复制', 'copy1', copyBiao),
      paste: menuItem('粘贴', 'paste', pasteBiao),
      up: menuItem('上移', 'up1', () => move('up')),
      down: menuItem('下移', 'down1', () => move('down')),
      delete: menuItem('删除', 'del1', delBiao),
      more: [],
      ...own(),
    }
    entries.more = menuGroup('更多...', '', offered(entries, ['import', 'delete']))
    const mayEdit = editor.mayEdit()
    if (!mayEdit) for (const name of changing) entries[name] = []
    const { kind } = editor.sheet()
    const { uid, owner } = editor.reader()
    const state = { kind, mayEdit, isOwner: uid === owner, fromGame: !!props.fromGame }
    return offered(entries, editor.ways.sheetMenu(state))
  }
}
