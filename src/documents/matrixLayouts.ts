/** A text's place in the picture, whose sides are 750 long: `x` and `y` are its middle. */
export interface Slot {
  /**
   * Half of the width lies on either side: a slot at 675 that is 140 wide ends at 745, just inside
   * the picture.
   */
  readonly x: number
  readonly y: number
  readonly width: number
  /**
   * Together with the line height this tells how tall the slot is: four lines of 25 take 100, half
   * of it above `y`.
   */
  readonly lines: number
  /** Longer texts are cut there, in characters. */
  readonly longest?: number
}

/**
 * The places for one number of sheets. They are fixed numbers, which don't follow `size` or
 * `lineHeight`: whoever changes one of these has to check each slot for overlaps again.
 */
export interface MatrixLayout {
  readonly size: number
  readonly lineHeight: number
  /**
   * Not always the middle of the picture: with a single sheet it moves down to 480, as the inner
   * line above it reaches to about 345.
   */
  readonly centre: Slot
  /** For each sheet its first line, at the edge, and its second, towards the middle. */
  readonly sheets: readonly (readonly [outer: Slot, inner: Slot])[]
}

/**
 * Without `longest` the slot sets no limit of its own. Where there is one, it goes with the room:
 * a width of 60 has space for three signs of 18, and twelve lines of them make 36.
 */
const at = (x: number, y: number, width: number, lines: number, longest?: number): Slot => ({
  x,
  y,
  width,
  lines,
  longest,
})

/**
 * Sheets are given in their order, each as a pair with the outer slot first. The layout for nine
 * doesn't use this, since it needs a smaller size and line height.
 */
const layout = (centre: Slot, ...sheets: [Slot, Slot][]): MatrixLayout => ({
  size: 18,
  lineHeight: 25,
  centre,
  sheets,
})

/**
 * Covers 275 to 475 across and, with lines of 25, 325 to 425 down; inner slots have to stay
 * outside of that.
 */
const centre = at(375, 375, 200, 4)
/**
 * For two and three sheets: half as wide but six lines tall, from 300 to 450, which leaves more
 * room at the sides.
 */
const narrowCentre = at(375, 375, 100, 6)

/** One for each number of sheets, from one to nine. They stand clockwise around the title. */
export const matrixLayouts: readonly MatrixLayout[] = [
  layout(at(375, 480, 180, 9), [at(375, 40, 300, 2), at(375, 232, 180, 9)]),
  layout(
    narrowCentre,
    [at(375, 30, 300, 2, 34), at(375, 160, 180, 4, 40)],
    [at(375, 715, 300, 2, 34), at(375, 608, 180, 3, 30)],
  ),
  layout(
    narrowCentre,
    [at(66, 300, 110, 6, 40), at(235, 300, 60, 9, 26)],
    [at(684, 300, 110, 6, 40), at(515, 300, 60, 9, 26)],
    [at(375, 678, 300, 3, 51), at(375, 538, 300, 3, 51)],
  ),
  layout(
    centre,
    [at(375, 52, 200, 3, 33), at(375, 190, 200, 4, 44)],
    [at(710, 375, 60, 12, 36), at(570, 375, 80, 12, 30)],
    [at(375, 685, 200, 2, 22), at(375, 568, 200, 3, 33)],
    [at(40, 375, 60, 12, 36), at(180, 375, 80, 12, 30)],
  ),
  layout(
    centre,
    [at(106, 102, 200, 3, 33), at(270, 220, 160, 4, 32)],
    [at(650, 102, 180, 3), at(480, 220, 160, 4, 32)],
    [at(704, 524, 80, 7), at(565, 475, 160, 4, 32)],
    [at(375, 688, 300, 3, 48), at(375, 540, 180, 4, 40)],
    [at(46, 524, 80, 7), at(185, 475, 160, 4, 32)],
  ),
  layout(
    centre,
    [at(55, 180, 100, 6, 33), at(205, 262, 160, 4, 31)],
    [at(375, 30, 200, 2, 37), at(375, 165, 160, 4, 28)],
    [at(690, 180, 100, 6), at(545, 262, 160, 4, 31)],
    [at(690, 591, 100, 6), at(550, 482, 160, 4, 31)],
    [at(375, 675, 200, 2, 37), at(375, 530, 160, 4, 31)],
    [at(55, 591, 100, 6), at(200, 482, 160, 4, 32)],
  ),
  layout(
    centre,
    [at(150, 52, 200, 3, 33), at(290, 200, 140, 4, 32)],
    [at(620, 52, 200, 3), at(460, 200, 140, 4, 32)],
    [at(710, 330, 60, 6, 30), at(555, 320, 140, 4, 30)],
    [at(700, 591, 100, 6), at(552, 467, 140, 4, 30)],
    [at(375, 685, 200, 2, 37), at(375, 540, 140, 4, 32)],
    [at(55, 591, 100, 6), at(198, 467, 140, 4, 32)],
    [at(40, 330, 60, 6, 30), at(195, 320, 140, 4, 30)],
  ),
  layout(
    centre,
    [at(85, 132, 160, 3, 33), at(240, 230, 120, 4, 31)],
    [at(375, 30, 200, 2, 37), at(375, 165, 120, 4, 28)],
    [at(675, 132, 140, 3), at(510, 230, 120, 4, 31)],
    [at(710, 375, 60, 8, 33), at(565, 375, 100, 5, 44)],
    [at(675, 616, 140, 4), at(510, 520, 120, 4, 31)],
    [at(375, 680, 200, 2, 37), at(375, 535, 120, 4, 31)],
    [at(85, 616, 140, 4), at(240, 520, 120, 4, 32)],
    [at(45, 375, 60, 8, 33), at(195, 375, 100, 5, 44)],
  ),
  {
    size: 16,
    lineHeight: 22,
    centre,
    sheets: [
      [at(220, 48, 200, 3, 33), at(310, 195, 100, 4, 32)],
      [at(530, 48, 200, 3), at(440, 195, 100, 4, 32)],
      [at(690, 271, 100, 6, 34), at(540, 280, 100, 4, 30)],
      [at(705, 451, 70, 6), at(565, 405, 100, 4, 30)],
      [at(655, 614, 160, 4), at(500, 510, 100, 4, 30)],
      [at(375, 662, 200, 2, 37), at(375, 529, 100, 4, 32)],
      [at(105, 636, 100, 6), at(250, 510, 100, 4, 32)],
      [at(45, 451, 70, 6), at(185, 405, 100, 4, 32)],
      [at(60, 271, 100, 6, 30), at(210, 280, 100, 4, 30)],
    ],
  },
]
