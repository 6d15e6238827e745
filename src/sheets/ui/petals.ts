// Where the petals of a circle lie, in percent: top, left, height and width, by their number.
const boxes = `15/15/70/70
8/27/29/50 63/27/29/50
8/27/20/50 63/44/24/40 34/5/37/32
13/58/28/26 63/46/25/36 47/6/25/32 10/20/28/32
16/57/25/30 52/61/25/30 72/26/21/30 38/3/23/30 10/20/24/34
16/57/21/30 48/66/20/31 72/44/21/29 65/11/16/31 32/3/20/30 10/20/16/34
17/57/12/30 45/66/16/32 65/59/21/25 75/29/20/24 54/7/20/22 26/7/20/22 10/20/12/34
12/57/16/25 35/76/14/21 56/66/21/26 75/46/15/18 64/23/27/20 48/3/14/23 23/9/19/23 5/30/16/22
9/57/19/21 32/74/15/21 54/66/15/30 72/56/15/18 71/33/26/17 66/12/14/18 40/3/16/22 20/10/17/22 5/34/16/18
9/57/19/21 27/74/15/21 48/66/15/30 67/60/15/30 72/44/26/18 75/23/14/18 55/6/16/22 35/5/17/22 15/12/17/22 5/34/16/18`
  .split('\n')
  .map((line) => line.split(' ').map((box) => box.split('/').map(Number)))

export interface PetalBox {
  readonly top: number
  readonly left: number
  readonly height: number
  readonly width: number
}

export const petalBoxes: readonly (readonly PetalBox[])[] = boxes.map((circle) =>
  circle.map(([top, left, height, width]) => ({ top, left, height, width })),
)

const angleOf = ({ top, left, height, width }: PetalBox) =>
  Math.atan2(top + height / 2 - 50, left + width / 2 - 50)

const point = (radius: number, angle: number) =>
  `${(50 + radius * Math.cos(angle)).toFixed(1)} ${(50 + radius * Math.sin(angle)).toFixed(1)}`

/** The outline of each petal on a field of 100 by 100: it reaches half way to its neighbours. */
export function petalShapes(count: number): string[] {
  const angles = (petalBoxes[count - 1] ?? []).map(angleOf)
  const turn = 2 * Math.PI
  return angles.map((angle) => {
    const others = angles.filter((other) => other !== angle)
    const after = Math.min(turn, ...others.map((other) => (other - angle + turn) % turn)) / 2
    const before = Math.min(turn, ...others.map((other) => (angle - other + turn) % turn)) / 2
    const [from, to] = [angle - before, angle + after - (others.length ? 0 : 0.001)]
    const isWide = to - from > Math.PI ? 1 : 0
    return (
      `M${point(13, from)}L${point(49, from)}A49 49 0 ${isWide} 1 ${point(49, to)}` +
      `L${point(13, to)}A13 13 0 ${isWide} 0 ${point(13, from)}Z`
    )
  })
}
