/*
 * Makes two editors, one on FlowEditor and one on GridEditor, that share a tag, clipboard forms
 * and the menu of the whole sheet. `shared` holds these settings and is spread into both. In
 * LayerEditor it comes after `gridsInText`, so where both give a setting the one in `shared`
 * holds, and what is written below them wins over both.
 */
import { withWays, type EditorWays } from '@/components/sheet-editing/editorWays'
import FlowEditor from '@/components/sheet-editing/FlowEditor.vue'
import GridEditor from '@/components/sheet-editing/GridEditor.vue'
import { gridsInText } from '@/components/sheet-editing/gridsInText'
import type { SheetMenu, SheetState } from '@/components/sheet-editing/useSheetMenu'

// The editors of a panorama: tables and chains to decide with, and classifications in layers.

const shared = {
  tag: 'fc-sheet',
  readerTap: 'follows',
  tells: [],
  mentions: false,
  dragsAll: true,
  deleteQuestion: '删除后不可恢复，确定要删除此表吗？',
  lowMenus: ['dan', 'shuang', 'liushui', 'lian'],
  clips: { sheet: 'content', row: 'content', readersLinks: false },
  sheetMenu({ kind, mayEdit }: SheetState) {
    const name = kind === 'lian' ? '思考链' : '表'
    // Without `mayEdit` only copying and the picture are left. A pair gives an entry its own
    // label: for the kind `lian`, copying reads "复制思考链".
    if (!mayEdit) return [['copy', `复制${name}`], 'picture']
    return [
      'kind',
      'import',
      ['copy', `复制${name}`],
      ['paste', `粘贴${name}`],
      ['delete', `删除${name}`],
      'picture',
    ]
  },
} satisfies EditorWays & SheetMenu

export const DecisionEditor = withWays(FlowEditor, {
  ...shared,
  bare: false,
  rings: true,
  cellMenu: false,
  rows: [],
})

/**
 * `links` is spread again inside because a new object would replace the one from `gridsInText`
 * whole. The cell menu is empty for a summary; for a foreign clip only the label of pasting
 * changes, and the other offers pass as they are.
 */
export const LayerEditor = withWays(GridEditor, {
  ...gridsInText,
  ...shared,
  links: { ...gridsInText.links, recommends: true },
  rowMenu: ['add', 'delete', 'move'],
  // A summary belongs to its column, whatever moves in the rows above.
  cellMenu: (state) =>
    (state.isSummary ? [] : gridsInText.cellMenu(state)).map((offer) =>
      state.isForeign && offer[0] === 'paste' ? ['paste', '❒ 粘贴（从其他来源）'] : offer,
    ),
  cut: 'leaves',
  colours:
    '#fff #e2f2fd #d8d8d8 #595959 #c4bd97 #8db3e2 #b8cce4 #e5b9b7 #d7e3bc #ccc1d9 #b7dde8 #fbd5b5 #a5a5a5 #262626 #494429 #5f497a #31859b #e36c09 #c00000 #ffc000 #ffff00 #92d050 #00b050 #00b0f0 #0070c0 #002060 #333'.split(
      ' ',
    ),
})
