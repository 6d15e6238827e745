// What the shop sells, drawn as it would lie on a table. `pictures.ts` writes these files.

const S = 800

/**
 * The pairs are the two ends of a gradient. room uses both, while desk, which looks straight down,
 * takes only the table.
 */
interface Light {
  /** Wall and table, each from light to dark. */
  wall: [string, string]
  /**
   * In room this runs from the table's far edge down to the bottom; in desk it runs from corner to
   * corner of the whole picture.
   */
  table: [string, string]
}
/**
 * satisfies checks the shape of each entry but keeps the exact keys, so a misspelt name such as
 * lights.mourning fails to compile. A plain Record annotation would let it through.
 */
const lights = {
  morning: { wall: ['#f7efe3', '#ecdcc6'], table: ['#e2c9a8', '#c9a77c'] },
  sky: { wall: ['#e9f0f6', '#cfdfeb'], table: ['#dfe6ea', '#b9c8d2'] },
  moss: { wall: ['#eef2e6', '#d6e0c7'], table: ['#d9d3bd', '#b7ae90'] },
  dusk: { wall: ['#f3e4de', '#e3c6bd'], table: ['#cfa894', '#a97c69'] },
  night: { wall: ['#46536b', '#2e384c'], table: ['#8a6a50', '#5f4635'] },
} satisfies Record<string, Light>

/**
 * A gradient between two colours, from top to bottom unless more says otherwise. It has to end up
 * inside the same drawing as the url(#id) that uses it. The ends are relative to the box of the
 * shape being filled, so one gradient can serve shapes of different sizes.
 */
const stops = (id: string, [from, to]: readonly string[], more = 'x1="0" y1="0" x2="0" y2="1"') =>
  `<linearGradient id="${id}" ${more}><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`
/**
 * For upright round things such as the tin, the cup and the flask: the lighter colour on the left
 * and the deeper one on the right make them look curved, and match the light from the left in
 * room.
 */
const across = 'x1="0" y1="0" x2="1" y2="0"'

const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${body}</svg>`

/**
 * The area is widened by half the shape on each side, because the usual margin of a tenth would
 * cut a blur this wide off in a hard line. room and desk put this into their defs; hills does not,
 * so a drawing on hills that needs shadows brings it along.
 */
const soft =
  '<filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="16"/></filter>'

/** Things on a table before a wall, with the light from the left. */
const room = ({ wall, table }: Light, body: string, defs = '', edge = 500) =>
  svg(
    S,
    S,
    `<defs>${stops('wall', wall, 'x1="0" y1="0" x2="1" y2="1"')}${stops('table', table)}${soft}${defs}</defs>
<rect width="800" height="800" fill="url(#wall)"/><path d="M-40 0L260 0L60 500L-40 500z" fill="#fff" opacity="0.22"/>
<rect y="${edge}" width="800" height="${S - edge}" fill="url(#table)"/><rect y="${edge}" width="800" height="5" fill="#fff" opacity="0.35"/>${body}`,
  )

/** Seen from above. */
const desk = ({ table }: Light, body: string, defs = '') =>
  svg(
    S,
    S,
    `<defs>${stops('table', table, 'x1="0" y1="0" x2="1" y2="1"')}${soft}${defs}</defs><rect width="800" height="800" fill="url(#table)"/>
