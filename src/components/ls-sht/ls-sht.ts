import { withWays } from '@/components/sheet-editing/editorWays'
import FlowEditor from '@/components/sheet-editing/FlowEditor.vue'

/** The editor of flow sheets and chains inside a document that is kept whole. */
export default withWays(FlowEditor, {
  tag: 'ls-sht',
  readerTap: 'follows',
  tells: ['onTableMove', 'onAskAi', 'onOpenRuler', 'onTapKeywordMap'],
  mentions: false,
  lowMenus: ['liushui', 'lian'],
  clips: { sheet: 'content', row: 'content', readersLinks: false },
  sheetMenu({ kind, mayEdit }) {
    if (mayEdit) return ['look', 'picture', 'read', 'copy', 'paste', 'up', 'down', 'delete']
    return kind === 'lian' ? ['look', 'copy', 'picture', 'read'] : ['copy']
  },
  paste: 'words',
  bare: false,
  cellMenu: false,
  rows: ['summaries'],
})
