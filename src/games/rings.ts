// Rings of equal sectors around the origin, as paths of a drawing. Angles are degrees, counted against
// the clock from three o'clock; sectors follow each other with the clock.

export interface Sector {
  readonly from: number
  readonly to: number
}

export const sectorsOf = (count: number, start: number): Sector[] =>
  Array.from({ length: count }, (_, at) => ({
    from: start - (360 / count) * at,
    to: start - (360 / count) * (at + 1),
  }))

const round = (value: number) => Math.round(value * 100) / 100

function point(angle: number, radius: number): string {
  const turn = (angle * Math.PI) / 180
  return `${round(radius * Math.cos(turn))} ${round(-radius * Math.sin(turn))}`
}

/** The outline between two radii. A whole ring is drawn as two halves, as an arc can't end where it began. */
export function sectorPath({ from, to }: Sector, inner: number, outer: number): string {
  if (from - to >= 360) {
    const half = from - 180
    return `${sectorPath({ from, to: half }, inner, outer)}${sectorPath({ from: half, to }, inner, outer)}`
  }
  const isLarge = from - to > 180 ? 1 : 0
  const back = inner
    ? `L${point(to, inner)}A${inner} ${inner} 0 ${isLarge} 0 ${point(from, inner)}`
    : 'L0 0'
  return `M${point(from, outer)}A${outer} ${outer} 0 ${isLarge} 1 ${point(to, outer)}${back}Z`
}

const isBelow = ({ from, to }: Sector) => Math.sin(((from + to) * Math.PI) / 360) < -0.01

/**
 * Lines for the texts in a sector, one below the other around the middle of the ring. They run along
 * the circle, in the lower half against the clock, so that no text stands on its head.
 */
export function textLines(sector: Sector, radius: number, count: number, height: number): string[] {
  // A whole ring has its text at the side that its middle faces.
  const cut = sector.from - sector.to >= 360 ? 90 : 0
  const [from, to] = [sector.from - cut, sector.to + cut]
  const isLower = isBelow(sector)
  const isLarge = from - to > 180 ? 1 : 0
  return Array.from({ length: count }, (_, at) => {
    const down = (at - (count - 1) / 2) * height
    const line = round(isLower ? radius + down : radius - down)
    const [first, last, turn] = isLower ? [to, from, 0] : [from, to, 1]
    return `M${point(first, line)}A${line} ${line} 0 ${isLarge} ${turn} ${point(last, line)}`
  })
}
