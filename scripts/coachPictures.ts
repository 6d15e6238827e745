// The paper of each coach's certificate, and the picture under which people apply for it.
const kinds = {
  vuva: ['vuva', '#2f6fd6', '#eaf1ff'],
  jianbu: ['健步教练', '#3f7f3f', '#e6f5ee'],
  xuexi: ['学习教练', '#6f57c4', '#f0ecfa'],
  zixun: ['咨询教练', '#b06a1c', '#fdf2e2'],
  xinli: ['心理教练', '#b5477d', '#fdecef'],
  chuangxin: ['创新教练', '#14787f', '#e5f4f8'],
} as const

/**
 * The y is the line the letters stand on, not their top. Both text and more go into the markup as
 * they are: more has to be ready-made attributes, and a text with an ampersand or an angle bracket
 * would break the picture.
 */
const words = (text: string, x: number, y: number, size: number, colour: string, more = '') =>
  `<text x="${x}" y="${y}" font-size="${size}" fill="${colour}" font-family="PingFang SC, Noto Sans CJK SC, sans-serif" ${more}>${text}</text>`
/**
 * The viewBox has the same size as the picture, so one unit in the body is one pixel until
 * somebody scales it.
 */
const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`

/**
 * Makes x the middle of the text, so that names of different lengths stay centred on 460.
 */
const middle = 'text-anchor="middle"'
/**
 * The labels end at 430 whatever their length, so their colons line up and the values can begin to
 * the right of it.
 */
const label = (text: string, y: number) => words(text, 430, y, 22, '#55585e', 'text-anchor="end"')

/** Name, number, dates and seal are drawn into it by the app. */
const paper = (name: string, colour: string) =>
  svg(
    1123,
    794,
    `<rect width="1123" height="794" fill="#fffdf8"/>` +
      `<rect x="30" y="30" width="1063" height="734" rx="6" fill="none" stroke="${colour}" stroke-width="4"/>` +
      `<rect x="44" y="44" width="1035" height="706" rx="3" fill="none" stroke="${colour}" stroke-opacity="0.35" stroke-width="2"/>` +
      words(`${name}证书`, 460, 178, 56, colour, `${middle} font-weight="700" letter-spacing="6"`) +
      `<path d="M310 312h300" stroke="${colour}" stroke-opacity="0.5" stroke-width="2"/>` +
      words('认真用过这些方法，也愿意陪别人用。', 460, 362, 24, '#303133', middle) +
      words('经审核通过，特发此证。', 460, 402, 24, '#303133', middle) +
      label('证书编号：', 497) +
      label('身份证号：', 542) +
      label('发证日期：', 586) +
      words('扫码核对', 202, 636, 16, '#55585e', middle),
  )

/**
 * The ground is painted first, as everything after it lies on top. The name starts at 48 and the
 * ring reaches left to about 539, which is the room a longer name has.
 */
const banner = (name: string, colour: string, ground: string) =>
  svg(
    700,
    200,
    `<rect width="700" height="200" fill="${ground}"/>` +
      `<circle cx="590" cy="84" r="48" fill="none" stroke="${colour}" stroke-width="6"/>` +
      `<path d="M566 126l-14 46 38-16 38 16-14-46M570 84l14 14 28-28" fill="none" stroke="${colour}" stroke-width="6" stroke-linejoin="round" stroke-linecap="round"/>` +
      words(name, 48, 108, 44, colour, 'font-weight="700"') +
      words('认证', 48, 150, 24, colour),
  )

/**
 * Gives two files for each kind, with the file name as key and the SVG text as value: xuexi
 * becomes certificate-xuexi.svg and xuexi.svg. The ground colour is used by the banner alone.
 */
export const coachPictures = Object.fromEntries(
  Object.entries(kinds).flatMap(([file, [name, colour, ground]]) => [
    [`certificate-${file}.svg`, paper(name, colour)],
    [`${file}.svg`, banner(name, colour, ground)],
  ]),
)
