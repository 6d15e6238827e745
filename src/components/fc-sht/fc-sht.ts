import { withWays } from '@/components/sheet-editing/editorWays'
import GridEditor from '@/components/sheet-editing/GridEditor.vue'

/** The editor of grids and spirals inside a document that is kept whole. */
export default withWays(GridEditor, {
  tag: 'fc-sht',
  readerTap: 'follows',
  asksAi: true,
  mentions: false,
  lowMenus: ['dan', 'shuang', 'luoxuan'],
  clips: { sheet: 'content', row: 'content', readersLinks: false },
  rowQuestion: '确认要粘贴行吗？',
  sheetMenu({ kind, mayEdit, fromGame }) {
    if (!mayEdit) return ['copy', 'picture', 'read']
    const isSpiral = kind === 'luoxuan'
    const last = isSpiral && fromGame ? 'delete' : 'more'
    return [isSpiral ? 'circles' : 'kind', 'picture', 'read', 'copy', 'paste', 'up', 'down', last]
  },
  cellMenu({ isEmpty, holdsCell }) {
    if (isEmpty) return [holdsCell ? ['paste', '❒ 粘贴'] : ['delete', '✖ 删除']]
    return holdsCell
      ? ['link', ['paste', '❒ 粘贴'], ['insert', '↦ 插入'], ['delete', '✖ 删除']]
      : ['link', ['cut', '✂ 剪切'], ['copy', '☾ 复制'], ['delete', '✖ 删除']]
  },
  links: {
    label: '新建思考',
    readers: 'author',
    choice: { recent: 15 },
    union: 'always',
  },
  rowMenu: ['add', 'delete', 'move', 'clips'],
  columnMenu: ['add', 'delete'],
  hasVideos: false,
  selects: false,
  cut: 'closes',
  fullRow: 'widens',
  petals: { least: 2, most: 10, numbered: true },
})