<g stroke="#fff" stroke-opacity="0.14" stroke-width="3" fill="none"><path d="M0 140q400 30 800 -10M0 320q380 -26 800 14M0 540q420 28 800 -12M0 700q360 -20 800 10"/></g><path d="M-100 0H300L-100 620z" fill="#fff" opacity="0.13"/>${body}`,
  )

/**
 * A blurred spot for something to stand on. It goes before the thing in the body, or it would lie
 * over it, and works only where the soft filter is defined.
 */
const shade = (cx: number, cy: number, rx: number, ry: number, strength = 0.35) =>
  `<ellipse cx="${cx}" cy="${cy}" rx="${rx}" ry="${ry}" fill="#2b1d10" opacity="${strength}" filter="url(#soft)"/>`
/**
 * y is the baseline of the text. The text is put into the markup as it is, so angle brackets and
 * ampersands must be kept out of it.
 */
const words = (text: string, x: number, y: number, size: number, fill: string, more = '') =>
  `<text x="${x}" y="${y}" font-family="PingFang SC,Noto Serif CJK SC,Noto Sans CJK SC,sans-serif" font-size="${size}" fill="${fill}" ${more}>${text}</text>`
const middle = 'text-anchor="middle"'

/** A line as a pen writes it. */
const scribble = (x: number, y: number, length: number, colour = '#44506b') => {
  // One wave is 14 wide, 7 up and 7 down, and rounding down keeps the line within the length asked
  // for: 100 gives 7 waves, 98 wide. Below 14 there are no waves and nothing is seen.
  const steps = Math.floor(length / 14)
  // Every third wave is taller and the ends go up and down by 1 in turn, so that the writing looks
  // uneven yet comes out the same on each run. After an even number of waves the drift has
  // cancelled out. The steps are relative, so each wave goes on from where the last one ended.
  const waves = Array.from(
    { length: steps },
    (_, i) => `q3 ${i % 3 ? -8 : -13} 7 0t7 ${i % 2 ? 1 : -1}`,
  )
  return `<path d="M${x} ${y}${waves.join('')}" fill="none" stroke="${colour}" stroke-width="3" stroke-linecap="round"/>`
}

/**
 * The nib is at the left end, 14 below the origin, and the barrel stretches about 400 to the right
 * before turning; turn is in degrees, clockwise, around x, y. The shadow relies on the soft filter
 * of the drawing around it. The gradient's id is fixed, so a second pen in one drawing would get
 * the colours of the first.
 */
const pen = (x: number, y: number, turn: number, [dark, bright]: [string, string]) =>
  `<g transform="translate(${x} ${y}) rotate(${turn})">
<rect x="6" y="12" width="400" height="30" rx="14" fill="#1d130a" opacity="0.3" filter="url(#soft)"/>
<defs><linearGradient id="barrel" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="${dark}"/><stop offset="0.35" stop-color="${bright}"/><stop offset="1" stop-color="${dark}"/></linearGradient></defs>
<path d="M0 14L64 2V26z" fill="#e2c178"/><path d="M4 14H46" stroke="#7c5a1d" stroke-width="1.500"/><circle cx="46" cy="14" r="3.500" fill="#7c5a1d"/>
<rect x="62" y="-1" width="46" height="30" rx="6" fill="${dark}"/><rect x="106" y="-5" width="300" height="38" rx="17" fill="url(#barrel)"/>
<rect x="226" y="-5" width="9" height="38" fill="#e2c178"/><path d="M300 -2h86q10 0 10 6" fill="none" stroke="#e2c178" stroke-width="7" stroke-linecap="round"/></g>`

/**
 * light and deep make the cloth, and deep also colours the letters and frame of the label, so it
 * must be readable on cream. ribbon is for the band and the bookmark. Shadow, pages and cover are
 * painted in that order, each over the last. The pen stands outside the turned group, so its angle
 * of -62 is not added to the book's -9.
 */
const notebook = ([light, deep]: [string, string], ribbon: string) =>
  desk(
    lights.morning,
    `<g transform="rotate(-9 400 400)"><rect x="196" y="136" width="420" height="560" rx="20" fill="#2b1d10" opacity="0.45" filter="url(#soft)"/>
