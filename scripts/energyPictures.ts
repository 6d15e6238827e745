// What the energy games show: a card of each circle of life with its levels, the evening sky, and the
// mascots with their cards.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { energyLevels, levelsFromAbove, type CircleTexts } from '../src/games/energyLevels'
import { sectorPath, sectorsOf } from '../src/games/rings'
import { textOn } from '../src/text/textOn'

/**
 * The viewBox equals the width and height, so one unit in the body is one pixel at natural size.
 */
const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`
/**
 * x is the left end of the text and y its baseline, not its top. The text goes into the markup
 * unescaped, so it must hold no angle bracket or ampersand.
 */
const words = (text: string, x: number, y: number, size: number, colour: string, more = '') =>
  `<text x="${x}" y="${y}" font-size="${size}" fill="${colour}" font-family="PingFang SC, Noto Sans CJK SC, sans-serif" ${more}>${text}</text>`
const middle = 'text-anchor="middle"'

// ---- the circles ----

const page = join(import.meta.dirname, '../server/content/pages/58-energy-levels.json')
/**
 * Read once, while the module loads. The cast checks nothing: levelPicture needs at least one
 * circle, and the entries in data must stand in the order of energyLevels.
 */
const circles = JSON.parse(readFileSync(page, 'utf8')) as CircleTexts[]

/**
 * The height is fixed at 980. A fifteenth row starts at 116 + 14 * 56 = 900 and ends at 944; a
 * sixteenth would end at 1000 and run off the card.
 */
function circleCard({ name, data }: CircleTexts) {
  const rows = data.map(({ title, con }, at) => {
    const { colour } = energyLevels[at]!
    // Pills 44 high, 56 apart, leave a gap of 12. A title of more than four characters drops from
    // 20 to 18, so five full-width ones take 90 of the pill's 112.
    const y = 116 + at * 56
    return (
      `<rect x="24" y="${y}" width="112" height="44" rx="22" fill="${colour}" stroke="#0002"/>` +
      words(title, 80, y + 29, title.length > 4 ? 18 : 20, textOn(colour), middle) +
      words(con.split('|')[0]!, 152, y + 29, 18, '#303133')
    )
  })
  return svg(
    600,
    980,
    `<rect width="600" height="980" rx="28" fill="#fff"/>` +
      words(`${name}能量卡`, 300, 70, 34, '#26447f', `${middle} font-weight="600"`) +
      rows.join(''),
  )
}

// ---- a board of levels ----

/** The higher the energy, the higher the sun stands over the sea, and the lighter the sky. */
function levelPicture(place: number) {
  // place counts the pictures, while at is the index into energyLevels and into a circle's data;
  // mixing them up would pair a picture with the wrong colour and text.
  const at = levelsFromAbove[place]!
  const { name, colour } = energyLevels[at]!
  const [first = '', second = ''] = circles[0]!.data[at]!.con.split('|')
  // Falls from 1 at place 0 through 0.5 at place 7 to 0 at place 14, which fits fifteen levels; a
  // place beyond that would make it negative.
  const light = 1 - place / 14
  // At light 1 this is hsl(45 80% 82%), at 0.5 hsl(172.5 62.5% 49%), at 0 hsl(215 45% 16%).
  // Squaring light keeps the hue near blue for longer in the lower half.
  const sky = `hsl(${215 - 170 * light ** 2} ${45 + 35 * light}% ${16 + 66 * light}%)`
  // Dark letters need a light sky: place 7 (0.5) still gets them, place 8 (about 0.43) turns to
  // white.
  const ink = light > 0.45 ? '#303133' : '#fff'
  // SVG counts y downwards, so the first place puts the sun at 240 and the last at 860, behind the
  // waves that begin near 780.
  const sun = 860 - 620 * light
  // Painted from back to front: the sun comes before the two translucent waves, so a low sun shows
  // through the water instead of lying on it.
  return svg(
    590,
    1000,
    `<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${sky}"/><stop offset="1" stop-color="${colour}"/></linearGradient></defs>` +
      `<rect width="590" height="1000" fill="url(#s)"/>` +
      `<circle cx="295" cy="${sun}" r="96" fill="#fff4c9" opacity="${0.35 + 0.65 * light}"/>` +
      `<path d="M0 780q74-34 148 0t148 0 148 0 148 0V1000H0z" fill="#26447f" opacity=".55"/>` +
      `<path d="M0 840q74 30 148 0t148 0 148 0 148 0V1000H0z" fill="#1b3263" opacity=".8"/>` +
      words(name, 295, 96, 40, ink, `${middle} font-weight="600"`) +
      words(first, 295, 904, 28, '#fff', middle) +
      words(second, 295, 950, 28, '#fff', middle),
  )
}

