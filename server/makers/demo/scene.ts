/*
 * Paints a landscape from a text: sky, light, stars, three hills and up to three figures that its
 * words name. Two tables pair patterns with colours and with drawing functions, and drawScene
 * picks from both. Whatever is painted later covers what came before, so the order of calls is the
 * order of depth. Positions and sizes are fractions, with y growing downward and x running up to
 * the canvas's breadth. The variation comes from one chance made from the text, so a call to it
 * put in between gives all later shapes other draws.
 */
import { Canvas, type Colour, type Point } from './canvas.ts'
import { chanceOf } from './chance.ts'

interface Air {
  top: Colour
  bottom: Colour
  /**
   * Paints the large disc in the sky and the small stars alike.
   */
  light: Colour
  /** Three hills from far to near. */
  hills: [Colour, Colour, Colour]
}

/** The words that call for an air stand before it; without any, the whole text decides. */
const airs: [words: RegExp, air: Air][] = [
  [
    /夜|星|月亮|晚安|梦/,
    {
      top: [24, 30, 66],
      bottom: [92, 92, 150],
      light: [255, 244, 214],
      hills: [
        [62, 66, 116],
        [44, 47, 90],
        [28, 30, 62],
      ],
    },
  ],
  [
    /日落|夕阳|晚霞|黄昏|秋/,
    {
      top: [255, 176, 124],
      bottom: [255, 232, 200],
      light: [255, 118, 86],
      hills: [
        [214, 150, 130],
        [160, 102, 104],
        [96, 62, 82],
      ],
    },
  ],
  [
    /雪|冬|冰/,
    {
      top: [186, 208, 228],
      bottom: [240, 246, 250],
      light: [255, 252, 236],
      hills: [
        [214, 226, 236],
        [228, 236, 243],
        [248, 251, 253],
      ],
    },
  ],
  [
    /春|花|草|森林|树/,
    {
      top: [168, 216, 226],
      bottom: [244, 250, 236],
      light: [255, 226, 134],
      hills: [
        [176, 214, 170],
        [124, 184, 130],
        [76, 140, 96],
      ],
    },
  ],
  [
    /./s,
    {
      top: [150, 198, 238],
      bottom: [238, 246, 252],
      light: [255, 222, 120],
      hills: [
        [168, 200, 204],
        [112, 164, 160],
        [58, 112, 110],
      ],
    },
  ],
]

const ink: Colour = [52, 50, 62]
const cream: Colour = [255, 248, 234]
const clay: Colour = [214, 108, 82]
const leaf: Colour = [64, 132, 92]
const wood: Colour = [126, 88, 66]
const sky: Colour = [94, 150, 206]
const gold: Colour = [244, 188, 86]

/** Draws a figure whose foot stands at x, y, about as high as `size`. */
type Figure = (canvas: Canvas, x: number, y: number, size: number) => void

/**
 * Lets a figure give its corners as right and up from its foot, in units of its size, and turns
 * them into canvas positions. With x 1, y 0.9 and size 0.3, the corner [-0.5, 0.48] lands at 0.85,
 * 0.756.
 */
const shape =
  (canvas: Canvas, x: number, y: number, size: number) => (colour: Colour, points: Point[]) =>
    canvas.polygon(
      points.map(([right, up]) => [x + right * size, y - up * size]),
      colour,
    )

/**
 * The order of the rows counts: drawScene keeps the first three that match, and sets them from
 * left to right in this order, not in that of the text. So 树 before 猫 in a text still puts the cat
 * left of the tree. The patterns have no g flag, so test remembers nothing between texts.
 */