<rect x="196" y="122" width="420" height="556" rx="14" fill="#d9cfbd"/><path d="M600 140V664M606 136V668M611 132V672" stroke="#fff" stroke-width="2"/>
<rect x="184" y="116" width="420" height="556" rx="18" fill="url(#cloth)"/><rect x="184" y="116" width="46" height="556" rx="18" fill="#000" opacity="0.12"/>
<path d="M230 116V672" stroke="#000" stroke-opacity="0.14" stroke-width="3"/>
<rect x="300" y="214" width="210" height="132" rx="6" fill="#fbf6ea"/><rect x="310" y="224" width="190" height="112" rx="3" fill="none" stroke="${deep}" stroke-opacity="0.5" stroke-width="2"/>
${words('思考手账', 405, 276, 36, deep, `${middle} font-weight="600"`)}${words('一天一页', 405, 314, 20, deep, middle)}
<rect x="536" y="116" width="15" height="556" fill="${ribbon}"/><rect x="536" y="116" width="5" height="556" fill="#fff" opacity="0.25"/>
<path d="M392 672l-4 58 12-12 12 12 -4-58z" fill="${ribbon}"/></g>${pen(556, 700, -62, ['#2c2f38', '#6b7080'])}`,
    stops('cloth', [light, deep], 'x1="0" y1="0" x2="1" y2="1"'),
  )

/**
 * Depends on nothing outside but the constants above, so its two calls, for the shop and for the
 * book, give the same drawing.
 */
const openNotebook = () => {
  // Baselines of the ruled lines: 246, 280 and so on to 586.
  const rows = Array.from({ length: 11 }, (_, i) => 246 + i * 34)
  // One path for both pages; the jump from 372 to 428 leaves the fold free.
  const lines = rows.map((y) => `M112 ${y}H372M428 ${y}H688`).join('')
  // Only seven of the eleven lines are written on, 5 above the rule. The longest, 250, gives 17
  // waves or 238, so it ends at 354, before the rule does at 372. The list needs a length for each
  // of the seven.
  const text = rows
    .slice(0, 7)
    .map((y, i) => scribble(116, y - 5, [230, 250, 180, 244, 210, 250, 120][i]!))
  const boxes = ['起因', '经过', '现在', '下一步'].map((name, i) => {
    // Two columns and two rows: the remainder picks the column, the whole part the row. The last
    // box, i = 3, lands at 562, 400 and ends at 680, inside the page.
    const [x, y] = [432 + (i % 2) * 130, 250 + Math.floor(i / 2) * 150]
    return `<rect x="${x}" y="${y}" width="118" height="136" rx="8" fill="#eef3fb" stroke="#8fa6cf" stroke-width="2"/>${words(name, x + 14, y + 30, 19, '#3b5c9a')}${scribble(x + 14, y + 66, 88)}${scribble(x + 14, y + 98, 56)}`
  })
  // The rules come after the pages and the fold, and the writing after the rules; in another order
  // the paper would cover them.
  return desk(
    lights.morning,
    `<rect x="76" y="166" width="660" height="500" rx="18" fill="#2b1d10" opacity="0.45" filter="url(#soft)"/><rect x="66" y="146" width="668" height="500" rx="14" fill="#3f5f8f"/>
<path d="M78 158Q240 140 400 166V640Q240 620 78 636z" fill="#fffdf7"/><path d="M722 158Q560 140 400 166V640Q560 620 722 636z" fill="#fffbf1"/>
<path d="M400 166Q360 158 340 158V626Q374 630 400 640Q426 630 460 626V158Q430 158 400 166z" fill="#000" opacity="0.06"/><path d="${lines}" stroke="#dcd5c5" stroke-width="1.500"/>
${words('五月十二日 · 周一', 114, 208, 22, '#6d6250')}${words('要不要换工作', 430, 214, 24, '#3b5c9a', 'font-weight="600"')}${text.join('')}${boxes.join('')}`,
  )
}

const deskPad = () => {
  // Six fields for seven days, since the last one stands for the whole weekend. That fills a grid
  // of three by two.
  const days = ['周一', '周二', '周三', '周四', '周五', '周末']
  const cells = days.map((day, i) => {
    // The fifth field, i = 4, is in the second column of the second row: 176 + 152 = 328 and 262 +
    // 170 = 432.
    const [x, y] = [176 + (i % 3) * 152, 262 + Math.floor(i / 3) * 170]
    // Only the first four fields have writing, so the list of second lengths has four entries; the
    // last two stay empty, as in a week still under way. The list of colours needs one for each
    // day.
    return `<rect x="${x}" y="${y}" width="142" height="160" rx="10" fill="${['#fbeedd', '#eaf1ff', '#e6f5ee', '#f0ecfa', '#fdecef', '#f4f5e0'][i]}"/>${words(day, x + 14, y + 32, 21, '#55524a')}${i < 4 ? scribble(x + 14, y + 68, 100) + scribble(x + 14, y + 100, [70, 96, 60, 84][i]!) : ''}`
  })
  // The turn of 4 degrees holds the pad, its shadow and the fields together. The pen comes after
  // the group and keeps its own angle.
  return desk(
    lights.moss,
    `<g transform="rotate(4 400 400)"><rect x="150" y="150" width="520" height="560" rx="10" fill="#2b1d10" opacity="0.4" filter="url(#soft)"/><rect x="146" y="132" width="516" height="556" rx="8" fill="#e8e1d0"/><rect x="140" y="124" width="516" height="556" rx="8" fill="#fffdf7"/>
