// npx tsx scripts/pictures.ts [part of a path]
// Draws every picture under public/static from the tables below: one family of lines and tints.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { openBrowser } from '../e2e/stand'
import { linesOf } from '../src/records/hexagrams'
import { icons } from '../src/ui/icons'
import { coachPictures } from './coachPictures'
import { covers, faces } from './covers'
import { gamePictures } from './gamePictures'
import { energyPictures } from './energyPictures'
import { goodsPictures } from './goodsPictures'
import { mascots } from './mascots'

/**
 * The colour icon() falls back on when a table names none.
 */
const grey = '#606266'
const light = '#909399'
/**
 * Has to stand above tints, which reads it for blue.
 */
const accent = '#3277fa'
const red = '#e5484d'

/** Soft grounds with the line colour that reads well on them. */
const tints = {
  blue: ['#eaf1ff', accent],
  green: ['#e6f5ee', '#27916a'],
  sand: ['#fdf2e2', '#bd7420'],
  lilac: ['#f0ecfa', '#7459cc'],
  rose: ['#fdecef', '#cf4f73'],
} as const
/**
 * In each pair index 0 is the ground and index 1 the line. The const assertion keeps both places
 * known to the compiler, so reads of them need no check.
 */
type Tint = keyof typeof tints

/** Lines on a field of 24 by 24 that only these pictures need; the others are the app's own icons. */
const lines = {
  ...icons,
  chain:
    'M6.5 15a3 3 0 100-6 3 3 0 000 6zM17.5 15a3 3 0 100-6 3 3 0 000 6zM9.5 12h5M1.5 12h2M20.5 12h2',
  steps: 'M3.5 19.5H8v-5h4.5v-5H17v-5h4M17.500 19.500h3.500M12.500 19.500h1.500',
  collect: 'M4 13h4.5l1.5 3h4l1.5-3H20v6.5H4zM12 3.5v7M8.5 7.5L12 11l3.5-3.5',
  blocks: 'M3.5 13h7.500v7.500H3.500zM13 13h7.500v7.500H13zM8.200 3.500h7.500V11H8.200z',
  review: 'M5.200 9.500A7.500 7.500 0 114.600 14M4.500 4.500v5h5M12 8.500v4l2.800 1.600',
  scale:
    'M12 4v16M8 20h8M5 7h14M5 7l-2.500 6.500M5 7l2.500 6.500M19 7l-2.500 6.500M19 7l2.500 6.500M2.500 13.500a2.500 2.500 0 005 0zM16.500 13.500a2.500 2.500 0 005 0z',
  options: 'M3.500 7l1.600 1.600L8 5.500M3.500 16.500l1.600 1.600L8 15M11.500 7h9M11.500 16.500h9',
  horizon:
    'M2.500 17h19M6.500 17a5.500 5.500 0 0111 0M12 5.500V8M4.800 8.300l1.700 1.700M19.200 8.300L17.500 10M7.500 20.500h9',
  umbrella: 'M3.500 12.500a8.500 8.500 0 0117 0zM12 12.500V18a2.200 2.200 0 004.400 0M12 4V2.500',
  cloud:
    'M7 18.500a4.200 4.200 0 01-.600-8.300A5.700 5.700 0 0117.300 9.600 4.500 4.500 0 0117 18.500z',
  sun: 'M12 16a4 4 0 100-8 4 4 0 000 8zM12 2.500V5M12 19v2.500M2.500 12H5M19 12h2.500M5.300 5.300L7 7M17 17l1.700 1.700M18.700 5.300L17 7M7 17l-1.700 1.700',
  zero: 'M4 11.500h16c0 5-3 8.500-8 8.500s-8-3.500-8-8.500zM9 3.500c-1.500 2 1 2.500 0 4.500M13.500 3.500c-1.500 2 1 2.500 0 4.500',
  bridge:
    'M2.500 16.500h19M6.500 6v14M17.500 6v14M2.500 11.500C5 10.500 6.500 8.500 6.500 6.500c1 4 3 6 5.500 6s4.500-2 5.500-6c0 2 1.500 4 4 5M12 12.500v4',
  ear: 'M6.500 9.500a5.500 5.500 0 0111 0c0 4.500-4 4.500-4 8a3 3 0 01-5.700 1.300M9.500 10a2.500 2.500 0 015 0c0 2-2.500 2-2.500 4.500',
  target:
    'M12 20.500a8.500 8.500 0 100-17 8.500 8.500 0 000 17zM12 16a4 4 0 100-8 4 4 0 000 8zM12 12.010V12',
  sprout:
    'M12 20.500V11.500M12 13C12 9 9 6.500 4 6.500c0 4.500 3 7 8 6.500M12 11.500C12 7 15 4 20 4c0 4.500-3 7.500-8 7.500M7 20.500h10',
  road: 'M8.500 4L3.500 20.500M15.500 4l5 16.500M12 4.500V7M12 10.500v3M12 17v3.500',
  day: 'M3 18.500h18M7 18.500v-6l5-4.500 5 4.500v6M10.500 18.500V15h3v3.500M18.500 7a2 2 0 100-4 2 2 0 000 4z',
  dawn: 'M19.500 14A8 8 0 1110 4.500a6.500 6.500 0 009.500 9.500zM16 3.500l.700 1.800 1.800.700-1.800.700L16 8.500l-.700-1.800-1.800-.700 1.800-.700z',
  tools:
    'M20 7.500a4.500 4.500 0 01-6 4.500l-7 7a2.100 2.100 0 01-3-3l7-7a4.500 4.500 0 015.800-5.700L14 6.200 16.800 9l2.900-2.800c.200.400.300.900.300 1.300z',
  speak: 'M4 10v4h3.500l8 4.500v-13L7.500 10zM18.500 9.500a4 4 0 010 5M8 14.500l1 5h2.500l-1-3.500',
  notes: 'M5 4h14v16H5zM8.500 8.500h7M8.500 12h7M8.500 15.500h4',
  board:
    'M3.500 5h17v14h-17zM9.200 5v14M14.800 5v14M5.800 8.500h1M11.500 8.500h1M17.200 8.500h1M5.800 11.500h1M11.500 11.500h1',
  map: 'M9 5L3.500 7v12.500L9 17.500l6 2 5.500-2V5L15 7zM9 5v12.500M15 7v12.500',
  pulse: 'M2.500 12.500H7l2.500-6.500 4 12.500 2.500-6h5.500',
  kite: 'M14 3l6 6-5.500 6.500L8 9.500zM14 3l.500 12.500M8 9.500L20 9M14.500 15.500c-1 3-3.500 1.500-5 3.500S6 20 4.500 21',
  wave: 'M3 9c3-5.500 6-5.500 9 0s6 5.500 9 0M3 17c3-5.500 6-5.500 9 0s6 5.500 9 0',
  rings:
    'M12 21a9 9 0 100-18 9 9 0 000 18zM12 17a5 5 0 100-10 5 5 0 000 10zM12 13.500a1.500 1.500 0 100-3 1.500 1.500 0 000 3z',
  ruler: 'M3.500 15.500L15.500 3.500l5 5-12 12zM7 12l2 2M10 9l2.700 2.700M13 6l2 2',
  brain:
    'M12 5.500A3 3 0 006.500 7 3.500 3.500 0 004.500 12.500 3.500 3.500 0 007.500 18 3 3 0 0012 18.500zM12 5.500A3 3 0 0117.500 7a3.500 3.500 0 012 5.500 3.500 3.500 0 01-3 5.500 3 3 0 01-4.500.500M8 11.500c1.500 0 2 1 2 2M16 11.500c-1.500 0-2 1-2 2',
  medal:
    'M12 14.500a5.500 5.500 0 100-11 5.500 5.500 0 000 11zM8.500 13.500L7 21l5-2.500L17 21l-1.500-7.500',
  game: 'M7.500 7.500h9a5 5 0 014.800 6.300c-.700 3-3 3.700-5 1.200l-.800-1h-7l-.800 1c-2 2.500-4.300 1.800-5-1.200A5 5 0 017.500 7.500zM8 9.500v3M6.500 11h3M16 10.510v-.010M17.500 12.510v-.010',
  thumb:
    'M4 10.500h3.500V20H4zM7.500 11L11 3.500c2 0 2.500 1.500 2 3.500l-.500 2.500h6c1.500 0 2 1 1.700 2.300L18.500 18c-.300 1.300-1 2-2.300 2H7.500',
  broom:
    'M19.500 4l-7 7M10 9.500l4.500 4.500M8.500 11c-2 3-3.500 4-5.500 5l5 5c1.500-1 5-3.500 7-5.500M7.500 16l-2 2.500M11 18.500L9.500 20',
  fold: 'M4 12h16M12 3v5.500M9 6l3 3 3-3M12 21v-5.500M9 18l3-3 3 3',
  unfold: 'M4 12h16M12 9V3M9 5.500l3-3 3 3M12 15v6M9 18.500l3 3 3-3',
  keyboard: 'M3 6.500h18v11H3zM6.500 10h.010M10 10h.010M14 10h.010M17.500 10h.010M8 14h8',
  shutter:
    'M12 20.5a8.5 8.5 0 100-17 8.5 8.5 0 000 17zM12 12V3.500M12 12l8-2.600M12 12l5 6.900M12 12l-5 6.900M12 12L4 9.400',
  chat: 'M9.500 4C5.500 4 2.500 6.500 2.500 9.800c0 1.800 1 3.400 2.500 4.500L4.500 17l2.800-1.500c.700.200 1.500.300 2.200.300M15 9c3.600 0 6.500 2.200 6.500 5.100 0 1.600-.900 3-2.200 3.900l.400 2.200-2.400-1.200c-.700.200-1.500.300-2.300.300-3.600 0-6.500-2.300-6.500-5.200S11.400 9 15 9z',
} as const
/**
 * Takes in the app's icons and the lines added here; an added line with the name of an icon would
 * win, as it comes after the spread. Names cut out of strings further down are cast to this type,
 * so the compiler checks only the names written as literals.
 */
