const areas = ['事业', '关系', '心情', '财富', '学习']

/** A block has a name, what it says, a line for each area of life, and its six lines. */
const HEIGHT = 2 + areas.length + 6
const DAY = 24 * 3600_000
/** They are found in their old order by their dates. */
const FIRST_DAY = Date.UTC(2024, 4, 20)

/** hexagrams.txt: a block of lines for each of the 64, in their old order. Undefined for a broken block. */
export const readHexagrams = (text: string) =>
  text
    .trim()
    .split(/\n{2,}/)
    .map((block, at) => {
      const rows = block.split('\n')
      if (rows.length !== HEIGHT) return undefined
      const [title = '', saying = '', ...rest] = rows
      const pic = `/static/yijing/${at + 1}.svg`
      const lives = areas.map((area, place) => `<li><strong>${area}</strong></li>${rest[place]}`)
      const lines = rest
        .slice(areas.length)
        .map(
          (line, place) =>
            `<p>第${'一二三四五六'[place]}爻</p><p><strong>新解：</strong>${line}</p>`,
        )
      return {
        title,
        pic,
        descript: saying.split(/[。，]/, 1)[0]!,
        dateAdd: `${new Date(FIRST_DAY + at * DAY).toISOString().slice(0, 10)} 07:00:00`,
        content: [
          `<h2>${title}</h2>`,
          `<p>${saying}</p>`,
          `<p><img src="${pic}" width="180" /></p>`,
          '<p><strong>【新解】</strong></p>',
          `<ul>\n${lives.join('\n')}\n</ul>`,
          '<p><strong>【爻辞新解】</strong></p>',
          lines.join('\n<p>&nbsp;</p>\n'),
        ].join('\n'),
      }
    })
