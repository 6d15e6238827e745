import { nextTick, ref, type Ref } from 'vue'
import { hideLoading, previewPictures, showLoading, toast } from '@/platform/dialogs'
import { rememberPlace } from '@/platform/pages'
import { windowSize } from '@/platform/system'
import { savePic, type PictureOf } from '@/records/savePic'

// Phones draw no bigger picture than this.
const MOST_PIXELS = 16_000_000
// A picture that isn't ready by then comes out white.
const LONGEST = 180_000

/** A page shows pictures of other sites but can't fetch them: those that allow it are drawn anew. */
async function foreignPicture(url: string): Promise<string | false> {
  if (new URL(url, location.href).origin === location.origin) return false
  const picture = new Image()
  picture.crossOrigin = 'anonymous'
  picture.src = url
  try {
    await picture.decode()
  } catch {
    return false
  }
  const canvas = document.createElement('canvas')
  canvas.width = picture.naturalWidth
  canvas.height = picture.naturalHeight
  canvas.getContext('2d')!.drawImage(picture, 0, 0)
  return canvas.toDataURL()
}

/**
 * Makes a picture of a whole sheet, also of what lies beyond the screen. While `isDrawing`, the editor
 * draws a second, complete sheet into `stage`, so that the one in use stays as it is.
 */
export function useSheetPicture(stage: Readonly<Ref<HTMLElement | null>>) {
  const isDrawing = ref(false)

  async function draw(): Promise<File | null> {
    isDrawing.value = true
    // Nobody presses long with a mouse.
    const isPhone = windowSize.width < 1.3 * windowSize.height
    showLoading(isPhone ? '图片生成后，长按可保存图片' : '图片生成中...')
    try {
      const [{ domToBlob }] = await Promise.all([import('modern-screenshot'), nextTick()])
      const sheet = stage.value!
      const size = sheet.offsetWidth * sheet.offsetHeight
      const scale = Math.min(2, Math.sqrt(MOST_PIXELS / size))
      // Variables are already in the values; copied with every cell, they make a long sheet endless.
      const looks = [...getComputedStyle(sheet)].filter((name) => !name.startsWith('--'))
      const picture = await domToBlob(sheet, {
        scale,
        backgroundColor: '#fff',
        includeStyleProperties: looks,
        timeout: LONGEST,
        fetchFn: foreignPicture,
      })
      return new File([picture], '表格.png', { type: picture.type })
    } catch (error) {
      console.warn('A sheet could not be drawn', error)
      return null
    } finally {
      isDrawing.value = false
      hideLoading()
    }
  }

  /** Shows the picture; with `record` it is stored among the person's pictures before. */
  async function make(record?: PictureOf) {
    if (isDrawing.value) return
    const isHere = rememberPlace()
    const picture = await draw()
    if (!picture) return toast('图片没有生成，请重试', { icon: 'fail' })
    if (record && !(await savePic(picture, record))) return
    if (isHere()) previewPictures([URL.createObjectURL(picture)])
  }

  return { isDrawing, make }
}
