import { computed, ref } from 'vue'
import { askText, Cancelled } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { windowSize } from '@/platform/system'
import { modeIds } from '@/settings/catalogue'

interface Sizes {
  /** The storage key. */
  key: string
  title: string
  most: number
  /** What is said when it is more. */
  tooBig?: string
  /** How wide they are until somebody chooses, in px. */
  usual: () => number
}

const LEAST = 200

/** How wide the circles of one kind are on this phone, and a dialog that sets it. */
function chosenSize({ key, title, most, tooBig, usual }: Sizes) {
  const chosen = ref(Math.round(Number(getStorage(key))))
  const width = computed(() => chosen.value || Math.round(usual()))

  async function choose() {
    try {
      const check = (text: string) => {
        const size = Math.round(Number(text))
        if (tooBig && size > most) return tooBig
        return size >= LEAST && size <= most ? undefined : `请输入${LEAST}到${most}之间的数字`
      }
      chosen.value = Math.round(Number(await askText({ title, value: String(width.value), check })))
      setStorage(key, chosen.value)
    } catch (error) {
      if (!(error instanceof Cancelled)) throw error
    }
  }
  return { width, choose }
}

/** Of spirals: a phone also shows the edge of the next circle, so that people find it. */
const spiral = {
  title: '设置螺旋圈大小',
  most: 1200,
  usual: () => Math.min(350, Math.max(300, windowSize.width - 76)),
}
const spiralCircle = chosenSize({ key: 'circleWidth', ...spiral })
const zeroCircle = chosenSize({ key: 'circleWidthzero', ...spiral })
/** 归零 has a size of its own. */
export const spiralSize = (modeId: unknown) =>
  Number(modeId) === modeIds.zero.whole ? zeroCircle : spiralCircle

/** Of sheets that lie in circles: the square inside is as wide as the phone. */
const asWideAsPhone = {
  most: 1150,
  tooBig: '不能大于1150',
  usual: () => {
    const { width, height } = windowSize
    // A phone on its side is too low for a whole circle.
    return Math.min(1100, width > height ? Math.max(500, height - 180) : width / 0.7)
  },
}
export const sheetCircle = chosenSize({
  key: 'coGameLianWidth',
  title: '设置能量圈大小',
  ...asWideAsPhone,
})
export const chainCircle = chosenSize({
  key: 'gameLianWidth',
  title: '设置圈大小',
  ...asWideAsPhone,
})
