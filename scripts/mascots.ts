// Small animals that say something kind: a face, and a card with the face and its words.

interface Mascot {
  /**
   * Fills only the card; the plain face has no ground.
   */
  ground: string
  fur: string
  /**
   * Colours the outline, eyes and mouth, and the words on the card.
   */
  line: string
  /** What lies behind the head, and what lies on it. */
  ears: string
  /**
   * Path data on the field of 200 by 200, stroked but not filled.
   */
  mouth: string
  words: string
}

/**
 * Runs from x 92 to 108, so it is centred on 100 like the head.
 */
const smile = 'M92 122q8 8 16 0'
const animals: Record<string, Mascot> = {
  tu: {
    ground: '#fdecef',
    fur: '#fff',
    line: '#cf4f73',
    ears: '<ellipse cx="76" cy="44" rx="13" ry="36"/><ellipse cx="124" cy="44" rx="13" ry="36"/>',
    mouth: smile,
    words: '跳不远，就多跳几次',
  },
  mao: {
    ground: '#fdf2e2',
    fur: '#ffe3b8',
    line: '#bd7420',
    ears: '<path d="M52 88L54 40l38 24zM148 88l-2-48-38 24z"/>',
    mouth: 'M84 120q8 8 16 0q8 8 16 0',
    words: '先打个盹，再想一遍',
  },
  xiong: {
    ground: '#eaf1ff',
    fur: '#d9c2ae',
    line: '#8a5a3c',
    ears: '<circle cx="58" cy="62" r="19"/><circle cx="142" cy="62" r="19"/>',
    mouth: smile,
    words: '难过的时候，抱一抱',
  },
  wa: {
    ground: '#e6f5ee',
    fur: '#bfe6cf',
    line: '#27916a',
    ears: '<circle cx="70" cy="58" r="20"/><circle cx="130" cy="58" r="20"/>',
    mouth: 'M72 116q28 22 56 0',
    words: '看见天很大，就往外跳',
  },
}

/**
 * Ears come before the head so that the head covers where they join. No svg tag goes round the
 * result, which lets the card set the face in a scaled group.
 */
const face = ({ fur, line, ears, mouth }: Mascot) =>
  `<g fill="${fur}" stroke="${line}" stroke-width="4" stroke-linejoin="round">${ears}<ellipse cx="100" cy="108" rx="58" ry="50"/></g>` +
  `<g fill="${line}"><circle cx="78" cy="100" r="5"/><circle cx="122" cy="100" r="5"/></g>` +
  `<path d="${mouth}" fill="none" stroke="${line}" stroke-width="4" stroke-linecap="round"/>`

const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`

/**
 * flatMap opens one level only, so tu gives two pairs, tu.svg and tu-card.svg. On the card the
 * face grows from 200 to 260 and spans 50 to 310, centred on the width of 360.
 */
export const mascots: Record<string, string> = Object.fromEntries(
  Object.entries(animals).flatMap(([name, animal]) => [
    [`${name}.svg`, svg(200, 200, face(animal))],
    [
      `${name}-card.svg`,
      svg(
        360,
        480,
        `<rect width="360" height="480" rx="28" fill="${animal.ground}"/><g transform="translate(50 70) scale(1.3)">${face(animal)}</g>` +
          `<text x="180" y="400" font-size="26" fill="${animal.line}" text-anchor="middle" font-family="sans-serif">${animal.words}</text>`,
      ),
    ],
  ]),
)
