// Covers of the works in server/content/works: a flat scene each, on a field of 400 by 300.

const circle = (x: number, y: number, radius: number, colour: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${colour}"/>`
/**
 * Here x and y are the upper left corner, while circle takes its centre. The corner is the radius
 * of the rounding; grounds, floors and other parts that run to the edge of the field pass 0, or
 * the corners of the picture would show through. SVG uses rx for both directions when ry is not
 * given.
 */
const box = (x: number, y: number, width: number, height: number, colour: string, corner = 4) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${corner}" fill="${colour}"/>`
/**
 * Filled, without an outline. One path may hold several pieces of the same colour, each begun by
 * its own M, like the two triangles above the head in cat.
 */
const shape = (path: string, colour: string) => `<path d="${path}" fill="${colour}"/>`
/**
 * Without fill="none" a bent path would be filled with black, which is the default in SVG. Round
 * caps reach half the width beyond both ends: with the usual width of 6, a stroke from 20 to 60
 * covers 17 to 63.
 */
const line = (path: string, colour: string, width = 6) =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
/**
 * Calls draw with 0 up to count - 1 and joins the pieces in that order, so where they overlap the
 * later one lies on top. Rows can be nested: table runs 3 places inside each of 5, which makes 15
 * boxes, and the colour index (x + y) % 5 shifts the colours by one from line to line.
 */
const row = (count: number, draw: (place: number) => string) =>
  Array.from({ length: count }, (_, place) => draw(place)).join('')

/**
 * The colours from here to rose are shared by many covers, and some of them by the faces too, so
 * changing one changes pictures all over. A tint that belongs to a single scene is written out
 * there. This one draws outlines, clock hands and eyes.
 */
const ink = '#3d4457'
/**
 * A warm white for sheets, the face of a dial and the frame of a window; scenes that want a plain
 * white write #fff.
 */
const paper = '#fffdf7'
const wood = '#c98f5c'
/**
 * Goes with wood where a piece of furniture needs two tones, such as the legs under the lighter
 * seat in chair.
 */
const dark = '#9c6a3f'
const red = '#e2725b'
const gold = '#f2b84b'
/**
 * The cover that is also called leaf is a property of covers, so it does not clash with this
 * constant.
 */
const leaf = '#6fa287'
const sea = '#5b8db8'
const rose = '#e9a6a6'

/** The ground, the floor, and what stands on it. */
const scene = (ground: string, floor: string, ...things: string[]) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300" width="400" height="300">${box(0, 0, 400, 300, ground, 0)}${floor && box(0, 226, 400, 74, floor, 0)}${things.join('')}</svg>`

/**
 * The size is the outer radius, and the rim is what the paper face leaves free: at 78 the face has
 * a radius of 65.52, so about 12.5 of rim shows. The hands are the same on every dial, one
 * straight up for half the size and one to the lower right. Distances grow with size, but the dots
 * and the thickness of the hands do not, so a much smaller dial would look crowded.
 */
const dial = (x: number, y: number, size: number, rim: string) =>
  circle(x, y, size, rim) +
  circle(x, y, size * 0.84, paper) +
  row(12, (hour) => {
    // A twelfth of a turn for each hour, 30 degrees, counted from the top.
    const angle = (hour * Math.PI) / 6
    // At 0.7 of the size the dots stay inside the face, which ends at 0.84.
    const far = size * 0.7
    // Sine for x and minus cosine for y start at twelve and go clockwise, as y grows downwards in
    // SVG. Hour 0 lies straight above the centre, hour 3 has an angle of half pi and lies to the
    // right at (x + far, y). Hours 0, 3, 6 and 9 leave no remainder and get the dot of radius 4,
    // the others one of 2.
    return circle(x + far * Math.sin(angle), y - far * Math.cos(angle), hour % 3 ? 2 : 4, ink)
  }) +
  line(`M${x} ${y}V${y - size * 0.5}M${x} ${y}l${size * 0.36} ${size * 0.2}`, ink)

/**
 * Hides the browser's global of the same name within this module, so that global cannot be reached
 * by its bare name here. The cover called window is only a property and has nothing to do with
 * this function; cat is the scene that calls it. The four panes fill the frame exactly: 10 + 46 +
 * 8 + 46 + 10 makes 120 across, and 10 + 52 + 8 + 50 + 10 makes 130 down. Whoever changes the
 * frame has to change the panes with it.
 */
const window = (x: number, y: number, sky: string) =>
  box(x, y, 120, 130, paper, 8) +
  box(x + 10, y + 10, 46, 52, sky) +
  box(x + 64, y + 10, 46, 52, sky) +
  box(x + 10, y + 70, 46, 50, sky) +
  box(x + 64, y + 70, 46, 50, sky)

/**
 * The point (x, y) is the upper left corner of the cup, which is 70 wide and 76 high. The handle
 * comes first because both its ends lie inside the cup and have to be covered by it. The steam is
 * white, so it needs a darker ground, and it rises from y - 14 to y - 58: with y at 146, as in
 * cup, it ends at 88, so that much room has to be free above.
 */
const mug = (x: number, y: number, colour: string) =>
  line(`M${x + 62} ${y + 16}q30 0 26 22t-30 18`, colour, 9) +
  shape(`M${x} ${y}h70v52q0 24-24 24h-22q-24 0-24-24z`, colour) +
  line(`M${x + 20} ${y - 14}q-8-12 0-22t0-22M${x + 46} ${y - 14}q-8-12 0-22t0-22`, '#fff', 5)

/**
 * Each value is a whole SVG document as text. Within a scene the order of the things is their
 * depth, since SVG paints later ones over earlier ones, and several drawings depend on it. In moon
 * a second circle, moved by 14 to the left and 8 up, cuts a crescent out of the first because it
 * has the colour of the ground; the hole in the disc of spring works the same way. If the ground
 * of such a scene changes, these circles must change too.
 */
export const covers: Record<string, string> = {
  watch: scene(
    '#e8edf5',
    '',
    box(170, 0, 60, 300, dark, 0),
    row(4, (at) => circle(200, 18 + at * 16, 4, '#7d5230')),
    dial(200, 150, 78, gold),
    box(276, 142, 16, 16, gold),
  ),
  spring: scene(
    '#f3ecdf',
    wood,
    line('M130 200q0-60 30-60t30 60 30-60 30 60 30-60', ink, 5),
    circle(300, 196, 16, gold),
    circle(300, 196, 6, '#f3ecdf'),
    line('M70 120l60 60M84 108l50 68', '#8f99ad', 6),
  ),
  clock: scene(
    '#fde9e4',
    '#f4c9bd',
    shape('M120 232l24-30h112l24 30z', red),
    dial(200, 136, 84, red),
    circle(140, 62, 18, gold),
    circle(260, 62, 18, gold),
  ),
  moon: scene(
    '#27334d',
    '#1d2740',
    circle(300, 70, 34, '#ffe9a8'),
    circle(286, 62, 30, '#27334d'),
    row(6, (at) => circle(40 + at * 44, 40 + ((at * 37) % 60), 2, '#fff')),
    box(70, 168, 230, 58, '#dfe7f5', 8),
    box(70, 150, 62, 34, '#fff', 12),
    shape('M130 168h170v40H118z', '#8fb0dc'),
    box(60, 130, 12, 112, '#aab6cc'),
    circle(340, 150, 12, red),
    line('M340 162v60', '#aab6cc', 4),
  ),
  curtain: scene(
    '#fff3d6',
    '#e2d3b0',
    circle(200, 110, 56, gold),
    row(5, (at) => box(at * 30, 0, 27, 240, at % 2 ? '#5d6b8c' : '#6c7b9e', 6)),
    row(5, (at) => box(253 + at * 30, 0, 27, 240, at % 2 ? '#6c7b9e' : '#5d6b8c', 6)),
    line('M0 12h400', dark, 10),
  ),
  notebook: scene(
    '#e4f0ea',
    '',
    box(110, 46, 190, 220, leaf, 10),
    box(124, 46, 176, 212, paper, 6),
    row(6, (at) =>
      line(`M146 ${84 + at * 26}h${at === 5 ? 70 : 130}`, at === 5 ? red : '#b9c6be', 5),
    ),
    line('M330 250l22-120', gold, 12),
  ),
  table: scene(
    '#e9f0fb',
    '',
    box(90, 30, 220, 250, '#fff', 14),
    row(5, (y) =>
      row(3, (x) =>
        box(
          108 + x * 64,
          52 + y * 42,
          56,
          32,
          [gold, rose, '#9ec5e8', '#a9d3b8', '#c9b8e8'][(x + y) % 5]!,
          6,
        ),
      ),
    ),
    circle(200, 30, 12, red),
  ),
  pencil: scene(
    '#fdf2e2',
    '',
    box(70, 60, 200, 190, paper, 6),
    line('M100 100l22 22M122 100l-22 22M150 100l22 22M172 100l-22 22', red, 7),
    line('M100 160h130M100 190h96', '#d8ccb6', 6),
    shape('M230 214l84-132 30 19-84 132-34 16z', gold),
    shape('M230 214l-4 35 34-16z', ink),
  ),
  truck: scene(
    '#fde3c0',
    '#8b8f9c',
    circle(320, 66, 36, '#f79f5f'),
    box(40, 120, 210, 96, leaf, 6),
    row(5, (at) => circle(66 + at * 40, 116, 22, at % 2 ? '#4e8a68' : '#5f9c79')),
    box(252, 140, 84, 76, red, 10),
    box(288, 152, 40, 30, '#dff0fb', 4),
    circle(92, 220, 24, ink),
    circle(190, 220, 24, ink),
    circle(296, 220, 24, ink),
    row(4, (at) => box(at * 110, 268, 60, 6, '#fff', 2)),
  ),
  road: scene(
    '#dfeaf2',
    '',
    shape('M0 170q100-60 200-20t200-30v180H0z', '#a8c3a4'),
    box(0, 150, 400, 22, '#7b8496', 0),
    row(5, (at) => line(`M${20 + at * 90} 172q45-60 90 0`, '#7b8496', 10)),
    row(5, (at) => box(14 + at * 90, 170, 14, 90, '#8f98a8', 0)),
    shape('M0 250q100-20 200 0t200 0v50H0z', sea),
    box(150, 128, 46, 22, red, 5),
    box(196, 134, 18, 16, gold, 4),
  ),
  wallet: scene(
    '#f5efe4',
    '#e2d6c0',
    box(90, 110, 220, 140, dark, 16),
    box(106, 88, 150, 60, '#a9cdb4', 6),
    box(126, 76, 150, 60, '#c4dfca', 6),
    box(90, 130, 220, 120, wood, 16),
    circle(274, 190, 13, gold),
    row(3, (at) => circle(60 + at * 8, 236 - at * 14, 20, at % 2 ? gold : '#e5a535')),
  ),
  chair: scene(
    '#eef1ea',
    '',
    row(4, (y) =>
      row(5, (x) =>
        box(x * 82 - (y % 2) * 30, 214 + y * 24, 78, 21, (x + y) % 2 ? '#d5c3a6' : '#c9b594', 1),
      ),
    ),
    line('M150 140l-22 116M252 140l22 116M206 140l8 96', dark, 12),
    box(132, 130, 138, 20, wood, 10),
    line('M160 130V52M242 130V52', wood, 12),
    box(146, 44, 112, 26, wood, 12),
  ),
  ruler: scene(
    '#f6eade',
    '#cfae88',
    box(120, 0, 90, 240, paper, 0),
    row(9, (at) => line(`M134 ${216 - at * 24}h${at % 2 ? 26 : 44}`, ink, 3)),
    box(210, 0, 16, 240, wood, 0),
    circle(296, 130, 20, '#f3c9a5'),
    shape('M270 226v-50q0-22 26-22t26 22v50z', sea),
    line('M276 112q20-20 40 0', ink, 9),
  ),
  desk: scene(
    '#e8ebf2',
    '#d3d8e4',
    box(60, 140, 280, 18, wood, 4),
    line('M82 158v92M318 158v92', dark, 12),
    box(150, 116, 80, 24, paper, 2),
    line('M270 140l-14-50 40-24', ink, 6),
    shape('M282 50l44 20-34 26z', gold),
    line('M24 140v-0M30 122v36M22 130l8-8 8 8M22 150l8 8 8-8', red, 4),
  ),
  pot: scene(
    '#fbe4d8',
    '#d9a88c',
    line('M150 96q-12-16 0-30t0-30M200 96q-12-16 0-30t0-30M250 96q-12-16 0-30t0-30', '#fff', 7),
    box(104, 112, 192, 16, '#5a4a46', 8),
    shape('M112 130h176v60q0 44-44 44h-88q-44 0-44-44z', '#6d5a55'),
    line('M92 150h20M288 150h20', '#5a4a46', 12),
    shape('M24 214h60q-4 34-30 34t-30-34z', '#fff'),
    line('M24 216h60', sea, 5),
  ),
  music: scene(
    '#3d3f63',
    '#31335a',
    row(5, (at) => {
      // Five figures stand 72 apart at 56, 128, 200, 272 and 344, so the group is centred on the
      // field, which is 400 wide. Another figure would need a new start and step.
      const x = 56 + at * 72
      // Negative means higher, as y grows downwards. The figures at places 1 and 3 go up by 18,
      // and lift is added to the starting height of each part, so that a figure moves as a whole:
      // its head is at 102 instead of 120 and its body ends at 204 instead of 222.
      const lift = at % 2 ? -18 : 0
      // Head first, then the band over it, the body and the arms on top. The list of colours has
      // one for each of the five places; a sixth place would put the word undefined into the
      // markup, which the exclamation mark keeps the type check from reporting. The left arm rises
      // by 30 in the lifted figures and by only 4 in the others, while the right one rises by 30
      // in all of them.
      return (
        circle(x, 120 + lift, 17, '#f3c9a5') +
        line(`M${x - 18} ${122 + lift}q0-26 18-26t18 26`, gold, 6) +
        shape(
          `M${x - 22} ${222 + lift}v-56q0-22 22-22t22 22v56z`,
          [red, leaf, sea, rose, gold][at]!,
        ) +
        line(
          `M${x - 20} ${160 + lift}l-14-${at % 2 ? 30 : 4}M${x + 20} ${160 + lift}l14-30`,
          '#f3c9a5',
          7,
        )
      )
    }),
  ),
  phone: scene(
    '#e6f3ea',
    '',
    box(136, 26, 128, 250, ink, 20),
    box(146, 44, 108, 212, '#f2f5f9', 8),
    box(156, 60, 66, 26, '#fff', 10),
    box(156, 94, 78, 26, '#fff', 10),
    box(170, 130, 76, 30, '#95dc8b', 10),
    box(190, 170, 56, 30, '#95dc8b', 10),
    line('M296 120q30 0 30 26t-30 26M104 120q-30 0-30 26t30 26', gold, 8),
  ),
  drop: scene(
    '#e2eef6',
    '',
    box(60, 60, 180, 26, '#9aa6b5', 12),
    box(214, 60, 30, 66, '#9aa6b5', 10),
    box(120, 36, 60, 16, red, 8),
    line('M150 52v14', '#7c8796', 8),
    shape('M229 150q24 34 0 46-24-12 0-46z', sea),
    shape('M229 214q16 24 0 32-16-8 0-32z', sea),
    shape('M300 262q0-56 32-56t32 56zM308 216l-2-26 18 14zM356 216l2-26-18 14z', '#e39a55'),
    circle(322, 224, 3, ink),
    circle(342, 224, 3, ink),
  ),
  stopwatch: scene(
    '#efe9f8',
    '#dccff0',
    box(188, 30, 24, 28, '#7a6a9c', 6),
    dial(200, 150, 94, '#9a86c4'),
    shape('M200 150V86a64 64 0 0 1 55 32z', 'rgb(226 114 91 / 45%)'),
  ),
  lift: scene(
    '#e9ebee',
    '#c9ced6',
    box(110, 40, 180, 190, '#8e99a8', 4),
    box(122, 66, 76, 164, '#c6d0dc', 2),
    box(202, 66, 76, 164, '#c6d0dc', 2),
    box(198, 66, 6, 164, '#5f6b7a', 0),
    circle(200, 53, 8, gold),
    circle(326, 140, 12, '#fff'),
    circle(326, 140, 7, red),
    circle(344, 168, 14, '#f3c9a5'),
    shape('M326 236v-34q0-18 18-18t18 18v34z', sea),
    line('M330 188l-4-30', '#f3c9a5', 6),
  ),
  envelope: scene(
    '#e6ecf7',
    '',
    row(
      4,
      (at) =>
        `<g transform="rotate(${at * 7 - 12} 200 150)">${box(96, 80, 208, 140, at === 3 ? '#fff' : '#cbd7ec', 8)}</g>`,
    ),
    line('M106 100l96 74 90-90', '#8aa0c4', 7),
    circle(292, 214, 20, red),
  ),
  fridge: scene(
    '#e5f4f1',
    '#b9dcd4',
    box(130, 24, 140, 226, '#fff', 14),
    line('M130 100h140', '#c3d6d2', 5),
    box(144, 56, 8, 30, '#9fb7b2'),
    box(144, 118, 8, 50, '#9fb7b2'),
    box(176, 40, 34, 34, gold, 2),
    box(216, 52, 30, 30, rose, 2),
    box(180, 120, 60, 44, '#fff6cf', 2),
    line('M188 134h44M188 148h30', '#c9b878', 4),
    row(3, (at) => shape(`M${286 + at * 26} 244q12-22 24 0z`, '#f2e3c4')),
  ),
  pool: scene(
    '#bfe3ee',
    '',
    box(0, 120, 400, 180, '#5fb3cf', 0),
    row(3, (at) =>
      line(`M0 ${160 + at * 48}q25-12 50 0t50 0 50 0 50 0 50 0 50 0 50 0 50 0`, '#8bd0e4', 6),
    ),
    circle(210, 140, 22, '#f3c9a5'),
    shape('M188 138q0-26 22-26t22 26z', red),
    line('M150 168q30-30 60-8M232 168l56-14', '#f3c9a5', 12),
    line('M330 70v80M362 70v80M330 96h32M330 120h32', '#fff', 7),
  ),
  flag: scene(
    '#fdebc8',
    '',
    shape('M0 190l90-90 80 70 90-110 140 140v100H0z', '#b7c58e'),
    box(0, 220, 400, 80, '#dcb276', 0),
    line('M0 252h400M0 280h400', '#fff', 4),
    line('M330 220V70', ink, 6),
    shape('M333 70h56l-16 20 16 20h-56z', red),
    row(
      4,
      (at) =>
        circle(70 + at * 46, 192, 10, '#f3c9a5') +
        box(62 + at * 46, 202, 16, 26, [sea, red, leaf, gold][at]!, 6),
    ),
    shape('M266 236q0-20 22-20h18l8-10 6 14-6 10v16h-8v-8h-22v8h-8z', '#a97142'),
  ),
  lighthouse: scene(
    '#22395a',
    '',
    shape('M214 78L400 20v100z', 'rgb(255 233 168 / 40%)'),
    shape('M184 78L0 40v80z', 'rgb(255 233 168 / 25%)'),
    shape('M176 240l10-140h28l10 140z', '#fff'),
    shape('M181 172l3-36h32l3 36z', red),
    box(182, 64, 36, 34, '#ffe9a8', 4),
    shape('M176 64l24-24 24 24z', red),
    shape('M120 246q80-40 160 0z', '#4c5a6e'),
    box(0, 240, 400, 60, '#2e5f8a', 0),
    line('M30 264h60M150 276h80M290 262h70', '#5b8db8', 5),
  ),
  leaf: scene(
    '#f7efe9',
    '',
    box(60, 70, 140, 180, paper, 6),
    box(200, 70, 140, 180, '#fff', 6),
    line('M200 70v180', '#d9c9b8', 5),
    row(5, (at) => line(`M82 ${104 + at * 26}h96`, '#d9cfc2', 5)),
    shape('M270 214q-50-50 6-116 50 66-6 116z', leaf),
    line('M271 224l4-100', '#4d7f64', 4),
  ),
  book: scene(
    '#e3edf0',
    '#a9c6cc',
    shape('M110 250h170l26-30H136z', '#5a7f8b'),
    box(130, 190, 160, 34, red, 4),
    box(142, 196, 150, 22, paper, 2),
    box(120, 150, 150, 36, sea, 4),
    box(130, 157, 142, 22, paper, 2),
    shape('M160 96h100q-6 44-50 44t-50-44z', '#fff'),
    line('M160 98h100', sea, 5),
    line('M190 84q-8-12 0-24M226 84q-8-12 0-24', '#fff', 5),
  ),
  window: scene(
    '#dfeee6',
    '',
    shape('M0 160q120-30 200 0t200-10v150H0z', '#86b7c9'),
    line('M40 200h70M180 230h90M300 190h60', '#b8dbe6', 5),
    box(0, 250, 400, 50, '#a3b98c', 0),
    line('M110 214h180M126 214v40M274 214v40', dark, 9),
    line('M110 186h180', dark, 9),
    circle(250, 150, 15, '#f3c9a5'),
    shape('M228 212v-26q0-20 22-20t22 20v26z', red),
    circle(60, 70, 26, '#fff6cf'),
  ),
  coffee: scene(
    '#efe5db',
    '#c8ae94',
    box(110, 30, 180, 200, '#6b4f3c', 6),
    box(126, 46, 148, 110, '#f7dfae', 4),
    circle(264, 180, 7, gold),
    line('M200 66l-34 30M200 66l34 30', ink, 3),
    box(152, 94, 96, 34, paper, 4),
    line('M168 111h64', red, 6),
  ),
  cup: scene(
    '#e7dccf',
    '#b99878',
    mug(150, 146, '#fff'),
    box(250, 40, 116, 76, '#3f4a45', 6),
    line('M268 66h60M268 86h34', '#d6e0da', 5),
  ),
  cat: scene(
    '#fcecd8',
    '#d9b48a',
    window(240, 40, '#bfe0ef'),
    box(70, 196, 140, 14, dark),
    line('M88 210v50M192 210v50', dark, 9),
    shape('M104 196q-6-80 38-80t38 80z', '#ec9a4e'),
    circle(142, 98, 30, '#ec9a4e'),
    shape('M116 86l-4-32 26 16zM168 86l4-32-26 16z', '#ec9a4e'),
    circle(132, 96, 3, ink),
    circle(152, 96, 3, ink),
    line('M176 190q34 0 30-40', '#ec9a4e', 11),
  ),
  scale: scene(
    '#eaf1ff',
    '#cfdcf5',
    line('M200 60v176', ink, 8),
    line('M90 100L310 76', ink, 8),
    line('M90 100l-34 66M90 100l34 66M310 76l-34 66M310 76l34 66', '#8a94ab', 4),
    shape('M46 166h88q-8 30-44 30t-44-30z', red),
    shape('M266 142h88q-8 30-44 30t-44-30z', sea),
    box(150, 230, 100, 16, ink, 8),
  ),
  call: scene(
    '#fff0e0',
    '#e9c49f',
    circle(290, 90, 40, '#fff'),
    line('M270 84h40M270 100h24', '#e0b48a', 6),
    shape('M262 116l-12 26 32-16z', '#fff'),
    shape('M60 180h150q-6 46-75 46t-75-46z', ink),
    line('M210 190h70', ink, 12),
    shape('M84 178q46-34 90 0l26-14v28l-26-14q-44 20-90 0z', '#b9c9d9'),
    circle(102, 176, 3, ink),
  ),
  lamp: scene(
    '#34405c',
    '#2a344d',
    shape('M200 60L60 226h280z', 'rgb(255 225 150 / 35%)'),
    line('M200 0v46', '#8e99b3', 4),
    shape('M160 70q0-30 40-30t40 30z', gold),
    row(7, (at) => {
      // Seven places divided by 6, not 7, so that both ends of the half turn are taken: place 0
      // gives 0, place 3 a quarter turn and place 6 half a turn. Changing the count of the row
      // means changing this divisor too.
      const angle = (at / 6) * Math.PI
      // The minus makes the row run from left to right: 82 at place 0, 200 in the middle and 318
      // at place 6.
      const x = 200 - 118 * Math.cos(angle)
      // Together with x this gives the upper half of a flat ellipse, 118 wide and 46 high from its
      // centre. The ends are at 236 and the middle one at 190, so the places are closer together
      // towards the ends.
      const y = 236 - 46 * Math.sin(angle)
      // The body is as wide as the head, 26, and begins 12 below its centre, so it overlaps the
      // head by 1 and leaves no gap. The list holds exactly seven colours, one for each place.
      // Where neighbours overlap, the later figure covers the earlier one.
      return (
        circle(x, y, 13, '#f3c9a5') +
        box(x - 13, y + 12, 26, 28, [red, sea, leaf, gold, rose, sea, leaf][at]!, 9)
      )
    }),
  ),
  shelf: scene(
    '#f1ece2',
    '',
    box(40, 120, 320, 12, wood, 2),
    box(40, 240, 320, 12, wood, 2),
    row(6, (at) =>
      box(
        60 + at * 46,
        36 + (at % 3) * 6,
        38,
        84 - (at % 3) * 6,
        [red, sea, leaf, gold, rose, ink][at]!,
        3,
      ),
    ),
    row(9, (at) =>
      box(
        64 + at * 17,
        172 + (at % 2) * 8,
        11,
        68 - (at % 2) * 8,
        [sea, gold, rose, leaf, red][at % 5]!,
        2,
      ),
    ),
    line('M250 240l26-64', ink, 10),
    circle(318, 218, 20, '#9fc6a8'),
    box(304, 222, 28, 18, '#c97f5c', 3),
  ),
  growth: scene(
    '#e6f2ec',
    '#b9d8c6',
    row(5, (at) =>
      box(
        60 + at * 60,
        200 - at * 32,
        40,
        30 + at * 32,
        ['#cfe4d8', '#aad0bb', '#86bb9e', '#63a582', '#428f68'][at]!,
        6,
      ),
    ),
    line('M70 150l70-34 60 6 70-56 50-10', red, 6),
  ),
  letters: scene(
    '#ebe7f7',
    '#cbc2e8',
    row(3, (at) =>
      box(70 + at * 96, 90 - at * 16, 76, 130 + at * 16, ['#b4a7dd', '#9584cc', '#7563b6'][at]!, 8),
    ),
    row(3, (at) =>
      line(`M${86 + at * 96} ${116 - at * 16}h44M${86 + at * 96} ${136 - at * 16}h30`, '#fff', 5),
    ),
  ),
}

/**
 * These are keys of the table in faces, so a name has to be spelled the same in both; one that is
 * not listed gets short hair. Long hair changes two parts: another outline over the forehead, and
 * a box painted before the neck and the head. The box runs from 25 to 71 and the head from 29 to
 * 67, so 4 of it shows on either side. Painted any later it would cover the face.
 */
const longHair = new Set(['ning', 'xu', 'su', 'jiang'])
/**
 * Each lens is a circle of radius 7 made of two half arcs and centred on an eye, at 41 and 55, so
 * the two meet at 48 without a bridge. If the eyes move, the path has to move with them. In the
 * path the flags of an arc are written without spaces: 1014 reads as 1, 0 and then 14. The glasses
 * come last, so that they lie over the eyes and the hair.
 */
const glasses = new Set(['zhou', 'he'])

/** Faces of those who wrote them. */
export const faces = Object.fromEntries(
  Object.entries({
    zhou: ['#f2dfc2', dark, gold],
    ning: ['#d8e6f5', '#2f3b55', '#fff'],
    yu: ['#fdeac0', '#4a3a30', sea],
    liu: ['#dcebd9', '#2e2a28', red],
    shen: ['#e8e3da', '#5a4636', leaf],
    xu: ['#f8dfdc', '#a9a9ae', '#b5526b'],
    he: ['#dfe5ee', '#33363f', '#4f6f9f'],
    su: ['#e3f1e6', '#5b3a2e', gold],
    ma: ['#f4e6cf', '#2b2724', '#7d8f5a'],
    jiang: ['#e9e2f1', '#3b3145', '#8f7bb0'],
    ze: ['#eadfd3', '#2f2622', '#7b5a41'],
    feng: ['#e0eef2', '#3a2d24', '#6c97a8'],
  }).map(([name, [ground = '', hair = '', coat = '']]) => [
    name,
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96" width="96" height="96">${box(0, 0, 96, 96, ground, 0)}${longHair.has(name) ? box(25, 30, 46, 46, hair, 20) : ''}${shape('M14 96q2-30 34-30t34 30z', coat)}${box(41, 54, 14, 18, '#eebf9b', 6)}${circle(48, 42, 19, '#f6cfae')}${shape(longHair.has(name) ? 'M28 42q-2-24 20-24t20 24q-10-2-16-12-8 12-24 12z' : 'M28 38q0-21 20-21t20 21q-8-8-20-8t-20 8z', hair)}${circle(41, 44, 2, ink)}${circle(55, 44, 2, ink)}${line('M43 52q5 4 10 0', ink, 2)}${glasses.has(name) ? line('M34 44a7 7 0 1014 0 7 7 0 10-14 0M48 44a7 7 0 1014 0 7 7 0 10-14 0', ink, 1.5) : ''}</svg>`,
  ]),
)