type Line = keyof typeof lines

/**
 * Width and height must stay next to each other, in this order and as whole numbers: the loop at
 * the end reads the first such pair to size the page, and the stamp replaces the pair by its exact
 * text.
 */
const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`

/** A line icon with its corner at x, y; `weight` is the line's width on the field of 24. */
const glyph = (name: Line, colour: string, size: number, x = 0, y = 0, weight = 1.75) =>
  `<path transform="translate(${x} ${y}) scale(${size / 24})" d="${lines[name]}" fill="none" stroke="${colour}" stroke-width="${weight}" stroke-linecap="round" stroke-linejoin="round"/>`

/**
 * y is the baseline of the letters, not their top. Further attributes go in through `more`; with
 * text-anchor="middle" x becomes the centre of the words instead of their start.
 */
const text = (words: string, x: number, y: number, size: number, colour: string, more = '') =>
  `<text x="${x}" y="${y}" font-size="${size}" fill="${colour}" font-family="PingFang SC, Noto Sans CJK SC, sans-serif" ${more}>${words}</text>`

// Three dots are nothing but line ends, so they get a broader line.
const icon = (name: Line, colour = grey) =>
  svg(96, 96, glyph(name, colour, 88, 4, 4, name === 'more' ? 3 : 1.75))
/**
 * The shares add up to the whole side, 0.21 + 0.58 + 0.21 = 1, which centres the icon at any size.
 * At 96 the icon is 55.68 wide and starts at 20.16, and the corners have a radius of 24.
 */
const tile = (name: Line, tint: Tint, size = 96) =>
  svg(
    size,
    size,
    `<rect width="${size}" height="${size}" rx="${size / 4}" fill="${tints[tint][0]}"/>` +
      glyph(name, tints[tint][1], size * 0.58, size * 0.21, size * 0.21, 1.6),
  )
/**
 * The baseline lies at 66, below the centre of 48, because letters of size 50 rise from it; that
 * puts them about the middle of the disc.
 */
const disc = (words: string, colour: string) =>
  svg(
    96,
    96,
    `<circle cx="48" cy="48" r="44" fill="${colour}"/>` +
      text(words, 48, 66, 50, '#fff', 'text-anchor="middle" font-weight="700"'),
  )

/** A solid shape: a line icon, filled. */
const solid = (name: Line, colour: string) =>
  svg(96, 96, glyph(name, colour, 88, 4, 4).replace('fill="none"', `fill="${colour}"`))

/**
 * Turns an angle in degrees, clockwise from the top, and a distance from the centre into "x y" for
 * path data. Sine goes to x and cosine is taken off y because y grows downwards in SVG: point(90,
 * 100) gives "475.0 375.0", straight to the right. The same centre serves both axes, so the field
 * must be square.
 */
const point = (angle: number, radius: number, centre = 375) => {
  const turn = (angle * Math.PI) / 180
  return `${(centre + radius * Math.sin(turn)).toFixed(1)} ${(centre - radius * Math.cos(turn)).toFixed(1)}`
}
/**
 * Nine grounds, enough for the largest matrix without a repeat. The tenth petal starts over with
 * the first colour and lies beside the first petal, where only the white stroke parts them.
 */
const soft = [
  '#eaf1ff',
  '#e6f5ee',
  '#fdf2e2',
  '#f0ecfa',
  '#fdecef',
  '#e5f4f8',
  '#f4f5e0',
  '#eef0f4',
  '#fbeedd',
]

/** Ground of a response matrix: its sheets run clockwise and one of them lies right at the bottom or top. */
function matrix(count: number) {
  const step = 360 / count
  // The angle of the middle of the first sheet. For an odd count it is chosen so that the sheet
  // with index (count + 1) / 2 lands on 180: with 5 the step is 72, the first sheet is at -36 and
  // index 3 at -36 + 216 = 180. With 6 or 8 the first lies one step left of the top and the second
  // right at it; with 2 or 4 the first is at the top.
  const first =
    count === 1
      ? 0
      : count % 2
        ? 180 - ((count + 1) / 2) * step
        : count === 6 || count === 8
          ? -step
          : 0
  const sectors = Array.from({ length: count }, (_, i) => {
    // The edge of a sheet is half a step before its middle. With 4 sheets the first runs from -45
    // to 45.
    const from = first + (i - 0.5) * step
    const fill = soft[i % soft.length]
    // With one sheet both edges would fall on the same point and the shape would have no area,
    // hence the plain rectangle. The others reach past the corners of the square, about 530 from
    // the centre, and are cut off by the picture's edge. The middle point at 900 is needed most
    // with two sheets: their edges are 180 apart, so a straight line between them would run
    // through the centre.
    return count === 1
      ? `<rect width="750" height="750" fill="${fill}"/>`
      : `<path d="M375 375L${point(from, 700)}L${point(from + step / 2, 900)}L${point(from + step, 700)}z" fill="${fill}" stroke="#fff" stroke-width="6"/>`
  })
  // A single sheet stands above the title.
  const rings =
    count === 1
      ? '<circle cx="375" cy="482" r="146" fill="#fff"/>'
      : '<circle cx="375" cy="375" r="252" fill="#fff" fill-opacity="0.45" stroke="#fff" stroke-width="5"/><circle cx="375" cy="375" r="112" fill="#fff"/>'
  // The rings come last so that they lie over the points where the sectors meet.
  return svg(750, 750, sectors.join('') + rings)
}

/** A circle of petals, clockwise; from four on the first one lies to the right of the top. */
function petals(count: number) {
  const step = 360 / count
  // From four petals on this puts an edge, not a middle, at the top: with 4 the first petal runs
  // from 0 to 90. With 3 it runs from -60 to 60.
  const first = count > 3 ? step / 2 : 0
  const blades = Array.from({ length: count }, (_, i) => {
    const from = first + (i - 0.5) * step
    // With two petals the step is exactly 180, where both values of the flag draw the same half
    // circle and the sweep flag alone picks the side.
    const big = step > 180 ? 1 : 0
    // Goes out along the left side, clockwise round the rim at 172, back in along the right side
    // and anticlockwise round the hole at 52. Both sides bend by the same 10 degrees, so the right
    // side of one petal is the left side of the next and no gap opens. The rim and half the stroke
    // come to 174, just inside the 175 there is.
    return `<path d="M${point(from, 52, 175)}Q${point(from - 10, 110, 175)} ${point(from, 172, 175)}A172 172 0 ${big} 1 ${point(from + step, 172, 175)}Q${point(from + step - 10, 110, 175)} ${point(from + step, 52, 175)}A52 52 0 ${big} 0 ${point(from, 52, 175)}z" fill="${soft[i % soft.length]}" stroke="#fff" stroke-width="4"/>`
  })
  return svg(350, 350, `${blades.join('')}<circle cx="175" cy="175" r="48" fill="#fff"/>`)
}

/** Hills, a low sun and nine stones across a river. */
function scene(width: number, height: number, words = '', below = '') {
  // The stones climb to the right and shrink with distance. `near` falls from 1 to 3/11, so the
  // first is 16 by 6.5 in radius and the ninth about 6.5 by 2.9. Places are shares of the width
  // and height, but these radii are plain units and stay the same at any size.
  const stones = Array.from({ length: 9 }, (_, i) => {
    const x = width * (0.66 + 0.039 * i)
    const y = height * (0.97 - 0.031 * i + 0.012 * Math.sin(i * 2.1))
    const near = 1 - i / 11
    return `<ellipse cx="${x}" cy="${y}" rx="${13 * near + 3}" ry="${5 * near + 1.5}" fill="#fff"/>`
  })
  // Painting runs from far to near: sky, sun, back hills, front hills, river, stones. Moving a
  // shape changes what hides what. Lettering is sized by the height alone, and an empty string
  // leaves its text element out.
  return svg(
    width,
    height,
    `<defs><linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#dbe8ff"/><stop offset="1" stop-color="#fdf6ec"/></linearGradient></defs>
