/*
 * Sets up GridEditor under the tag `fc-sht`, starting from the settings in `gridsInText`. Those
 * written after the spread replace the ones of the same name, so the order has to stay.
 */
import { withWays } from '@/components/sheet-editing/editorWays'
import GridEditor from '@/components/sheet-editing/GridEditor.vue'
import { gridsInText } from '@/components/sheet-editing/gridsInText'

/** The editor of grids and spirals inside a document that is kept whole. */
export default withWays(GridEditor, {
  ...gridsInText,
  tag: 'fc-sht',
  tells: ['onTableMove', 'onAskAi'],
  lowMenus: ['dan', 'shuang', 'luoxuan'],
  deleteQuestion: '删除后不可恢复，确定要删除此表吗？',
  rowQuestion: '确认要粘贴行吗？',
  sheetMenu({ kind, mayEdit, fromGame }) {
    if (!mayEdit) return ['copy', 'picture', 'read']
    const isSpiral = kind === 'luoxuan'
    // Only a spiral in a game ends with "delete"; every other sheet that may be edited ends with
    // "more".
    const last = isSpiral && fromGame ? 'delete' : 'more'
    return [isSpiral ? 'circles' : 'kind', 'picture', 'read', 'copy', 'paste', 'up', 'down', last]
  },
  rowMenu: ['add', 'delete', 'move', 'copy', 'paste'],
  cut: 'closes',
  importColour: '#ddebf7',
})
