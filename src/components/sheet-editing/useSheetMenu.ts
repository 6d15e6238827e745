import type { MenuItem } from '@/components/contextmenu/menuItem'
import { mayDelete, menuItem, tell, type Act, type SheetEditor } from './sheetEditor'
import type { useSheetClipboard } from './useSheetClipboard'
import type { EditorProps } from './useSheetEditor'
import type { SheetFrame } from './useSheetFrame'

/** The entries that the menus of all sheets share, in two parts: others come before and between them. */
export function useSheetMenu(
  props: EditorProps,
  editor: SheetEditor,
  { picture, reading }: SheetFrame,
  { copyBiao, pasteBiao }: ReturnType<typeof useSheetClipboard>,
  move: (way: 'up' | 'down') => void,
) {
  async function delBiao() {
    const { title } = editor.sheet()
    if (await mayDelete()) tell(await editor.store().replace(title.key, null), '已删除')
  }

  function savePicture() {
    const { thinkId, thinkTitle, audio } = props.param
    return picture.make({ thinkId: `${thinkId}-sp-${props.sheet.title.key}`, thinkTitle, audio })
  }

  return {
    reading: (): MenuItem<Act>[] => [
      menuItem('导出为图片', 's-tupian', () => picture.make()),
      menuItem('保存图片', 's-tupian', savePicture),
      menuItem('朗读', 'audiostart', reading.readSheet),
    ],
    /** `imports` are further ways to bring content in. */
    editing(imports: MenuItem<Act>[] = []): MenuItem<Act>[] {
      const copying = menuItem('复制', 'copy1', copyBiao)
      if (!props.param.editEnable) return [copying]
      return [
        copying,
        menuItem('粘贴', 'paste', pasteBiao),
        ...imports,
        menuItem('上移', 'up1', () => move('up')),
        menuItem('下移', 'down1', () => move('down')),
        menuItem('删除', 'del1', delBiao),
      ]
    },
  }
}
