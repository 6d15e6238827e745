import { withWays } from '@/components/sheet-editing/editorWays'
import FlowEditor from '@/components/sheet-editing/FlowEditor.vue'

/** The editor of a writing: one long text, with more formats than a table needs. */
export default withWays(FlowEditor, {
  tag: 'san-sht',
  readerTap: 'told',
  refusal: '他人内容不可编辑',
  tells: ['onAskAi', 'onOpenRuler'],
  mentions: false,
  lowMenus: [],
  clips: { sheet: 'content', row: 'content', readersLinks: false },
  pictures: { isFree: true, height: 151 },
  sheetMenu: () => [],
  bare: true,
  writes: true,
  cellMenu: false,
  rows: [],
})