// ---- the evening ----

const star = (x: number, y: number, size: number) =>
  `<circle cx="${x}" cy="${y}" r="${size}" fill="#fff" fill-opacity="${0.25 + size / 4}"/>`
/**
 * Multiplying and taking the remainder scatters the stars without chance, so each run draws the
 * same sky. Star 1 lands at 149, 83 with size 0.7 + 2 / 4 = 1.2; star 3 wraps round to 57, 249.
 */
const stars = svg(
  390,
  300,
  Array.from({ length: 34 }, (_, at) =>
    star((at * 149) % 390, (at * 83) % 290, 0.7 + ((at * 7) % 5) / 4),
  ).join(''),
)
const title = svg(
  2510,
  618,
  words('能量大富翁', 1255, 330, 300, '#fff', `${middle} font-weight="600" letter-spacing="30"`) +
    words('一个晚上，和自己走一圈', 1255, 520, 120, '#cfd9f2', `${middle} letter-spacing="14"`),
)
const start = svg(
  400,
  400,
  `<g transform="translate(200 200)">` +
    sectorsOf(15, 186)
      .map(
        (one, at) =>
          `<path d="${sectorPath(one, 150, 184)}" fill="${energyLevels[at]!.colour}" stroke="#2b3d6b" stroke-width="3"/>`,
      )
      .join('') +
    `<circle r="136" fill="#fff" fill-opacity="0.1"/><path d="M44-104a46 46 0 1036 64A38 38 0 0144-104z" fill="#ffe9a8"/>` +
    `<path d="M-110 84Q-50 34 6 70T118 62A136 136 0 01-110 84z" fill="#fff" fill-opacity="0.16"/>` +
    `<path d="M-52 66v-24l24-18 24 18v24z" fill="#f6c667"/><rect x="-34" y="46" width="12" height="20" fill="#7a4b1e"/></g>`,
)

/** The way in from the home page. */
const tile = svg(
  96,
  96,
  `<rect width="96" height="96" rx="24" fill="#2b3d6b"/><g transform="translate(48 48)">` +
    sectorsOf(15, 186)
      .map((one, at) => `<path d="${sectorPath(one, 22, 32)}" fill="${energyLevels[at]!.colour}"/>`)
      .join('') +
    `<path d="M4-12a13 13 0 1010 18A11 11 0 014-12z" fill="#ffe9a8"/></g>`,
)

// ---- the mascots ----

/** Name of the file, colours of body and line, the body, and how far down and right its face sits. */
type Mascot = readonly [string, string, string, string, number?, number?]
/**
 * Sets no colour, so a circle takes fill and line from the group around it; figure relies on that
 * for bodies and eyes alike.
 */
const round = (x: number, y: number, r: number) => `<circle cx="${x}" cy="${y}" r="${r}"/>`
/**
 * A ring of circles around 100, y. In a shape it goes before the large circle, which then covers
 * the inner edges of the petals.
 */
const petals = (count: number, reach: number, r: number, y = 108) =>
  Array.from({ length: count }, (_, at) => {
    // Starts at the top and goes clockwise: with 4 petals, reach 42 and y 100 the centres are 100
    // 58, 142 100, 100 142 and 58 100.
    const turn = (at / count) * Math.PI * 2
    return round(
      Math.round(100 + reach * Math.sin(turn)),
      Math.round(y - reach * Math.cos(turn)),
      r,
    )
  }).join('')

/**
 * The order counts: sayings makes an article's number from the position here, so a new mascot goes
 * at the end. Shapes are drawn on a field of 200 by 200.
 */
