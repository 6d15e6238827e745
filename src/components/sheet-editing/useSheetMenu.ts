/*
 * Builds the menu of a whole sheet from one table of entries. The editor's own `sheetMenu` gets
 * the present state of the sheet and names what it offers; `offered` then joins these names with
 * the entries and the place. The conditions and actions of the entries take all they need from
 * that place, so the table itself holds no state.
 */
import type { Sheet, SheetKind } from '@/sheets/core/model'
import { spiralSize } from './circleSize'
import type { Told, Way } from './editorProps'
import type { EditorWays } from './editorWays'
import { switchStyle } from './lianStyle'
import { offered, type Entries, type Offers } from './menus'
import { DELETE, mayTake, tell, type SheetEditor } from './sheetEditor'
import type { useSheetClipboard } from './useSheetClipboard'
import type { EditorProps } from './useSheetEditor'
import type { SheetFrame } from './useSheetFrame'
import type { useTableMenu } from './useTableMenu'

/** Where the menu of a whole sheet opens, and what can be done there. */
interface SheetPlace {
  props: EditorProps & Partial<Told> & { readonly bname: string }
  editor: SheetEditor
  frame: SheetFrame
  clipboard: ReturnType<typeof useSheetClipboard>
  /** What only grids and spirals have. */
  table?: ReturnType<typeof useTableMenu>
}

const mayEdit = ({ editor }: SheetPlace) => editor.mayEdit()
/** Some hosts have no order of sheets. */
const mayMove = ({ editor, props }: SheetPlace) => editor.mayEdit() && !!props.onTableMove
/**
 * Called with a direction while the table is built, it gives the action that later gets the place.
 * Without a handler from the host that action does nothing.
 */
const move =
  (data: Way) =>
  ({ props }: SheetPlace) =>
    props.onTableMove?.({ name: props.bname, data })
/**
 * Stands apart from the table because it is used twice there: as an entry of its own and under
 * `more`.
 */
const importing = {
  name: '导入',
  icon: 'add1',
  // The action takes `table` for granted, so this check for it has to stay.
  when: (place: SheetPlace) => !!place.table && mayEdit(place),
  act: ({ table }: SheetPlace) => table!.fnDaoru(),
}
const deleting = {
  name: '删除',
  icon: 'del1',
  when: mayEdit,
  async act({ editor }: SheetPlace) {
    // An empty question of the editor is kept as it is; only a missing one falls back to `DELETE`.
    if (!(await mayTake(editor, editor.ways.deleteQuestion ?? DELETE))) return
    // Replacing a sheet by null deletes it, and the text is told with the outcome of that.
    tell(await editor.store().replace(editor.sheet().title.key, null), '已删除')
  },
}

const sheetEntries = {
  // A function instead of a fixed entry, since its content comes from the table menu; an empty
  // list adds nothing.
  kind: ({ editor, table }) => (table && editor.mayEdit() ? [table.kindMenu()] : []),
  circles: {
    name: '设置圈大小',
    icon: 'rename1',
    act: ({ props }) => spiralSize(props.param.modeId).choose(),
  },
  look: { name: '切换样式', when: ({ props }) => props.sheet.kind === 'lian', act: switchStyle },
  picture: { name: '导出为图片', icon: 's-tupian', act: ({ frame }) => frame.picture.make() },
  keep: {
    name: '保存图片',
    icon: 's-tupian',
    act({ props, frame }) {
      const { thinkId, thinkTitle, audio } = props.param
      // Names the picture by document and sheet: document 12 with title key `a` gives `12-sp-a`.
      const name = `${thinkId}-sp-${props.sheet.title.key}`
      return frame.picture.make({ thinkId: name, thinkTitle, audio })
    },
  },
  read: { name: '朗读', icon: 'audiostart', act: ({ frame }) => frame.reading.readSheet() },
  copy: { name: '复制', icon: 'copy1', act: ({ clipboard }) => clipboard.copyBiao() },
  paste: {
    name: '粘贴',
    icon: 'paste',
    when: mayEdit,
    act: ({ clipboard }) => clipboard.pasteBiao(),
  },
  import: importing,
  up: { name: '上移', icon: 'up1', when: mayMove, act: move('up') },
  down: { name: '下移', icon: 'down1', when: mayMove, act: move('down') },
  delete: deleting,
  more: { name: '更多...', when: mayEdit, more: [importing, deleting] },
} satisfies Entries<SheetPlace>

/** What decides on the menu of a whole sheet. */
export interface SheetState {
  readonly kind: SheetKind
  readonly mayEdit: boolean
  /** The document belongs to this person. */
  readonly isOwner: boolean
  readonly fromGame: boolean
}

export interface SheetMenu {
  /**
   * Tied to the keys of the table, so renaming an entry there shows up as a type error in the
   * editors that offer it.
   */
  readonly sheetMenu: (state: SheetState) => Offers<keyof typeof sheetEntries>
}

/** The menu of a whole sheet: what its editor offers out of everything that can be done with one. */
export const useSheetMenu =
  <S extends Sheet>(
    place: Omit<SheetPlace, 'editor'> & { editor: SheetEditor<S, EditorWays & SheetMenu> },
  ) =>
  () => {
    // Read at each call, so a change of rights or kind counts the next time the menu is built.
    const { props, editor } = place
    const { uid, owner } = editor.reader()
    const offers = editor.ways.sheetMenu({
      kind: editor.sheet().kind,
      mayEdit: editor.mayEdit(),
      isOwner: uid === owner,
      fromGame: !!props.fromGame,
    })
    return offered(sheetEntries, offers, place)
  }
