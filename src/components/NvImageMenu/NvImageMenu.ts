import { Cancelled, dialogState, showIconPanel, type IconItem } from '@/platform/dialogs'

export type ImageMenuEvent = { event: 'clickMenu'; index: number } | { event: 'clickMask' }

const placeholder: IconItem = { img: '/static/sharemenu/wechatfriend.png', text: '图标文字' }

/** A panel of pictures at the bottom of the screen, such as the ways to share. One is open at a time. */
export class NvImageMenu {
  isShow = false

  /** The cancel strip closes without calling back. */
  show(
    { list = [placeholder], cancelText = '取消' }: { list?: IconItem[]; cancelText?: string },
    callback: (event: ImageMenuEvent) => void,
  ) {
    this.isShow = true
    showIconPanel(list.slice(0, 8), cancelText)
      .finally(() => (this.isShow = false))
      .then(
        (index) => callback({ event: 'clickMenu', index }),
        (reason: unknown) => {
          if (reason instanceof Cancelled && reason.how === 'mask') callback({ event: 'clickMask' })
        },
      )
  }

  hide() {
    if (this.isShow) dialogState.asked?.cancel()
  }
}
