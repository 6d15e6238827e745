import { withWays } from '@/components/sheet-editing/editorWays'
import FlowEditor from '@/components/sheet-editing/FlowEditor.vue'

/** The editor of flow sheets and chains whose cells are saved one by one. */
export default withWays(FlowEditor, {
  tag: 'ls-pro',
  readerTap: 'told',
  tells: ['onTableMove', 'onAskAi', 'onOpenRuler', 'onTapKeywordMap'],
  mentions: true,
  lowMenus: ['lian'],
  clips: { sheet: 'field', row: 'content', readersLinks: true },
  sheetMenu: () => ['look', 'picture', 'keep', 'read', 'copy', 'paste', 'up', 'down', 'delete'],
  bare: false,
  cellMenu: true,
  rows: ['heads', 'flows', 'summaries'],
})