<rect width="${width}" height="${height}" fill="url(#sky)"/>
<circle cx="${width * 0.78}" cy="${height * 0.36}" r="${height * 0.13}" fill="#ffd8a0"/>
<path d="M0 ${height * 0.72}Q${width * 0.2} ${height * 0.45} ${width * 0.45} ${height * 0.66}T${width} ${height * 0.5}V${height}H0z" fill="#c3d7ff"/>
<path d="M0 ${height * 0.85}Q${width * 0.28} ${height * 0.62} ${width * 0.55} ${height * 0.78}T${width} ${height * 0.66}V${height}H0z" fill="#93b7fb"/>
<path d="M${width * 0.5} ${height}Q${width * 0.7} ${height * 0.8} ${width} ${height * 0.62}V${height * 0.8}Q${width * 0.86} ${height * 0.88} ${width * 0.8} ${height}z" fill="#6f9df6"/>
${stones.join('')}` +
      (words
        ? text(words, width * 0.06, height * 0.36, height * 0.13, '#26447f', 'font-weight="600"')
        : '') +
      (below ? text(below, width * 0.06, height * 0.53, height * 0.075, '#5672a8') : ''),
  )
}

/** For lists with nothing in them yet: a sheet of paper with a seedling. */
const empty = svg(
  240,
  180,
  `<ellipse cx="120" cy="158" rx="82" ry="9" fill="#eef0f4"/><rect x="70" y="28" width="100" height="126" rx="10" fill="#fff" stroke="#d9dee8" stroke-width="3"/>