<rect x="140" y="124" width="516" height="30" rx="8" fill="#7c9a72"/>${words('这一周，最要紧的一件事', 176, 214, 28, '#4d6a45', 'font-weight="600"')}<path d="M176 236H636" stroke="#cfd8c6" stroke-width="2"/>${cells.join('')}</g>${pen(470, 726, -24, ['#4f6f46', '#93b389'])}`,
  )
}

/**
 * The scale of 1.15 also stretches the pen's position: 486, 384 becomes about 559, 442 on the
 * page, and a step of 10 there moves it by 11.5. The ink dot is outside that group and uses page
 * coordinates.
 */
const fountainPen = (colours: [string, string]) =>
  desk(
    lights.sky,
    `<rect x="120" y="210" width="560" height="430" rx="12" fill="#1d2a38" opacity="0.3" filter="url(#soft)"/><rect x="110" y="190" width="570" height="430" rx="10" fill="#fffdf8"/>
${words('慢一点，', 164, 290, 58, '#2f4668', 'font-weight="300"')}${words('字会替你想。', 164, 376, 58, '#2f4668', 'font-weight="300"')}<path d="M164 420q80 -12 190 0t200 -4" fill="none" stroke="#2f4668" stroke-width="4" stroke-linecap="round"/>
<g transform="scale(1.15)">${pen(486, 384, 24, colours)}</g><circle cx="548" cy="430" r="5" fill="#2f4668"/>`,
  )

const questionCards = () => {
  // Turns around 400, 900, a point below the picture, so different angles spread the cards like a
  // fan instead of spinning them in place. A negative turn leans to the left. The question is
  // given as two lines because SVG text does not wrap by itself.
  const card = (turn: number, colour: string, text: [string, string], number: string) =>
    `<g transform="rotate(${turn} 400 900)"><rect x="286" y="214" width="228" height="330" rx="20" fill="#1d130a" opacity="0.28" filter="url(#soft)"/><rect x="286" y="204" width="228" height="330" rx="20" fill="#fffdf7"/><rect x="300" y="218" width="200" height="302" rx="12" fill="${colour}"/>
<circle cx="400" cy="306" r="42" fill="#fff" opacity="0.75"/>${words('?', 400, 326, 58, '#4a4034', `${middle} font-weight="700"`)}${words(text[0], 400, 398, 24, '#4a4034', middle)}${words(text[1], 400, 432, 24, '#4a4034', middle)}${words(number, 400, 500, 16, '#4a4034', `${middle} opacity="0.6"`)}</g>`
  // The cards are painted from left to right, so each overlaps the one before, and the box comes
  // last to stand in front of them. The table's edge is set to 610 instead of 500, which puts it
  // behind the box that reaches from 560 to 706.
  return room(
    lights.dusk,
    `${card(-22, '#cfe0d2', ['上一次大笑', '是为了什么'], '07')}${card(-8, '#f6dfb8', ['如果不怕', '你会先做什么'], '21')}${card(8, '#d5ddf2', ['谁教会了你', '道歉'], '38')}${card(22, '#f1cfc9', ['十年后的你', '会谢你什么'], '52')}
${shade(400, 706, 190, 26)}<path d="M262 560H538V694Q538 706 526 706H274Q262 706 262 694z" fill="#8c4a3c"/><path d="M262 560H538V584H262z" fill="#a55d4d"/><path d="M262 560h34v146h-22q-12 0-12-12z" fill="#000" opacity="0.12"/>${words('六十问', 400, 656, 44, '#fbe9d8', `${middle} font-weight="600" letter-spacing="8"`)}`,
    '',
    610,
  )
}

/**
 * The two colours are for the sand only; glass and wood stay the same in both versions. The
 * outline of the glass is painted after the sand, so the sand seems to be inside, and the wooden
 * frame last, over the ends of the glass.
 */
const hourglass = ([light, deep]: [string, string]) =>
  room(
    lights.morning,
    `${shade(430, 690, 180, 26)}<path d="M318 180Q318 330 386 398Q318 470 318 640H482Q482 470 414 398Q482 330 482 180z" fill="#fff" opacity="0.55"/>
