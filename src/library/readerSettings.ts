/*
 * Holds the reader's font size, line height and theme in one reactive object, filled from storage
 * when the module loads. A watcher per field writes later changes back under the field's own key.
 */
import { reactive, watch } from 'vue'
import { getStorage, setStorage } from '@/platform/storage'
import { isTheme, type ThemeName } from './themes'

export const fontSizes = { least: 12, most: 40, step: 2 }
export const lineHeights = [1.5, 2, 2.5]

const keys = {
  fontSize: 'PLR_READER_FONT_SIZE',
  lineHeight: 'PLR_READER_LINE_HEIGHT',
  theme: 'PLR_READER_THEME',
} as const

const storedTheme = getStorage<string>(keys.theme)

/** How this phone shows whatever is read. */
export const readerSettings = reactive({
  fontSize: Number(getStorage(keys.fontSize)) || 16,
  lineHeight: Number(getStorage(keys.lineHeight)) || 1.5,
  theme: (isTheme(storedTheme) ? storedTheme : 'paper') as ThemeName,
})

for (const name of ['fontSize', 'lineHeight', 'theme'] as const) {
  watch(
    () => readerSettings[name],
    (value) => setStorage(keys[name], value),
  )
}

export function changeFontSize(by: -1 | 1) {
  const { least, most, step } = fontSizes
  // At 40 a step up gives 42, which the bounds bring back to 40; at 12 a step down gives 10 and
  // ends at 12.
  const size = readerSettings.fontSize + by * step
  readerSettings.fontSize = Math.min(most, Math.max(least, size))
}