const figures: [words: RegExp, draw: Figure][] = [
  [
    /猫/,
    (canvas, x, y, size) => {
      const draw = shape(canvas, x, y, size)
      canvas.ellipse(x, y - size * 0.28, size * 0.26, size * 0.3, ink)
      draw(ink, [
        [-0.24, 0.72],
        [-0.22, 1],
        [-0.06, 0.82],
        [0.06, 0.82],
        [0.22, 1],
        [0.24, 0.72],
      ])
      canvas.ellipse(x, y - size * 0.68, size * 0.25, size * 0.2, ink)
      for (const side of [-1, 1]) {
        canvas.ellipse(x + side * size * 0.1, y - size * 0.7, size * 0.05, size * 0.06, gold)
        // The pupil has to follow the gold eye it lies on.
        canvas.ellipse(x + side * size * 0.1, y - size * 0.7, size * 0.015, size * 0.05, ink)
      }
      canvas.ellipse(x + size * 0.36, y - size * 0.08, size * 0.2, size * 0.06, ink)
    },
  ],
  [
    /狗/,
    (canvas, x, y, size) => {
      canvas.ellipse(x, y - size * 0.28, size * 0.26, size * 0.3, wood)
      canvas.ellipse(x, y - size * 0.7, size * 0.24, size * 0.22, wood)
      for (const side of [-1, 1]) {
        canvas.ellipse(x + side * size * 0.24, y - size * 0.66, size * 0.08, size * 0.2, ink)
        canvas.circle(x + side * size * 0.09, y - size * 0.74, size * 0.03, ink)
      }
      canvas.ellipse(x, y - size * 0.6, size * 0.1, size * 0.08, cream)
      canvas.circle(x, y - size * 0.63, size * 0.04, ink)
    },
  ],
  [
    /书|读|学/,
    (canvas, x, y, size) => {
      // An open book is wide for its height, so it is drawn at 0.8 of the size.
      const draw = shape(canvas, x, y, size * 0.8)
      draw(clay, [
        [-0.5, 0.06],
        [-0.5, 0.46],
        [0, 0.36],
        [0.5, 0.46],
        [0.5, 0.06],
        [0, -0.04],
      ])
      // Both pages share the spine at 0 and are mirrored by side. They end at 0.45, so that the
      // cover, which goes to 0.5, shows as a rim.
      for (const side of [-1, 1]) {
        draw(cream, [
          [0, 0.01],
          [0, 0.41],
          [side * 0.45, 0.5],
          [side * 0.45, 0.1],
        ])
      }
    },
  ],
  [
    /人|孩|妈|爸|女|男|朋友|老师|我/,
    (canvas, x, y, size) => {
      const draw = shape(canvas, x, y, size)
      draw(clay, [
        [-0.22, 0],
        [-0.1, 0.66],
        [0.1, 0.66],
        [0.22, 0],
      ])
      canvas.circle(x, y - size * 0.8, size * 0.15, [244, 208, 180])
      canvas.ellipse(x, y - size * 0.88, size * 0.16, size * 0.1, ink)
    },
  ],
  [
    /树|森林|林/,
    (canvas, x, y, size) => {
      shape(
        canvas,
        x,
        y,
        size,
      )(wood, [
        [-0.05, 0],
        [-0.04, 0.6],
        [0.04, 0.6],
        [0.05, 0],
      ])
      // The lower circles reach down to 0.42 and so hide the top of the trunk, which ends at 0.6.
      canvas.circle(x - size * 0.15, y - size * 0.62, size * 0.2, leaf)
      canvas.circle(x + size * 0.15, y - size * 0.62, size * 0.2, leaf)
      canvas.circle(x, y - size * 0.82, size * 0.22, leaf)
    },
  ],
  [
    /房|家|屋|村/,
    (canvas, x, y, size) => {
      const draw = shape(canvas, x, y, size)
      draw(cream, [
        [-0.4, 0],
        [-0.4, 0.5],
        [0.4, 0.5],
        [0.4, 0],
      ])
      // The roof begins at 0.48, a little below the top of the walls at 0.5, so no gap opens
      // between them.
      draw(clay, [
        [-0.5, 0.48],
        [0, 0.9],
        [0.5, 0.48],
      ])
      draw(wood, [
        [-0.08, 0],
        [-0.08, 0.28],
        [0.08, 0.28],
        [0.08, 0],
      ])
      canvas.circle(x + size * 0.24, y - size * 0.3, size * 0.07, gold)
    },
  ],
  [
    /船|海|湖|江|河/,
    (canvas, x, y, size) => {
      const draw = shape(canvas, x, y, size)
      draw(wood, [
        [-0.45, 0.2],
        [-0.3, 0],
        [0.3, 0],
        [0.45, 0.2],
      ])
      draw(cream, [
        [0, 0.24],
        [0, 0.95],
        [0.36, 0.28],
      ])
      // The sails stand 0.04 apart, and that gap stands for the mast.
      draw(sky, [
        [-0.04, 0.28],
        [-0.04, 0.8],
        [-0.3, 0.28],
      ])
    },
  ],
  [
    /花/,
    (canvas, x, y, size) => {
      shape(
        canvas,
        x,
        y,
        size,
      )(leaf, [
        [-0.02, 0],
        [-0.02, 0.6],
        [0.02, 0.6],
        [0.02, 0],
      ])
      // Six petals, 60 degrees apart, lie 0.14 from the middle and hence 0.14 from each other.
      // With a radius of 0.1 neighbours overlap, and the hole of 0.04 they leave is covered by the
      // gold circle, which must come last.
      for (let petal = 0; petal < 6; petal += 1) {
        const turn = (petal / 6) * 2 * Math.PI
        const [right, down] = [Math.cos(turn) * 0.14, Math.sin(turn) * 0.14]
        canvas.circle(x + right * size, y - size * 0.7 + down * size, size * 0.1, [238, 132, 150])
      }
      canvas.circle(x, y - size * 0.7, size * 0.09, gold)
    },
  ],
  [
    /茶|咖啡|杯|早餐/,
    (canvas, x, y, size) => {
      // The handle is a ring made of two circles; its hole is painted green, not cut out. The cup
      // is drawn afterwards, so that it covers the ring's inner side.
      canvas.circle(x + size * 0.3, y - size * 0.28, size * 0.14, cream)
      canvas.circle(x + size * 0.3, y - size * 0.28, size * 0.08, leaf)
      shape(
        canvas,
        x,
        y,
        size,
      )(cream, [
        [-0.3, 0.5],
        [-0.22, 0],
        [0.22, 0],
        [0.3, 0.5],
      ])
      canvas.ellipse(x, y - size * 0.5, size * 0.3, size * 0.06, wood)
    },
  ],
  [
    /心|爱|谢/,
    (canvas, x, y, size) => {
      // Two circles make the upper bows, and the polygon fills the space between them and runs
      // down to the tip.
      for (const side of [-1, 1]) {
        canvas.circle(x + side * size * 0.17, y - size * 0.62, size * 0.2, clay)
      }
      shape(
        canvas,
        x,
        y,
        size,
      )(clay, [
        [-0.35, 0.54],
        [0, 0.1],
        [0.35, 0.54],
        [0, 0.66],
      ])
    },
  ],
]

