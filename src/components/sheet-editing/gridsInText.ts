/*
 * Holds the ways and menus that several grid editors can spread into their own settings. It is
 * checked as a partial record, so an editor still has to add what is left out, while the literal
 * values keep their exact types.
 */
import type { GridWays } from './editorWays'
import type { GridMenus } from './useGridMenus'

/** What the editors of grids have in common whose document is kept whole in its article's text. */
export const gridsInText = {
  readerTap: 'follows',
  mentions: false,
  clips: { sheet: 'content', row: 'content', readersLinks: false },
  // With a cell kept, paste and insert take the place of cut and copy.
  cellMenu({ isEmpty, holdsCell }) {
    if (isEmpty) return [holdsCell ? ['paste', '❒ 粘贴'] : ['delete', '✖ 删除']]
    return holdsCell
      ? ['link', ['paste', '❒ 粘贴'], ['insert', '↦ 插入'], ['delete', '✖ 删除']]
      : ['link', ['cut', '✂ 剪切'], ['copy', '☾ 复制'], ['delete', '✖ 删除']]
  },
  links: { label: '新建思考', isAsOpen: false, choice: { recent: 15 }, union: 'always' },
  columnMenu: ['add', 'delete'],
  copiesHeads: false,
  hasVideos: false,
  selects: false,
  fullRow: 'widens',
  smallLayers: 3,
  headsStay: false,
  petals: { least: 2, most: 10, numbered: true },
} satisfies Partial<GridWays & GridMenus>