<path d="M332 262Q344 340 396 392H404Q456 340 468 262Q400 276 332 262z" fill="url(#sand)"/><path d="M398 390h4v190h-4z" fill="${deep}"/><path d="M328 636Q338 560 400 548Q462 560 472 636z" fill="url(#sand)"/>
<path d="M318 180Q318 330 386 398Q318 470 318 640M482 180Q482 330 414 398Q482 470 482 640" fill="none" stroke="#fff" stroke-width="7" opacity="0.9"/><path d="M344 208Q344 300 380 352" fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round" opacity="0.8"/>
<g fill="url(#wood)"><rect x="270" y="146" width="260" height="38" rx="14"/><rect x="270" y="638" width="260" height="44" rx="14"/><rect x="284" y="180" width="17" height="462"/><rect x="499" y="180" width="17" height="462"/></g><path d="M280 154H520M280 646H520" stroke="#fff" stroke-opacity="0.4" stroke-width="4"/>${words('25 min', 400, 670, 20, '#fff6e6', middle)}`,
    stops('sand', [light, deep]) + stops('wood', ['#b98450', '#7d532c'], across),
    570,
  )

/**
 * The flower is a single petal drawn five times, 72 degrees apart, around the origin of its moved
 * group. Tin, lid and cup have their own gradients, whose ids must be kept apart when this drawing
 * is put into another, as inner does for the shop window.
 */
const tea = () =>
  room(
    lights.moss,
    `${shade(300, 668, 150, 24)}${shade(580, 694, 130, 22)}<path d="M184 236V646Q184 668 300 668T416 646V236z" fill="url(#tin)"/><ellipse cx="300" cy="236" rx="116" ry="26" fill="#5f7f63"/><path d="M180 176V232Q180 258 300 258T420 232V176z" fill="url(#lid)"/><ellipse cx="300" cy="176" rx="120" ry="27" fill="#86a58a"/>
<path d="M212 352Q300 372 388 352V552Q300 572 212 552z" fill="#fbf7ea"/><g transform="translate(300 424)" fill="#fff" stroke="#9fb894" stroke-width="3"><ellipse cy="-26" rx="13" ry="25"/><ellipse cy="-26" rx="13" ry="25" transform="rotate(72)"/><ellipse cy="-26" rx="13" ry="25" transform="rotate(144)"/><ellipse cy="-26" rx="13" ry="25" transform="rotate(216)"/><ellipse cy="-26" rx="13" ry="25" transform="rotate(288)"/><circle r="8" fill="#efd27a" stroke="none"/></g>
${words('茉莉银毫', 300, 520, 32, '#4e6b50', `${middle} font-weight="600"`)}${words('想清楚再喝完', 300, 546, 15, '#7c9277', middle)}
<path d="M480 552Q484 690 580 692T680 552z" fill="url(#cup)"/><path d="M676 580q54 -6 48 38t-66 36" fill="none" stroke="#e9eeea" stroke-width="15"/><ellipse cx="580" cy="552" rx="100" ry="22" fill="#fff"/><ellipse cx="580" cy="555" rx="86" ry="16" fill="#d8b45c"/><path d="M548 556q12 -8 24 0q-12 8 -24 0z" fill="#fff"/>
<g fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round" opacity="0.65"><path d="M548 506q-22 -34 0 -66t0 -64"/><path d="M604 500q-22 -34 0 -66t0 -58"/></g>`,
    stops('tin', ['#9bb79b', '#5c7c60'], across) +
      stops('lid', ['#8fae92', '#52725a'], across) +
      stops('cup', ['#ffffff', '#cfd8d2'], across),
    560,
  )

/**
 * ink is given separately from the cloth, because a dark bag needs pale letters and a pale one
 * dark letters. The handle's loop is painted before the bag and disappears behind it; the two
 * short strips at the same x, 286 and 514, come at the end and look sewn onto the front.
 */
