/*
 * Sets up GridEditor under the tag `fc-pro` with one table of settings. The sheet and cell menus
 * are functions, asked when a menu is wanted; the other settings are fixed values.
 */
import { withWays } from '@/components/sheet-editing/editorWays'
import GridEditor from '@/components/sheet-editing/GridEditor.vue'

/** The editor of grids and spirals whose cells are saved one by one. */
export default withWays(GridEditor, {
  tag: 'fc-pro',
  readerTap: 'told',
  tells: ['onTableMove'],
  mentions: true,
  lowMenus: [],
  clips: { sheet: 'field', row: 'field', readersLinks: true },
  rowQuestion: '确认要粘贴行吗？',
  copiesHeads: true,
  sheetMenu({ kind, fromGame }) {
    // A sheet of kind `luoxuan` is offered "circles" in place of "kind", and no import. With
    // `fromGame` its list ends at "read", so nothing in it copies, pastes, moves or deletes the
    // sheet.
    if (kind !== 'luoxuan') {
      return ['kind', 'picture', 'keep', 'read', 'copy', 'paste', 'import', 'up', 'down', 'delete']
    }
    const editing = fromGame ? [] : (['copy', 'paste', 'up', 'down', 'delete'] as const)
    return ['circles', 'picture', 'keep', 'read', ...editing]
  },
  cellMenu: () => [
    'link',
    'copy',
    'paste',
    'cut',
    'delete',
    'insert',
    'exchange',
    'clear',
    'select',
  ],
  links: {
    label: '新建/关联',
    isAsOpen: true,
    choice: { title: '新建/关联', placeholder: '搜索模型', recent: 5, takesAddress: true },
    union: 'games',
  },
  rowMenu: ['addSome', 'deleteSome', 'move', 'copy', 'paste'],
  columnMenu: ['add', 'delete', 'move', 'copy', 'paste'],
  hasVideos: true,
  selects: true,
  cut: 'leaves',
  fullRow: 'refuses',
  smallLayers: 2,
  headsStay: true,
  petals: { least: 2, most: 9, numbered: false },
})
