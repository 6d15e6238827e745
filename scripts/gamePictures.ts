// The pictures of the games: round landscapes in soft tints, with one thing drawn in them.
const tints = {
  blue: ['#dbe8ff', '#bcd3ff', '#2f6fd6'],
  green: ['#dcf2e6', '#b6e2cb', '#27845f'],
  sand: ['#fdeed6', '#f8d9a8', '#b06a1c'],
  lilac: ['#ebe5fa', '#d0c4f2', '#6f57c4'],
  rose: ['#fde3ea', '#f7c2d0', '#b5477d'],
  teal: ['#d9f1f3', '#ade0e4', '#14787f'],
} as const
/**
 * Made from the keys of tints, so a game that names a tint not listed there fails the type check.
 * The three colours of a tint are read by position, as sky, hill and ink; swapping two of them in
 * the list would still compile but recolour the pictures.
 */
type Tint = keyof typeof tints

/** What stands in each picture, on a field of 24 by 24. */
const games: Record<string, [Tint, string]> = {
  relax: ['blue', 'M17.500 14.500A7 7 0 119.500 6.500a5.500 5.500 0 008 8zM16 5v3M14.500 6.500h3'],
  radar: [
    'green',
    'M12 20a8 8 0 100-16 8 8 0 000 16zM12 16a4 4 0 100-8 4 4 0 000 8zM12 12l5.500-5.500M12 12.010V12',
  ],
  life: [
    'sand',
    'M12 20V9M12 13c0-3-2-5-5.500-5 0 3.500 2 5 5.500 5zM12 11c0-3.500 2-6 6-6 0 4-2 6-6 6zM8 20h8',
  ],
  hope: [
    'rose',
    'M12 19S5 15 5 10c0-4 5-4.500 7-1.500C14 5.500 19 6 19 10c0 5-7 9-7 9zM12 5V3M18 5l1-1M6 5L5 4',
  ],
  pocket: ['lilac', 'M6 12V8M9 11V5.500M12 11V4.500M15 11V6M6 12c0 5 2 8 6 8s6-3 6-7l1-3'],
  evolution: [
    'green',
    'M8 11a3 3 0 100-6 3 3 0 000 6zM16 11a3 3 0 100-6 3 3 0 000 6zM12 19a3 3 0 100-6 3 3 0 000 6z',
  ],
  forward: ['teal', 'M4 18c5 0 4-11 9-11h7M16.500 3.500L20 7l-3.500 3.500'],
  jiegou: ['sand', 'M9 4h6v4H9zM4 16h5v4H4zM15 16h5v4h-5zM12 8v4M6.500 16v-4h11v4'],
  kaixin: [
    'rose',
    'M12 20a8 8 0 100-16 8 8 0 000 16zM8.500 13.500c1 2 6 2 7 0M9 9.500v.500M15 9.500v.500',
  ],
  manifest: ['rose', 'M4 19l1-4L15.500 4.500l4 4L9 19zM13 7l4 4M4 21h14'],
  scratch: ['lilac', 'M4 6h16v12H4zM7 15l3-5 3 4 2-2 2 3M18 4l2-2'],
  fields: [
    'green',
    'M12 14a2 2 0 100-4 2 2 0 000 4zM12 5.500v-.010M17 7.500v-.010M19 12v-.010M17 17v-.010M12 19v-.010M7 17v-.010M5 12v-.010M7 7.500v-.010M12 16.500a4.500 4.500 0 100-9 4.500 4.500 0 000 9z',
  ],
  stairs: ['sand', 'M4 19h4v-4h4v-4h4V7h4M17 4l3 3-3 3'],
  findway: [
    'blue',
    'M12 20.500a8.500 8.500 0 100-17 8.500 8.500 0 000 17zM15.500 8.500l-2 5-5 2 2-5z',
  ],
  kehufields: [
    'teal',
    'M9 11.500a3 3 0 100-6 3 3 0 000 6zM3.500 19c.500-3 2.500-4.500 5.500-4.500s5 1.500 5.500 4.500M17 14a3.500 3.500 0 100-7',
  ],
  spacetime: [
    'lilac',
    'M5 12a7 3 0 1014 0 7 3 0 10-14 0M12 5a3 7 0 100 14 3 7 0 100-14M12 12.010V12',
  ],
  wanxiang: [
    'blue',
    'M12 12c1 0 1.500.500 1.500 1.500C13.500 15 12 16 10.500 16 8 16 6.500 14 6.500 12 6.500 9 9 6.500 12 6.500c4 0 6.500 3 6.500 6.500 0 4-3 7-7 7',
  ],
  'wjg-firststeps': [
    'green',
    'M7 19c-2 0-2.500-2-2-4 .500-1.500 2.500-1.500 3 0 .500 2 1 4-1 4zM16.500 12c-2 0-2.500-2-2-4 .500-1.500 2.500-1.500 3 0 .500 2 1 4-1 4z',
  ],
  'wjg-qicai': ['rose', 'M4 17a8 8 0 0116 0M7 17a5 5 0 0110 0M10 17a2 2 0 014 0'],
  'wjg-energyjiegou': ['sand', 'M5 6h14l-2 3H7zM8 11h8l-1.500 3h-5zM10.500 16h3L12 19z'],
  'wjg-kedou': [
    'green',
    'M12 20c-4 0-6-3-6-6.500C6 9 10 6 12 3.500c2 2.500 6 5.500 6 10 0 3.500-2 6.500-6 6.500zM12 16a2 2 0 100-4 2 2 0 000 4z',
  ],
  'wjg-xinzhi': ['teal', 'M12 3.500l7 4v8l-7 4-7-4v-8zM12 11.500l7-4M12 11.500l-7-4M12 11.500v8'],
  newenergy: ['sand', 'M13 3L6 13h5l-1 8 7-10h-5z'],
  mymuseum: ['lilac', 'M4 9l8-5 8 5M5 9h14M7 9v8M12 9v8M17 9v8M4 19h16'],
  mycreate: ['blue', 'M12 4v16M5 8l7-4 7 4M5 16l7 4 7-4M5 8v8M19 8v8'],
  myfilm: [
    'rose',
    'M4 7h16v11H4zM4 11h16M8 7l-1.500 4M13 7l-1.500 4M18 7l-1.500 4M11 13.500v3l2.500-1.500z',
  ],
  imagine: ['teal', 'M9 17c0-2.500-3-3.500-3-7a6 6 0 0112 0c0 3.500-3 4.500-3 7zM10 20h4'],
  periodsitcom: ['sand', 'M7 4h10M7 20h10M8 4c0 5 8 5 8 8s-8 3-8 8M16 4c0 5-8 5-8 8s8 3 8 8'],
  energylian: ['green', 'M6 15a3 3 0 100-6 3 3 0 000 6zM18 15a3 3 0 100-6 3 3 0 000 6zM9 12h6'],
  express: ['rose', 'M4 5h16v11h-9l-4 3.500V16H4zM8 9h8M8 12h5'],
  ronghua: [
    'blue',
    'M12 4c3 4 5.500 6.500 5.500 10a5.500 5.500 0 01-11 0C6.500 10.500 9 8 12 4zM9.500 14.500a2.500 2.500 0 002.500 2.500',
  ],
  acco: [
    'sand',
    'M9 12a3.500 3.500 0 100-7 3.500 3.500 0 000 7zM15.500 13a2.500 2.500 0 100-5 2.500 2.500 0 000 5zM3.500 20c.500-4 2.500-5.500 5.500-5.500s5 1.500 5.500 5.500M15 15.500c3 0 4.500 1.500 5 4.500',
  ],
  tozero: [
    'lilac',
    'M12 19.500a7.500 7.500 0 100-15 7.500 7.500 0 000 15zM12 12.010V12M8 12h-.010M16 12h.010',
  ],
  doodle: ['teal', 'M4 14c2-7 5-8 5-3s-3 6-1 6 4-9 7-9-3 8 0 8 4-3 5-5'],
}