const tote = ([light, deep]: [string, string], ink: string) =>
  room(
    lights.sky,
    `${shade(400, 716, 230, 24)}<path d="M286 320Q286 120 400 120T514 320" fill="none" stroke="${deep}" stroke-width="28"/><path d="M196 300H604L636 690Q638 712 612 712H188Q162 712 164 690z" fill="url(#canvas)"/><path d="M196 300H604L607 336H193z" fill="#000" opacity="0.07"/>
<g stroke="#fff" stroke-opacity="0.2" stroke-width="2"><path d="M230 336L212 712M300 336L290 712M370 336L366 712M440 336L444 712M510 336L522 712M570 336L592 712"/></g>
${words('写下来，', 400, 470, 58, ink, `${middle} font-weight="600"`)}${words('就清楚了一半', 400, 546, 42, ink, middle)}<path d="M318 584H482" stroke="${ink}" stroke-width="4"/><path d="M286 330V384M514 330V384" stroke="${deep}" stroke-width="28"/>`,
    stops('canvas', [light, deep], 'x1="0" y1="0" x2="1" y2="1"'),
    640,
  )

/**
 * Two translucent cones, one inside the other, make the light brighter towards the middle; they
 * come first, so lamp and book stand in it. The shadow has 0.6 instead of the usual 0.35 to show
 * up on this dark table.
 */
const lamp = () =>
  room(
    lights.night,
    `<path d="M330 300L116 700H640L470 300z" fill="#ffe3a1" opacity="0.28"/><path d="M350 300L220 700H560L450 300z" fill="#ffe9b8" opacity="0.32"/>${shade(590, 704, 120, 18, 0.6)}
<path d="M590 690V360L430 190" fill="none" stroke="#e6e2da" stroke-width="15" stroke-linejoin="round"/><circle cx="590" cy="360" r="16" fill="#c9a76a"/><rect x="500" y="680" width="180" height="24" rx="12" fill="#e6e2da"/><path d="M318 300Q322 176 410 170T486 300z" fill="#f3efe6"/><ellipse cx="402" cy="300" rx="84" ry="14" fill="#ffefc2"/>
<path d="M176 676Q270 640 350 676Q430 640 524 676V706Q430 676 350 706Q270 676 176 706z" fill="#fffaf0"/><path d="M350 676V706" stroke="#cdbf9f" stroke-width="3"/><path d="M206 676q70 -20 122 0M374 676q70 -20 122 0" fill="none" stroke="#d8cbaf" stroke-width="3"/>`,
    '',
    640,
  )

/**
 * The three characters are separate texts, 60 apart, which gives upright writing without relying
 * on a browser's support for vertical text. Body and cap share one gradient, which stretches to
 * the width of each.
 */
const flask = () =>
  room(
    lights.dusk,
    `${shade(410, 714, 130, 22)}<path d="M296 262V672Q296 712 336 712H464Q504 712 504 672V262z" fill="url(#steel)"/><path d="M296 262Q300 226 322 212H478Q500 226 504 262z" fill="#c98a70"/><rect x="318" y="112" width="164" height="104" rx="18" fill="url(#steel)"/><path d="M318 190H482" stroke="#000" stroke-opacity="0.12" stroke-width="5"/><path d="M326 290V668" stroke="#fff" stroke-opacity="0.45" stroke-width="13" stroke-linecap="round"/>
${words('还', 400, 430, 46, '#fff4ea', middle)}${words('热', 400, 490, 46, '#fff4ea', middle)}${words('着', 400, 550, 46, '#fff4ea', middle)}`,
    stops('steel', ['#dfa088', '#a4614a'], across),
    600,
  )

const album = () => {
  // Turns around the upper left corner of the print, so an angle of -5 lifts the right side by
  // about 15. The captions are not part of it and stay level.
  const photo = (x: number, y: number, turn: number, sky: string, hill: string) =>
    `<g transform="translate(${x} ${y}) rotate(${turn})"><rect width="170" height="196" fill="#1d130a" opacity="0.3" filter="url(#soft)"/><rect width="170" height="196" rx="4" fill="#fffdf8"/><rect x="12" y="12" width="146" height="136" fill="${sky}"/><circle cx="116" cy="50" r="17" fill="#fff3c9"/><path d="M12 120Q52 70 92 110T158 92V148H12z" fill="${hill}"/></g>`
  return desk(
    lights.dusk,
    `<rect x="120" y="230" width="560" height="400" rx="20" fill="#2b1d10" opacity="0.4" filter="url(#soft)"/><rect x="110" y="210" width="580" height="400" rx="16" fill="#7c4a3d"/><rect x="126" y="224" width="548" height="372" rx="8" fill="#f6ecdf"/><path d="M400 224V596" stroke="#d9c6b1" stroke-width="4"/>
${photo(166, 270, -5, '#cfe3f1', '#7fa08a')}${photo(446, 262, 4, '#f6d8bd', '#b9795b')}${words('外婆的院子', 176, 540, 24, '#7c4a3d')}${words('第一次爬山', 470, 540, 24, '#7c4a3d')}`,
  )
}

