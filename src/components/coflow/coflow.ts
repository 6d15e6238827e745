import { withWays } from '@/components/sheet-editing/editorWays'
import FlowEditor from '@/components/sheet-editing/FlowEditor.vue'

/** The editor of tables that people write together, each in cells of their own. */
export default withWays(FlowEditor, {
  tag: 'coflow',
  readerTap: 'told',
  tells: [],
  mentions: false,
  lowMenus: [],
  clips: { sheet: 'shared', row: 'field', readersLinks: false },
  isPlain: true,
  ownerDeletes: true,
  paste: 'texts',
  sheetMenu: ({ isOwner }) =>
    isOwner
      ? [
          ['copy', '复制表'],
          ['paste', '粘贴表'],
          ['delete', '删除表'],
        ]
      : [],
  bare: false,
  cellMenu: false,
  rows: [],
})