/**
 * The field is 400 by 400 for the drawings in this file, and the numbers in landscape, wheel, moon
 * and figure count on that: 200, 200 is the centre.
 */
const svg = (body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 400" width="400" height="400">${body}</svg>`
/**
 * Puts a path drawn on a field of 24 into a square of the given size whose upper left corner is at
 * x, y. The stroke is scaled along with the path: width 1.1 at size 190 comes out as 1.1 * 190 /
 * 24, about 8.7. The round caps also matter for dots: a stroke only 0.010 long, as in M12
 * 12.010V12, shows as a round point and would all but vanish with flat ends.
 */
const line = (path: string, colour: string, size: number, x: number, y: number, width = 1.1) =>
  `<path transform="translate(${x} ${y}) scale(${size / 24})" d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

/** A round window on hills, the same in all pictures. */
function landscape(
  [sky, hill, ink]: readonly [string, string, string],
  thing: string,
  seed: number,
) {
  // One of 0, 8, 16, 24 or 32, so that neighbouring pictures differ a little and the sixth looks
  // like the first again. The seed is the place of the game in the list: putting a new game in the
  // middle shifts the hills of those after it.
  const tilt = (seed % 5) * 8
  // The window has radius 180 on a pale disc of 192, which leaves a rim of 12. The far hill is
  // painted before the near one and so lies behind it. The thing comes after the clipped group, so
  // the window does not cut it; 105 + 190 / 2 = 200 centres it from left to right, and 96 + 95 =
  // 191 sets it slightly above the middle.
  return svg(
    `<clipPath id="w"><circle cx="200" cy="200" r="180"/></clipPath>` +
      `<circle cx="200" cy="200" r="192" fill="#fff" fill-opacity="0.7"/>` +
      `<g clip-path="url(#w)"><rect width="400" height="400" fill="${sky}"/>` +
      `<circle cx="${290 - tilt}" cy="${92 + tilt / 2}" r="34" fill="#fff" fill-opacity="0.8"/>` +
      `<path d="M0 ${290 + tilt / 2}C70 ${230 - tilt} 150 ${250 + tilt} 220 290S340 ${300 - tilt} 400 262V400H0z" fill="${hill}" fill-opacity="0.6"/>` +
      `<path d="M0 340C90 300 180 ${350 - tilt / 2} 260 334S360 330 400 320V400H0z" fill="${hill}"/></g>` +
      line(thing, ink, 190, 105, 96),
  )
}

/** Six parts around a quiet middle, each named after the cards behind it. */
function wheel([sky, hill, ink]: readonly [string, string, string]) {
  // Gives a point as text, ready to stand in a path. turn is a share of the full circle, starting
  // at the top and going clockwise, because x takes the sine and y the negative cosine: at(0.25,
  // 186) is "386 200", the far right.
  const at = (turn: number, radius: number) =>
    [Math.sin, (angle: number) => -Math.cos(angle)]
      .map((part) => Math.round(200 + radius * part(turn * 2 * Math.PI)))
      .join(' ')
  // The length comes from the array itself, so the slices divide the circle evenly for whatever
  // number of names is listed. An even number keeps the two tints alternating; with an odd one the
  // last slice and the first would have the same colour side by side.
  const parts = '人物 时间 心情 转机 地方 灵感'.split(' ').map((name, place, { length }) => {
    // Half a place further than the slice's start is its middle. For the first name that is a
    // twelfth of a turn at radius 128, which gives 264 and 89.
    const [x, y] = at((place + 0.5) / length, 128).split(' ')
    // From the centre to the rim, along the rim clockwise, and back. The first slice goes from 200
    // 14 to 361 107. The large-arc flag is 0, which holds only while a slice is less than half the
    // circle, so there must be at least three names.
    return (
      `<path d="M200 200L${at(place / length, 186)}A186 186 0 0 1 ${at((place + 1) / length, 186)}Z" fill="${place % 2 ? hill : sky}" stroke="#fff" stroke-width="4"/>` +
      `<text x="${x}" y="${y}" font-family="sans-serif" font-size="30" font-weight="600" fill="${ink}" text-anchor="middle" dominant-baseline="central">${name}</text>`
    )
  })
  // Painted last, so that it covers the tips of the slices where they meet.
  return svg(`${parts.join('')}<circle cx="200" cy="200" r="46" fill="#fff"/>`)
}

/** Things that stand alone on a scene. */
const moon = svg(
  `<defs><radialGradient id="s" cx="50%" cy="40%" r="70%"><stop offset="0" stop-color="#5b74b8"/><stop offset="1" stop-color="#1d2a57"/></radialGradient><clipPath id="w"><circle cx="200" cy="200" r="200"/></clipPath></defs>` +
    `<g clip-path="url(#w)"><rect width="400" height="400" fill="url(#s)"/>` +
    [
      [70, 110],
      [120, 60],
      [320, 90],
      [350, 170],
      [60, 200],
      [250, 50],
      [160, 130],
    ]
      .map(
        ([x, y], i) =>
          `<circle cx="${x}" cy="${y}" r="${2 + (i % 3)}" fill="#fff" fill-opacity="0.7"/>`,
      )
      .join('') +
    `<circle cx="225" cy="150" r="66" fill="#fff3cf"/><circle cx="205" cy="135" r="12" fill="#f2dfa8"/><circle cx="245" cy="170" r="8" fill="#f2dfa8"/><circle cx="240" cy="125" r="6" fill="#f2dfa8"/>` +
    `<path d="M0 290c60-50 120-40 190-10s140 10 210-20v140H0z" fill="#2b3c74"/><path d="M0 330c90-30 170 10 250 0s110-10 150-20v90H0z" fill="#16214a"/>` +
    `<path d="M185 345h90M200 358h60M212 371h36" stroke="#fff3cf" stroke-opacity="0.5" stroke-width="4" stroke-linecap="round"/></g>`,
)

/** Pale outlines to draw on: bodies, what is in them, and what bodies are made of. */
const outlines: Record<string, string> = {
  stand:
    'M12 5.500a2 2 0 100-4 2 2 0 000 4zM9.500 7h5l2.500 6-1.300.600L14 10.500V22h-1.600v-7h-.800v7H10V10.500L8.300 13.600 7 13z',
  sit: 'M12 5.500a2 2 0 100-4 2 2 0 000 4zM9.500 7h5l2 6.500h-2L14 11v4l6 3-1 2-7-2.500L5 20l-1-2 6-3v-4l-.500 2.500h-2z',
  hand: 'M7 13V7a1 1 0 012 0v4-7a1 1 0 012 0v7-8a1 1 0 012 0v8-6a1 1 0 012 0v8l1.500-2a1.200 1.200 0 012 1.300L16 19c-.700 1.700-2 2.500-4 2.500-3 0-5-2-5-5z',
  foot: 'M8 3c3 0 4 3 4 7 0 3 3 4 4 7 .700 2.500-1 4.500-4 4.500-4 0-6-4-6-10C6 7 6 3 8 3zM14 8.010V8M16 10.010V10M17.500 12.510v-.010',
  heart:
    'M12 21S3.500 15.500 3.500 9.500C3.500 4.500 10 3.500 12 7.500c2-4 8.500-3 8.500 2 0 6-8.500 11.500-8.500 11.500zM8 9.500c0-1.500 1-2 2-2',
  lungs:
    'M12 3v8M12 8l-3 3M12 8l3 3M9 7c-4 1-6.500 6-6.500 11 0 2.500 1.500 3 3.500 2.500 2.500-.600 4-2 4-4.500zM15 7c4 1 6.500 6 6.500 11 0 2.500-1.500 3-3.500 2.500-2.500-.600-4-2-4-4.500z',
  head: 'M8 21v-3.500C5.500 16 4 13.500 4 10.500A7.500 7.500 0 0112 3c4.500 0 7.500 3 7.500 7l1.500 3.500-2 .500V17c0 1-.800 1.500-1.500 1.500H15V21M9 9c1-2 5-2 5 0s-2.500 2-2.500 4',
  cell: 'M12 21a9 9 0 100-18 9 9 0 000 18zM13 15a3.500 3.500 0 100-7 3.500 3.500 0 000 7zM7 9.010V9M6.500 13.510v-.010M10 18.010V18M16.500 17.010V17',
  nerve:
    'M10 10a2.500 2.500 0 104 3 2.500 2.500 0 00-4-3zM10 10L6 4M10 10L4 9M10.500 13.500L5 17M13 14.500L17 22M14 11l6-3M13.500 9.500L15 3M17 22l-2-1M17 22l2-1',
  blood:
    'M12 18c4.500 0 8-2.500 8-6s-3.500-6-8-6-8 2.500-8 6 3.500 6 8 6zM12 14.500c2.200 0 4-1 4-2.500s-1.800-2.500-4-2.500-4 1-4 2.500 1.800 2.500 4 2.500z',
}
/**
 * Size 360 with an offset of 20 leaves the same margin on all four sides of 400. The scale is 15,
 * so the thin 0.35 becomes a stroke of 5.25. There is no ground behind the line: what lies beneath
 * the picture shows through.
 */
const outline = (path: string) => svg(line(path, '#c3ccdf', 360, 20, 20, 0.35))

/** Somebody small who looks up. */
const figure = svg(
  `<ellipse cx="200" cy="372" rx="92" ry="12" fill="#aab6d8" fill-opacity="0.5"/>` +
    `<path d="M128 372c-6-90 20-150 72-150s78 60 72 150z" fill="#7b8fd0"/><path d="M150 372c-4-70 14-120 50-120s54 50 50 120z" fill="#93a5e0"/>` +
    `<path d="M140 290c-30-16-46-44-50-82M260 290c30-16 46-44 50-82" fill="none" stroke="#7b8fd0" stroke-width="22" stroke-linecap="round"/>` +
    `<circle cx="200" cy="164" r="56" fill="#ffe3cf"/><path d="M144 160c0-44 24-64 56-64s56 20 56 64c-20-8-30-30-36-30-22 26-50 30-76 30z" fill="#4c4a63"/>` +
    `<path d="M180 168c4-5 10-5 14 0M210 168c4-5 10-5 14 0M188 190c8 8 18 8 26 0" fill="none" stroke="#4c4a63" stroke-width="4" stroke-linecap="round"/>` +
    `<path d="M200 70s-26-16-26-34c0-14 18-16 26-4 8-12 26-10 26 4 0 18-26 34-26 34z" fill="#f08aa5"/>`,
)

/**
 * Keys are file names, and on equal names the later entry would win; the prefix draw- keeps the
 * outlines apart from the games. The place in games is handed on as the seed for the hills. The
 * four wheels carry the same words and differ only in tint.
 */
export const gamePictures = {
  ...Object.fromEntries(
    Object.entries(outlines).map(([name, path]) => [`draw-${name}.svg`, outline(path)]),
  ),
  'figure.svg': figure,
  ...Object.fromEntries(
    Object.entries(games).map(([name, [tint, thing]], place) => [
      `${name}.svg`,
      landscape(tints[tint], thing, place),
    ]),
  ),
  'moon.svg': moon,
  'kaixin-benwei.svg': wheel(tints.teal),
  'kaixin-see.svg': wheel(tints.blue),
  'kaixin-loosen.svg': wheel(tints.lilac),
  'kaixin-go.svg': wheel(tints.green),
}