/**
 * Places are shares of the width and height, so the same landscape fits the square, the tall
 * poster and the low header. The sun's radius follows the width alone: 64 at a width of 800,
 * whatever the height. The ranges go from far and pale to near and dark, and more is painted over
 * them.
 */
const hills = (width: number, height: number, more: string) =>
  svg(
    width,
    height,
    `<defs>${stops('sky', ['#dfeaf3', '#fbe9d2'])}</defs><rect width="${width}" height="${height}" fill="url(#sky)"/><circle cx="${width * 0.72}" cy="${height * 0.3}" r="${width * 0.08}" fill="#ffd9a0"/>
<path d="M0 ${height * 0.6}Q${width * 0.25} ${height * 0.34} ${width * 0.5} ${height * 0.54}T${width} ${height * 0.44}V${height}H0z" fill="#a9c1c9"/><path d="M0 ${height * 0.74}Q${width * 0.3} ${height * 0.5} ${width * 0.6} ${height * 0.68}T${width} ${height * 0.6}V${height}H0z" fill="#6f949b"/><path d="M0 ${height * 0.9}Q${width * 0.4} ${height * 0.66} ${width} ${height * 0.84}V${height}H0z" fill="#43656b"/>${more}`,
  )

/**
 * The tent's opening has the colour of the nearest range, so it looks as if one sees through it.
 */
const camp = hills(
  S,
  S,
  `<path d="M300 640L400 470L500 640z" fill="#f6e3c2"/><path d="M400 470L500 640H430z" fill="#dcbf90"/><path d="M382 640L400 560L418 640z" fill="#43656b"/>${words('走读营', 64, 130, 62, '#35545a', 'font-weight="600"')}${words('在山里，把一年想一遍', 66, 180, 28, '#4d6f75')}`,
)

/**
 * A cover of 360 by 500 with its corner at 0, 0 and no svg around it, so that callers can place
 * and scale it with a group. They also have to provide the soft filter for its shadow.
 */
const bookCover = (body: string) =>
  `<rect x="12" y="16" width="360" height="500" rx="10" fill="#2b1d10" opacity="0.4" filter="url(#soft)"/><rect width="360" height="500" rx="8" fill="#f4efe4"/><rect width="22" height="500" rx="8" fill="#000" opacity="0.08"/>
<path d="M66 330q60 -80 114 -30t114 -40" fill="none" stroke="#c8674f" stroke-width="8" stroke-linecap="round"/><circle cx="66" cy="330" r="13" fill="#33475f"/><circle cx="180" cy="300" r="13" fill="#33475f"/><circle cx="294" cy="260" r="13" fill="#c8674f"/>
${words('把事情', 56, 110, 54, '#33475f', 'font-weight="600"')}${words('想明白', 56, 178, 54, '#33475f', 'font-weight="600"')}${words('九步，从一团乱麻到第一步', 56, 436, 20, '#6a7686')}${body}`

/**
 * The thumbnail gets the soft filter from desk; poster and head lie on hills and define it
 * themselves. On the poster the cover is 360 * 1.17, about 421 wide, so starting at 190 centres it
 * on 800. The words on the white panel start at 300 to keep its left part free.
 */