const table: readonly Mascot[] = [
  // animals
  ['ciwei', '#e9d3b4', '#8a5a3c', `${petals(12, 56, 14)}${round(100, 110, 54)}`],
  [
    'huli',
    '#ffc9a0',
    '#b8561c',
    '<path d="M46 96L40 34l44 28zM154 96l6-62-44 28z"/><path d="M100 58c40 0 60 20 60 44 0 26-36 62-60 62S40 128 40 102c0-24 20-44 60-44z"/>',
  ],
  [
    'maotouying',
    '#dfd0ef',
    '#6b4a9c',
    '<path d="M48 62l-4-28 34 14h44l34-14-4 28v62a52 44 0 01-104 0z"/><path d="M92 124h16l-8 12z"/>',
  ],
  [
    'wugui',
    '#bfe6cf',
    '#27916a',
    `${round(52, 154, 14)}${round(148, 154, 14)}<path d="M28 150a72 66 0 01144 0z"/><path d="M70 92l30-8 30 8" fill="none"/>`,
    14,
  ],
  [
    'xiang',
    '#cfdcf2',
    '#4a6aa5',
    `${round(44, 96, 30)}${round(156, 96, 30)}${round(100, 100, 52)}<path d="M92 128v34q0 10 16 6v-40z"/>`,
    -12,
  ],
  [
    'qie',
    '#e5eefb',
    '#31528f',
    '<path d="M100 36c36 0 52 28 52 66s-20 64-52 64-52-26-52-64 16-66 52-66z"/><path d="M48 100l-18 34 22-6M152 100l18 34-22-6"/>',
  ],
  [
    'zhu',
    '#ffd6de',
    '#cf4f73',
    `<path d="M52 74l-4-36 34 16zM148 74l4-36-34 16z"/>${round(100, 108, 58)}<ellipse cx="100" cy="128" rx="20" ry="14"/>`,
    -12,
  ],
  [
    'jing',
    '#c4e4f7',
    '#1f6f9f',
    '<path d="M30 118c0-40 34-58 70-58s62 18 66 52c8-2 14-8 16-18 8 30-10 62-46 66H84c-34 0-54-18-54-42z"/><path d="M100 58V38M100 38q-14-12-22-2M100 38q14-12 22-2" fill="none"/>',
  ],
  // plants
  ['xiangrikui', '#ffe08a', '#a96a10', `${petals(12, 52, 18)}${round(100, 108, 44)}`],
  [
    'xianrenzhang',
    '#bfe6cf',
    '#27916a',
    '<path d="M60 166V76a40 40 0 0180 0v90z"/><path d="M60 122H40V92a10 10 0 0120 0M140 112h20V82a10 10 0 00-20 0"/>',
  ],
  [
    'mogu',
    '#ffc6c0',
    '#c04a3e',
    `<path d="M70 110v40q0 16 30 16t30-16v-40z"/><path d="M28 108c0-44 34-70 72-70s72 26 72 70q-72 18-144 0z"/>${round(62, 62, 6)}${round(134, 58, 8)}`,
    -26,
  ],
  [
    'siyecao',
    '#c9efb8',
    '#3f8f2e',
    `<path d="M100 150v32" fill="none"/>${petals(4, 42, 36, 100)}${round(100, 100, 40)}`,
  ],
  [
    'nangua',
    '#ffcf8f',
    '#b8651c',
    '<path d="M96 52q-2-18 14-22l4 22z"/><ellipse cx="62" cy="110" rx="32" ry="48"/><ellipse cx="138" cy="110" rx="32" ry="48"/><ellipse cx="100" cy="110" rx="44" ry="54"/>',
  ],
  [
    'xiangzi',
    '#e8c79a',
    '#7a4b1e',
    '<path d="M100 48V30" fill="none"/><path d="M52 90c0 46 28 78 48 84 20-6 48-38 48-84z"/><path d="M40 92c0-30 28-46 60-46s60 16 60 46q-60 16-120 0z"/>',
    14,
  ],
  [
    'pugongying',
    '#f3f6fb',
    '#62779c',
    `<path d="M100 150v34" fill="none"/>${petals(16, 58, 8, 100)}${round(100, 100, 48)}`,
    -8,
  ],
  [
    'xiaoshu',
    '#bfe6c6',
    '#2c7d4f',
    '<path d="M90 146h20v34H90z"/><path d="M100 26c24 0 38 16 38 34 18 4 28 20 26 38-2 30-30 50-64 50s-62-20-64-50c-2-18 8-34 26-38 0-18 14-34 38-34z"/>',
    -4,
  ],
  // things
  [
    'taideng',
    '#ffe9a8',
    '#a9781a',
    '<path d="M100 132v30M70 170h60" fill="none"/><path d="M72 40h56l34 92H38z"/>',
    -8,
  ],
  [
    'chabei',
    '#e5f4f8',
    '#14787f',
    '<path d="M148 92h14a18 18 0 010 40h-16" fill="none"/><path d="M40 74h112l-8 70q-4 24-48 24t-48-24z"/><path d="M80 58q-10-12 0-24M112 58q-10-12 0-24" fill="none"/>',
    6,
  ],
  [
    'yun',
    '#eaf1ff',
    '#4a6fc4',
    '<path d="M58 156a36 36 0 01-6-72 52 52 0 0198-8 40 40 0 01-6 80z"/>',
    10,
  ],
  [
    'yueliang',
    '#ffe9a8',
    '#a9781a',
    '<path d="M118 32a72 72 0 1048 96 58 58 0 01-48-96z"/>',
    14,
    -28,
  ],
  [
    'yusan',
    '#f0ecfa',
    '#7459cc',
    '<path d="M100 118v44a12 12 0 0024 0" fill="none"/><path d="M28 122c0-48 34-82 72-82s72 34 72 82q-18-14-36 0-18-14-36 0-18-14-36 0-18-14-36 0z"/>',
    -20,
  ],
  [
    'naozhong',
    '#fdecef',
    '#cf4f73',
    `${round(60, 54, 18)}${round(140, 54, 18)}<path d="M62 152l-14 20M138 152l14 20" fill="none"/>${round(100, 108, 58)}`,
  ],
  [
    'denglong',
    '#ffc6b0',
    '#c0392b',
    '<path d="M100 48V28M100 160v24" fill="none"/><path d="M78 48h44v12H78zM78 150h44v12H78z"/><ellipse cx="100" cy="105" rx="64" ry="46"/>',
  ],
  [
    'xiaochuan',
    '#d7e9ff',
    '#2f6fd6',
    '<path d="M104 22v76l50-14z"/><path d="M100 20v80" fill="none"/><path d="M24 100h152q-14 62-50 62H74q-36 0-50-62z"/>',
    20,
  ],
]