<path d="M88 54h46M88 70h64" stroke="#e3e7ef" stroke-width="6" stroke-linecap="round"/>${glyph('sprout', '#8fb3fb', 54, 93, 86)}`,
)
const person = svg(
  192,
  192,
  '<rect width="192" height="192" fill="#dfe9ff"/><circle cx="96" cy="76" r="34" fill="#8fb3fb"/><path d="M30 192c4-44 30-66 66-66s62 22 66 66z" fill="#8fb3fb"/>',
)
/** The app's sign; `round` is the share of its side that the corners take. */
const mark = (size: number, round = 0.22) =>
  svg(
    size,
    size,
    `<defs><linearGradient id="ground" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="#5b95ff"/><stop offset="1" stop-color="#2560e0"/></linearGradient></defs><rect width="${size}" height="${size}" rx="${size * round}" fill="url(#ground)"/><g transform="scale(${size / 512})"><path d="M144 348V184l112 112 112-112v164" fill="none" stroke="#fff" stroke-width="30" stroke-linecap="round" stroke-linejoin="round"/><g fill="#fff"><circle cx="144" cy="176" r="28"/><circle cx="368" cy="176" r="28"/><circle cx="256" cy="300" r="28"/></g></g>`,
  )
/** White lines on a full colour, for buttons that lead out of the app. */
const bright = (name: Line, colour: string) =>
  svg(
    120,
    120,
    `<rect width="120" height="120" rx="28" fill="${colour}"/>${glyph(name, '#fff', 76, 22, 22)}`,
  )
/**
 * The icon spans 95 to 205, so its middle is at 150, the same x the words are anchored to.
 */
const cover = (name: Line, words: string, tint: Tint) =>
  svg(
    300,
    300,
    `<rect width="300" height="300" fill="${tints[tint][0]}"/>${glyph(name, tints[tint][1], 110, 95, 70, 1.4)}` +
      text(words, 150, 232, 26, tints[tint][1], 'text-anchor="middle"'),
  )
/** Cards of games are as tall as cards to hold in the hand. */
const playingCard = (name: Line, tint: Tint, title: string) =>
  svg(
    414,
    592,
    `<rect width="414" height="592" rx="28" fill="#fff"/><rect x="14" y="14" width="386" height="564" rx="18" fill="${tints[tint][0]}"/>` +
      `<circle cx="207" cy="240" r="132" fill="#fff"/><path d="M14 430c90-40 150 30 230 4s110-30 156-16v142a18 18 0 01-18 18H32a18 18 0 01-18-18z" fill="${tints[tint][1]}" fill-opacity="0.14"/>` +
      glyph(name, tints[tint][1], 150, 132, 165, 1.2) +
      text(title, 207, 506, 44, tints[tint][1], 'text-anchor="middle" font-weight="700"'),
  )
/**
 * The darker colour of the tint fills the back here, where the fronts use the pale one. The rings
 * are centred at 207, 296, the middle of the card, and so is the icon: 177 + 30 and 266 + 30.
 */
const cardBack = (tint: Tint) => {
  const ink = tints[tint][1]
  const ring = (radius: number) =>
    `<circle cx="207" cy="296" r="${radius}" fill="none" stroke="#fff" stroke-opacity="0.5" stroke-width="3"/>`
  return svg(
    414,
    592,
    `<rect width="414" height="592" rx="28" fill="#fff"/><rect x="14" y="14" width="386" height="564" rx="18" fill="${ink}"/>` +
      [40, 80, 120, 160].map(ring).join('') +
      glyph('spark', '#fff', 60, 177, 266, 1.6),
  )
}
/** Six lines from the bottom up: 1 whole, 0 broken. */
const hexagram = (bits: string) =>
  svg(
    180,
    180,
    [...bits]
      .map((bit, i) => {
        // The first character lands at 146 and the sixth at 26, which makes the string read
        // upwards. Bars are 12 high with 12 between them.
        const y = 146 - i * 24
        // Both kinds of line span 30 to 150; the broken one leaves 16 open in the middle. Any
        // character but 1 counts as broken.
        return bit === '1'
          ? `<rect x="30" y="${y}" width="120" height="12" rx="3" fill="#303133"/>`
          : `<rect x="30" y="${y}" width="52" height="12" rx="3" fill="#303133"/><rect x="98" y="${y}" width="52" height="12" rx="3" fill="#303133"/>`
      })
      .join(''),
  )
const points = (amount: number) =>
  svg(
    300,
    300,
    `<rect width="300" height="300" fill="${tints.sand[0]}"/>${glyph('coins', tints.sand[1], 96, 102, 58, 1.5)}` +
      text(String(amount), 150, 216, 52, tints.sand[1], 'text-anchor="middle" font-weight="700"') +
      text('积分', 150, 250, 22, tints.sand[1], 'text-anchor="middle"'),
  )

/**
 * Keys are paths below public/static and values are whole svg documents. The ending of the key
 * decides how the loop at the end writes it, so it must be right. A later entry with the same key
 * replaces the earlier one.
 */
const pictures: Record<string, string> = {}
/**
 * The folder is put in front as it is, so it has to end in a slash; an empty one means
 * public/static itself.
 */
const add = (folder: string, drawings: Record<string, string>) => {
  for (const [name, drawing] of Object.entries(drawings)) pictures[`${folder}${name}`] = drawing
}

/**
 * Reads a list such as 'heart question=help': the first gives heart.svg drawn with the line heart,
 * the second question.svg drawn with help. Entries are parted by exactly one space, since a second
 * one would make an entry with no name.
 */
const each = <T extends string>(
  names: string,
  draw: (line: Line, tint: Tint) => string,
  tint: Tint,
) =>
  Object.fromEntries(
    names.split(' ').map((entry) => {
      // The default steps in only when there is no equals sign, so a lone name serves as file name
      // and line both.
      const [name, line = name] = entry.split('=') as [T, Line?]
      return [`${name}.svg`, draw(line as Line, tint)]
    }),
  )
// The groups differ only in tint. tile() is called with two arguments here, so each of these keeps
// the side of 96.
add('tool/', {
  ...each(
    'flow chain layers spiral steps question=help tree review grid bin=delete guide=bulb',
    tile,
    'blue',
  ),
  ...each(
    'target calendar sprout road clock pulse ear talk=message together=users bridge collect',
    tile,
    'green',
  ),
  ...each('scale options umbrella sun day home wallet map kite coin=coins', tile, 'sand'),
  ...each(
    'horizon dawn cloud zero book tools pen=edit speak rings blocks lines=wave palette',
    tile,
    'lilac',
  ),
  ...each('heart lock', tile, 'rose'),
  ...each('notes board page=document compass ruler', tile, 'blue'),
})
// Two files of each shape, one pale and one dark, so that only the colour changes when one takes
// the place of the other.
add('images/tabbar/', {
  'home.png': icon('home', light),
  'home_act.png': icon('home', '#303133'),
  'myhome.png': icon('family', light),
  'myhome_act.png': icon('family', '#303133'),
  'fuwu.png': icon('shop', light),
  'fuwu_act.png': icon('shop', '#303133'),
  'my.png': icon('user', light),
  'my_act.png': icon('user', '#303133'),
})

/** Plain icons of lists, menus and editors: file name and line. */
const plain =
  'add add1=add arrow_down=down audioinput1=microphone audiostart=sound audiostop=soundOff brain copy1=copy cut1=cut choose1=scan clean1=eraser del=delete del1=delete down down1=down exchange=swap guide=help guina=collect home left2=left like=thumb message more1=more more2=more more11=more paste ping=message qing=broom recyle=delete rename1=edit right=forward right1=right s-tupian=image share1=share share7=share side=menu sousuo=search study=book syncsheet=refresh textinput1=keyboard think=bulb toTop=top up up1=up video view=eye yanyi=chain zhankai=unfold zhedie=fold xin=heart fixed-gray=pin ai2=spark lmmap=map shangnew=gift dashang=gift close close3=close'
/**
 * Drawn in white on nothing, as png files keep a clear ground; they show only on something darker.
 */
const white =
  'whiteping=message whiteview=eye whitezan=thumb more3=more send stop play2=play pause2=pause music-on=music music-off=soundOff music-on1=music music-off1=soundOff'
// Both lists land in one folder. A name in both would come out white, because the white entries
// follow and the last pair wins in Object.fromEntries.
add(
  'image/',
  Object.fromEntries([
    ...plain.split(' ').map((entry) => {
      const [name, line = name] = entry.split('=')
      return [`${name}.png`, icon(line as Line)]
    }),
    ...white.split(' ').map((entry) => {
      const [name, line = name] = entry.split('=')
      return [`${name}.png`, icon(line as Line, '#ffffff')]
    }),
  ]),
)
// The jpg pictures here fill their whole field with a ground, because that format has no
// transparency and open parts would turn white. The png ones may leave theirs open, as icon() and
// solid() do.
add('image/', {
  '132.png': person,
  'logo.png': mark(192),
  'share.png': mark(192, 0),
  'ding.png': solid('pin', accent),
  'fixed.png': solid('pin', accent),
  'fav.png': solid('star', '#f5a623'),
  'starFilled.png': solid('star', '#f5a623'),
  'like_fill.png': solid('thumb', accent),
  'xin_sel.png': solid('heart', red),
  'jing.png': disc('精', '#e08a1e'),
  'guan.png': disc('官', accent),
  'v.png': disc('V', '#e08a1e'),
  'jdkey.png': disc('基', '#27916a'),
  'wx.png': icon('chat', '#1aad19'),
  'cert.png': tile('medal', 'sand'),
  'grade.png': tile('edit', 'lilac'),
  'rj.png': tile('document', 'blue'),
  'rj1.png': tile('document', 'green'),
  'rj2.png': tile('document', 'sand'),
  'rj3.png': tile('document', 'rose'),
  'rj4.png': tile('document', 'lilac'),
  'digital.png': cover('user', '数字人', 'lilac'),
  'videopic.png': tile('video', 'lilac'),
  'training.png': icon('clock', '#e08a1e'),
  'training.jpg': cover('clock', '正在准备', 'sand'),
  'success.jpg': cover('check', '已完成', 'green'),
  'fail.png': cover('warning', '没有成功', 'rose'),
  'errorImg.jpg': svg(
    300,
    430,
    `<rect width="300" height="430" fill="#eef0f4"/>${glyph('book', light, 110, 95, 140, 1.4)}`,
  ),
  'bg.jpg': svg(
    300,
    200,
    '<rect width="300" height="200" fill="#dfe9ff"/><path d="M0 150Q80 90 160 140T300 120V200H0z" fill="#c3d7ff"/>',
  ),
  'nodata.png': empty,
  'empty.png': empty,
  'liushuishuo.png': svg(
    280,
    120,
    `<rect x="4" y="4" width="272" height="112" rx="56" fill="${accent}"/>${text('流水说', 140, 77, 46, '#fff', 'text-anchor="middle"')}`,
  ),
  'task.svg': icon('options'),
  'vertical-fold.svg': icon('fold'),
  'vertical-unfold.svg': icon('unfold'),
})
// With no folder in front, names that belong deeper carry their own, such as assets/ or
// sharemenu/.
add('', {
  'logo.png': mark(192),
  'aipng.png': svg(
    192,
    192,
    `<rect width="192" height="192" fill="${accent}"/>${glyph('spark', '#fff', 112, 40, 40, 1.5)}`,
  ),
  'assets/leftT.png': svg(
    64,
    64,
    `<path d="M6 60V18A12 12 0 0118 6h42" fill="none" stroke="${accent}" stroke-width="5" stroke-linecap="round"/>`,
  ),
  'assets/rightB.png': svg(
    64,
    64,
    `<path d="M58 4v42a12 12 0 01-12 12H4" fill="none" stroke="${accent}" stroke-width="5" stroke-linecap="round"/>`,
  ),
  'sharemenu/wechatfriend.png': bright('message', '#35b56a'),
  'sharemenu/wechatmoments.png': bright('shutter', '#4a90e2'),
  'velm-image-upload/play.png': svg(
    192,
    192,
    `<rect width="192" height="192" fill="#606266"/>${glyph('play', '#fff', 96, 48, 48)}`,
  ),
  'images/empty-box.png': empty,
  'images/proc1.png': tile('document', 'blue'),
})
add('images/document/', {
  'cd_think.png': tile('document', 'blue'),
  'cd_game.png': tile('game', 'lilac'),
  'cd_album.png': tile('book', 'green'),
  'cd_share.png': tile('share', 'sand'),
  'cd_recycle.png': tile('delete', 'rose'),
  'folder-actived.png': tile('folder', 'blue'),
})
add('images/icon/', {
  'aiimage.png': tile('image', 'blue'),
  'aimusic.png': tile('music', 'lilac'),
  'aivideo.png': tile('video', 'green'),
  'jine.png': tile('wallet', 'sand'),
  'score.png': tile('coins', 'sand'),
})
// note.jpg spells out its square instead of using tile(), whose rounded corners would turn white
// in a jpg.
add('images/work/', {
  'chain.png': tile('chain', 'blue'),
  'item.png': tile('message', 'green'),
  'note.jpg': svg(
    96,
    96,
    `<rect width="96" height="96" fill="#e6f5ee"/>${glyph('notes', '#27916a', 56, 20, 20)}`,
  ),
  'proc1.png': tile('board', 'lilac'),
  'tools.png': tile('grid', 'blue'),
})
// banner-home-wide has twice the sides of banner-home, so all that is placed by shares doubles
// while the stones keep their radii. The stamp nests one svg in another: the star keeps its
// viewBox of 96 but gets a place and a side of 60, which shrinks it and centres it at 70 + 30 =
// 100. Both replacements rely on the exact text that svg() writes.
add('seed/', {
  'banner-start.png': scene(750, 282, '写下来，就清楚了一半', '从第一张表开始'),
  'banner-tea.png': scene(750, 282, '想清楚，做起来，回头看', '把几种方法连成一条线'),
  'banner-home.png': scene(750, 306, '我的家', '写过的每一页，都住在这里'),
  'banner-home-wide.png': scene(1500, 612, '我的家', '写过的每一页，都住在这里'),
  'banner-help.png': scene(780, 300, '说给我们听', '卡在哪里，想要什么，都可以写'),
  'points-100.svg': points(100),
  'points-400.svg': points(400),
  'points-1000.svg': points(1000),
  'points-2200.svg': points(2200),
  'contact.svg': cover('message', '请联系管理员', 'blue'),
  'stamp.svg': svg(
    200,
    200,
    `<circle cx="100" cy="100" r="88" fill="none" stroke="${red}" stroke-width="7"/>${solid(
      'star',
      red,
    )
      .replace('<svg ', '<svg x="70" y="62" ')
      .replace(
        /width="96" height="96"/,
        'width="60" height="60"',
      )}${text('晨光教练基地', 100, 152, 18, red, 'text-anchor="middle"')}`,
  ),
})
// The keys of these maps must already carry their endings, because add() puts nothing behind them.
add('goods/', goodsPictures)
add('coach/', coachPictures)
add('game/', gamePictures)
// What is drawn from a deck, and the backs of the decks.
const deckTints: Tint[] = ['sand', 'blue', 'rose', 'green', 'lilac', 'blue', 'sand']
/**
 * Stands before the first deck; each heading moves it on, so the first one makes it 0. A heading
 * has to come before any card, and deckTints needs a tint for every heading.
 */
let deck = -1
// `at` counts every row from 0, headings and blank ones too, and becomes part of the file name. A
// card on the third row is 3905003.svg, so a row put in or taken out renames all cards below it.
readFileSync(join(import.meta.dirname, '../server/content/cards.txt'), 'utf8')
  .split('\n')
  .forEach((row, at) => {
    // The second word of a heading names the back: '# abc more' gives back-abc.svg. The row then
    // goes on to the split below, where it makes no card as long as it has no third part.
    if (row.startsWith('# ')) {
      deck++
      add('cards/', { [`back-${row.split(' ')[1]}.svg`]: cardBack(deckTints[deck]!) })
    }
    // A card's row is title|line|words. A blank row yields an empty title and no words.
    const [title = '', drawing, words] = row.split('|')
    // The words only decide whether there is a card; they are not drawn on it. The middle part
    // must be a name from `lines`, as the cast lets anything through.
    if (words)
      add('cards/', {
        [`${3905001 + at}.svg`]: playingCard(drawing as Line, deckTints[deck]!, title),
      })
  })
add('mascots/', mascots)
add('energy/', energyPictures)
// Named by hand, so these files keep their names when rows of cards.txt move.
add('cards/', {
  // These six lie in one deck with the 灵感卡 of cards.txt.
  'deng.svg': playingCard('bulb', 'blue', '一盏灯'),
  'qiao.svg': playingCard('bridge', 'blue', '一座桥'),
  'zhongzi.svg': playingCard('sprout', 'blue', '一粒种子'),
  'chuan.svg': playingCard('wave', 'blue', '一只小船'),
  'men.svg': playingCard('home', 'blue', '一扇门'),
  'shan.svg': playingCard('horizon', 'blue', '一座山'),
  'ask-1.svg': playingCard('target', 'lilac', '只剩一件事'),
  'ask-2.svg': playingCard('users', 'lilac', '换作好朋友'),
  'ask-3.svg': playingCard('calendar', 'lilac', '明年的今天'),
})
/** A questionnaire half filled in, and a pencil. */
const questions = [0, 1, 2, 3]
  .map((row) => {
    // Rows start at 46, 80, 114 and 148; the last box ends at 168, above the foot of the sheet at
    // 194.
    const y = 46 + row * 34
    // The first three boxes are filled and the fourth is left open, which is what makes the sheet
    // half done.
    const box = `<rect x="78" y="${y}" width="20" height="20" rx="5" fill="${row < 3 ? accent : '#fff'}" stroke="${accent}" stroke-width="2"/>`
    // Set 5 lower than the box, a bar 10 high is centred on its 20.
    const line = `<rect x="110" y="${y + 5}" width="${[92, 70, 84, 56][row]}" height="10" rx="5" fill="#dbe5fb"/>`
    // The tick follows the box so that it is painted over it; 18 wide and set in by 1, it sits in
    // the middle.
    return box + (row < 3 ? glyph('check', '#fff', 18, 79, y + 1, 2.5) : '') + line
  })
  .join('')
/**
 * Bare shapes without an svg tag, so both files below can wrap them, one with a ground and one
 * without. The pencil is last, as it reaches over the right edge of the sheet at 226.
 */
const sheet = `<rect x="56" y="18" width="170" height="176" rx="14" fill="#fff" stroke="#cfdcfa" stroke-width="2"/>${questions}${glyph('edit', '#bd7420', 60, 196, 130, 1.6)}`
add('survey/', {
  'banner.svg': svg(300, 210, sheet),
  'cover.svg': svg(300, 210, `<rect width="300" height="210" fill="#eaf1ff"/>${sheet}`),
})
/** The cover of the small book about them: its name, and eight by eight of the drawings. */
const small = Array.from({ length: 64 }, (_, at) => {
  // Each drawing shrinks from 180 to 30.6 and the step of 38 leaves 7.4 between them. The first
  // starts at 60, 232 and the last at 326, 498, ending above the line of text at the foot.
  const place = `translate(${60 + (at % 8) * 38} ${232 + Math.floor(at / 8) * 38}) scale(0.17)`
  // The outer tags are taken off because an inner svg would keep its own width and viewBox; the
  // bare bars follow the scale of the group.
  return `<g transform="${place}">${hexagram(linesOf(at + 1)).replace(/<\/?svg[^>]*>/g, '')}</g>`
})
// Must be set before the posters, which read this entry back out of the table.
pictures['goods/hexagrams.svg'] = svg(
  420,
  600,
  `<rect width="420" height="600" fill="#f3ead9"/><rect width="22" height="600" fill="#e2d3b8"/>` +
    text('六十四卦', 60, 110, 54, '#4a3b28', 'font-weight="600"') +
    text('小书', 60, 176, 54, '#4a3b28', 'font-weight="600"') +
    small.join('') +
    text('三百八十四句大白话', 60, 568, 18, '#7a6a52'),
)
/** What sellers hand on: the cover, and at the lower left room for their code. */
const poster = (cover: string, scale: number, title: string) =>
  svg(
    800,
    1422,
    `<rect width="800" height="1422" fill="#a9b8c9"/><rect x="114" y="148" width="588" height="840" fill="#33475f" opacity=".3"/>` +
      `<g transform="translate(106 136) scale(${scale})">${cover.replace(/^<svg[^>]*>|<\/svg>\s*$/g, '')}</g>` +
      `<rect x="40" y="1150" width="720" height="240" rx="24" fill="#fff"/>` +
      text('扫码开始读', 300, 1262, 40, '#33475f', 'font-weight="600"') +
      text(`《${title}》电子书`, 300, 1316, 26, '#6a7686'),
  )
/**
 * This one is read, not drawn, so it must be there before any run, even one that asks for other
 * pictures. poster() takes off the opening tag only at the very start of the text, so the file has
 * to begin with <svg.
 */
const pages = readFileSync(join(import.meta.dirname, '../public/static/books/pages.svg'), 'utf8')
// The cover of 420 by 600 times 1.4 is 588 by 840, exactly the shadow behind it, which shows 8 to
// the right and 12 below. At 2.1 a cover has to measure 280 by 400 to fill the same space.
add('goods/', {
  'hexagrams-poster.svg': poster(pictures['goods/hexagrams.svg'], 1.4, '六十四卦小书'),
  'pages-poster.svg': poster(pages, 2.1, '写一本自己的书'),
})
// The file number is the one given to linesOf, the same count from 1 that the small book uses.
for (let number = 1; number <= 64; number++)
  pictures[`yijing/${number}.svg`] = hexagram(linesOf(number))
// The jpg ending sends these through the browser; the sectors cover the whole square, so no ground
// is missing.
for (let count = 1; count <= 9; count++) pictures[`juzhen/${count}.jpg`] = matrix(count)
// Starts at 2, since a single petal would begin and end its arcs on the same point and they would
// not be drawn.
for (let count = 2; count <= 10; count++) pictures[`luoxuan/${count}.svg`] = petals(count)
// The keys of covers and faces have no ending, unlike those of the maps passed to add(), so it is
// put on here.
for (const [name, drawing] of Object.entries(covers)) pictures[`works/${name}.svg`] = drawing
for (const [name, drawing] of Object.entries(faces)) pictures[`faces/${name}.svg`] = drawing

/**
 * Matched anywhere in the path, folder included: logo finds both logo.png and image/logo.png.
 * Without an argument the empty string is part of every name, so everything is drawn. The drawings
 * are all built either way; only the writing is skipped.
 */
const wanted = process.argv[2] ?? ''
const browser = await openBrowser()
/**
 * One page serves all pictures in turn, which is why its size and content are set anew for each.
 */
const page = await browser.newPage()
for (const [name, drawing] of Object.entries(pictures)) {
  if (!name.includes(wanted)) continue
  const file = join(import.meta.dirname, '../public/static', name)
  // Makes missing folders on the way and does nothing when they exist.
  mkdirSync(dirname(file), { recursive: true })
  // An svg is saved as the text it already is; only the other endings need the browser.
  if (name.endsWith('.svg')) {
    writeFileSync(file, `${drawing}\n`)
    continue
  }
  // The first item of the match is the whole text, which Number turns into NaN, and the leading
  // comma drops it. The outer svg tag comes first in the text, so its size is the one found, not
  // that of a shape inside.
  const [, width, height] = /width="(\d+)" height="(\d+)"/.exec(drawing)!.map(Number)
  // The screenshot takes what the viewport shows, so the viewport must have the size of the
  // picture before it is taken.
  await page.setViewportSize({ width: width!, height: height! })
  // Without these styles the margin of the body would push the drawing off the corner and cut its
  // right and lower edges.
  await page.setContent(`<style>body{margin:0}svg{display:block}</style>${drawing}`)
  // omitBackground keeps the open parts of a png clear instead of white. It has no use for jpg,
  // which gets a quality instead.
  await page.screenshot(
    name.endsWith('.jpg')
      ? { path: file, type: 'jpeg', quality: 88 }
      : { path: file, omitBackground: true },
  )
}
// Until the browser is closed, its process can keep the script from ending.
await browser.close()
