interface Size {
  width: number
  height: number
}

const EDGE = 80
const LEAST = 700

/** How large a picture grows and where it lies; one larger than the window can be moved about. */
export function promoBox(window: Size, picture: Size): Size & { left: number; top: number } {
  const ratio = picture.width / picture.height
  const fitting = Math.min(window.width - EDGE, (window.height - EDGE) * ratio)
  const width = Math.max(LEAST, fitting)
  const height = width / ratio
  return {
    width,
    height,
    left: Math.max(20, (window.width - width) / 2),
    top: Math.max(20, (window.height - height) / 2),
  }
}