const book = {
  thumb: desk(lights.sky, `<g transform="translate(220 140)">${bookCover('')}</g>`),
  /** Leaves room for the code at the lower left. */
  poster: hills(
    S,
    1422,
    `<defs>${soft}</defs><g transform="translate(190 210) scale(1.17)">${bookCover('')}</g>${words('一个晚上读完，', 400, 920, 44, '#fff', middle)}${words('一辈子用得上。', 400, 984, 44, '#fff', middle)}<rect x="40" y="1150" width="720" height="240" rx="24" fill="#fff"/>${words('扫码开始读', 300, 1262, 40, '#33475f', 'font-weight="600"')}${words('《把事情想明白》电子书', 300, 1316, 26, '#6a7686')}`,
  ),
  inside: openNotebook(),
  head: hills(
    S,
    560,
    `<defs>${soft}</defs><g transform="translate(70 60) scale(0.86)">${bookCover('')}</g>${words('九章', 450, 236, 42, '#33475f', 'font-weight="600"')}${words('九个普通的决定', 450, 286, 28, '#33475f')}${words('买一次，一直能读', 450, 500, 26, '#fff')}`,
  ),
}

/**
 * Takes off the outer svg tag and puts id before the names of gradients and filters and before the
 * references to them. Without this, two drawings in one document would both have a table and a
 * soft, and the second would be painted with the first one's. With id a, soft becomes asoft in
 * both places. Ids must consist of letters, digits or underscores to be found.
 */
const inner = (drawing: string, id: string) =>
  drawing
    .replace(/^<svg [^>]+>|<\/svg>$/g, '')
    .replace(/id="(\w+)"/g, `id="${id}$1"`)
    .replace(/url\(#(\w+)\)/g, `url(#${id}$1)`)
/**
 * The viewBox leaves out 80 on the left and right. What remains, 640 by 800, has the same
 * proportions as 360 by 450, so nothing is stretched or cut further. The window scales it by a
 * third, which makes 450 the banner's height of 150.
 */
const tile = (drawing: string, id: string, x: number) =>
  `<svg x="${x}" y="0" width="360" height="450" viewBox="80 0 640 800" preserveAspectRatio="xMidYMid slice">${inner(drawing, id)}</svg>`

/**
 * Drawn once, because it serves both as a picture of its own and in the shop window.
 */
const blue = notebook(['#6f8fbd', '#3f5f8f'], '#e0b35c')

/** As wide as the page and 150 high: without a size of its own nothing is cut off. */
const shopWindow = `<svg xmlns="http://www.w3.org/2000/svg"><rect width="100%" height="100%" fill="#f4ead9"/><svg x="100%" overflow="visible"><g transform="translate(-228) scale(0.3333)">${tile(tea(), 'b', 0)}${tile(blue, 'a', 360)}</g></svg><g transform="translate(-12) scale(0.3333)"><path d="M36 0H470V450H36z" fill="#f4ead9"/>${words('给自己', 112, 178, 62, '#4a3c2a', 'font-weight="600"')}${words('留一张桌子', 112, 256, 62, '#4a3c2a', 'font-weight="600"')}${words('本子、茶、一盏灯', 114, 318, 28, '#8a765a')}</g></svg>`

/**
 * Keys are file names, and the drawings are made while the module loads. Mind the order of the
 * colours: notebook, hourglass and tote take the light one first, fountainPen the dark one.
 */
export const goodsPictures: Record<string, string> = {
  'banner.svg': shopWindow,
  'notebook-blue.svg': blue,
  'notebook-green.svg': notebook(['#8fb18f', '#54775a'], '#e7cfa0'),
  'notebook-red.svg': notebook(['#c98670', '#94503f'], '#efd9b4'),
  'notebook-open.svg': openNotebook(),
  'week.svg': deskPad(),
  'pen-black.svg': fountainPen(['#23262e', '#6b7080']),
  'pen-teal.svg': fountainPen(['#1f5558', '#5f9c9c']),
  'cards.svg': questionCards(),
  'hourglass-blue.svg': hourglass(['#9db9d9', '#5d82ad']),
  'hourglass-rose.svg': hourglass(['#eebfae', '#cc8673']),
  'tea.svg': tea(),
  'tote-plain.svg': tote(['#fbf5e8', '#e0d3b8'], '#4b4335'),
  'tote-ink.svg': tote(['#5c6b84', '#37455d'], '#f5efe2'),
  'lamp.svg': lamp(),
  'flask.svg': flask(),
  'album.svg': album(),
  'camp.svg': camp,
  'book.svg': book.thumb,
  'book-poster.svg': book.poster,
  'book-inside.svg': book.inside,
  'book-head.svg': book.head,
}