/** The quiet picture that a text calls for. Whatever it says, another text gets another picture. */
export function drawScene(text: string, width: number, height: number): Canvas {
  const canvas = new Canvas(width, height)
  const chance = chanceOf(text)
  const { breadth } = canvas
  // The first row that matches wins, so a text with both 夜 and 雪 gets the night. The last pattern
  // takes any character, even a line break, but it needs one: the text must not be empty.
  const { top, bottom, light, hills } = airs.find(([words]) => words.test(text))![1]
  const warmth = chance() * 24 - 12
  // Only ever takes colour away, so no value rises above its table entry. With chance between 0
  // and 1, a warmth of 12 lowers blue by 12, and one of -12 lowers red by 12.
  canvas.shade([top[0] + Math.min(0, warmth), top[1], top[2] + Math.min(0, -warmth)], bottom)
  canvas.circle(breadth * (0.15 + chance() * 0.7), 0.14 + chance() * 0.16, 0.07, light)
  for (let star = 0; star < 14; star += 1) {
    canvas.circle(chance() * breadth, chance() * 0.5, 0.002 + chance() * 0.003, light)
  }
  // From far to near, as nearer hills cover farther ones. The crests lie around 0.56, 0.69 and
  // 0.82 and sway by at most 0.064 each way. Two neighbours together use 0.128 of the 0.13 between
  // them, so they never cross; larger waves would need wider steps.
  hills.forEach((colour, hill) => {
    const [turn, slope, wave] = [chance() * 6, chance() * 2 + 2 + hill, chance() * 4 + 6]
    const crest = (x: number) =>
      0.56 + hill * 0.13 + Math.sin(x * slope + turn) * 0.05 + Math.sin(x * wave + turn) * 0.014
    canvas.ground(crest, colour)
  })
  const named = figures.filter(([words]) => words.test(text)).slice(0, 3)
  // The 0.7 leaves air between neighbours: three figures on a breadth of 0.6 get 0.14 each. The 1
  // keeps the division sound when no figure is named.
  const size = Math.min(0.34, (breadth / Math.max(1, named.length)) * 0.7)
  named.forEach(([, draw], at) => {
    // Each figure gets the middle of an equal share of the breadth, two of them a quarter and
    // three quarters, and strays from it by at most 0.15 of its size.
    const x = ((at + 0.5) / named.length) * breadth + (chance() - 0.5) * size * 0.3
    draw(canvas, x, 0.88 + chance() * 0.05, size)
  })
  return canvas
}