/**
 * The face is painted after the body, so it lies on top. yueliang, with down 14 and right -28,
 * gets its face centred on 72, 118.
 */
function figure([, body, line, shape, down = 0, right = 0]: Mascot) {
  const x = 100 + right
  const y = 104 + down
  return (
    `<g fill="${body}" stroke="${line}" stroke-width="4" stroke-linejoin="round" stroke-linecap="round">${shape}</g>` +
    `<g fill="${line}">${round(x - 18, y, 5)}${round(x + 18, y, 5)}</g>` +
    `<path d="M${x - 9} ${y + 12}q9 8 18 0" fill="none" stroke="${line}" stroke-width="4" stroke-linecap="round"/>`
  )
}

/** What a mascot says stands in its article. */
const folder = join(import.meta.dirname, '../server/content/articles')
/**
 * Keyed by the mascot's file name. A missing article, or one without a title line, throws and
 * stops the module from loading.
 */
function sayings(): Record<string, { name: string; lines: string[] }> {
  return Object.fromEntries(
    table.map(([file], at) => {
      // The number follows the position in table: huli, at index 1, is read from 3904102-huli.md.
      const article = readFileSync(join(folder, `${3904101 + at}-${file}.md`), 'utf8')
      const name = /^title: (.*)$/m.exec(article)![1]!
      // With the head between two lines of dashes, the split gives what is before it, the head,
      // and the text at index 2. A further such line would cut the text short.
      return [file, { name, lines: article.split('---\n')[2]!.trim().split('\n') }]
    }),
  )
}

/**
 * A figure of 200 scaled by 1.8 is 360 wide, centred on 500 by the offset of 70. The fourth line
 * of text is at 734; a fifth, at 782, would cross the frame that ends at 780.
 */
function mascotCard(mascot: Mascot, name: string, lines: string[]) {
  const [, body, line] = mascot
  return svg(
    500,
    800,
    `<rect width="500" height="800" rx="36" fill="#fffdf8"/><rect x="20" y="20" width="460" height="760" rx="24" fill="${body}" fill-opacity="0.35" stroke="${line}" stroke-opacity="0.4" stroke-width="3"/>` +
      `<g transform="translate(70 70) scale(1.8)">${figure(mascot)}</g>` +
      words(name, 250, 520, 44, line, `${middle} font-weight="600"`) +
      lines.map((text, at) => words(text, 250, 590 + at * 48, 28, '#303133', middle)).join(''),
  )
}

const said = sayings()
/**
 * Keys are file names. Levels are named by place and circle cards by their order in the page, so
 * reordering either changes which picture a name shows.
 */
export const energyPictures: Record<string, string> = {
  'stars.svg': stars,
  'title.svg': title,
  'start.svg': start,
  'tile.svg': tile,
  ...Object.fromEntries(levelsFromAbove.map((_, place) => [`${place}.svg`, levelPicture(place)])),
  ...Object.fromEntries(circles.map((circle, at) => [`card-${at}.svg`, circleCard(circle)])),
  ...Object.fromEntries(
    table.flatMap((mascot) => {
      const { name, lines } = said[mascot[0]]!
      return [
        [`${mascot[0]}.svg`, svg(200, 200, figure(mascot))],
        [`${mascot[0]}-card.svg`, mascotCard(mascot, name, lines)],
      ]
    }),
  ),
}
