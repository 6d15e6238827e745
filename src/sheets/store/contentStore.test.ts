/*
 * Drives the content store through its own methods, with several stores playing the phones that
 * share a document. Records pass between them by hand: `stored` copies what one store shows, and
 * another takes the copy in by `open`, `reset` or `restore`. Stores opened from equal records give
 * their cells equal keys, so a key from one works on another. A call of `sending` says that texts
 * went out, and a call of its result that they were accepted; leaving out the second call plays a
 * lost answer. The last test does this at random and counts surviving words.
 */
import { describe, expect, it } from 'vitest'
import { allCells, mapCells } from '../core/cells'
import type { StoredGroups } from '../core/contentGroups'
import { convertSheet } from '../core/convert'
import type { GridSheet, Row, Sheet } from '../core/model'
import { newSheet } from '../core/newSheet'
import * as ops from '../core/ops'
import { seededRandom } from '../core/seededRandom.fixture'
import { isWritten, outlineReader, reachedCells, sheetFill } from '../fill/sheetFill'
import { createContentStore, type ContentStore, type LeftSheets } from './contentStore'
import type { SheetNews } from './sheetStore'

const cell = (text: string, k?: string) => ({
  text,
  bgcolor: '#fff',
  color: '#333',
  lsid: 0,
  weight: 'normal',
  ...(k && { k }),
})
/**
 * A grid of four rows and three columns. Row 0 holds the corner `角`, column 0 the row labels down
 * to `总`, and position 1, 1 is the first blank cell inside, where many tests write.
 */
const record = {
  sheettype: 'quanjing',
  type: 'dan',
  title1: '分类',
  biaoti: '题',
  onezong: '',
  jinju: '',
  jilu: ['角', '', '', '总'].map((text) => [cell(text), cell(''), cell('')]),
}
const flow = {
  sheettype: 'liushui',
  biaoti: '',
  onezong: '',
  jinju: '',
  cateInfo: [{ cate1Name: 'A' }, { cate1Name: 'B' }],
  jilu: [
    ['', ''],
    ['', ''],
  ],
}

/** The same as a sheet of big layers. */
async function inLayers() {
  // Six more blank rows make ten. What comes of the conversion must have at least two big layers,
  // as a test below moves a row from the first to the second.
  const store = open([
    [{ ...record, jilu: record.jilu.toSpliced(2, 0, ...Array(6).fill(record.jilu[1])) }],
  ])
  await store.replace(grid(store).title.key, convertSheet(grid(store), 'shuang', '#eee'))
  return stored(store)[0]![0]!
}

/**
 * Counts the stores so that no two get the same seed. A store takes the prefix of its new names
 * from its random source; with equal seeds two phones would give one name to different new cells.
 */
let devices = 0
function open(groups: StoredGroups) {
  const news: SheetNews[] = []
  const store = createContentStore(groups, {
    uid: '7',
    random: seededRandom(++devices),
    changed: () => {},
  })
  store.listen((one) => news.push(one))
  // Adds `news` to the store itself. A spread into a new object would read the getters `groups`
  // and `unsaved` once and keep those first values.
  return Object.assign(store, { news })
}
const stored = (store: ContentStore) => structuredClone(store.records())
const grid = (store: ContentStore) => store.groups[0]![0] as GridSheet
const texts = (store: ContentStore) =>
  grid(store).layers[0]!.rows.map((row) => row.map(({ html }) => html))
const cellsOfRows = (sheet: GridSheet) => ops.bodyRows(sheet).flatMap(([, ...cells]) => cells)
/**
 * Column 0 is the row's label and row 0 the head row. The key stays with its cell while positions
 * shift, so take it before a change to follow a cell and after it to reach a new one.
 */
const keyAt = (store: ContentStore, row: number, col: number) =>
  grid(store).layers[0]!.rows[row]![col]!.key

describe('the sheets of a document', () => {
  it('come back as they were, and only what changed is written anew', async () => {
    const energy = { ...record, type1: 'energy', child: [record, record] }
    const composition = { sheettype: 'write', biaoti: '', jilu: '<p>文</p>', btntext: '增加作文' }
    // `null` and `'unknown'` are no sheets the store can read, yet they must come back at their
    // places. One `record` serves for several sheets here, so the check of the keys below also
    // shows that equal content gets distinct names.
    const groups = [[record, flow, null], [energy], [composition, 'unknown']]
    const store = open(groups)
    const before = store.records()
    expect(before).toEqual(groups)

    const keys = store.groups
      .flat()
      .flatMap(allCells)
      .map(({ key }) => key)
    expect(new Set(keys).size).toBe(keys.length)

    store.edit(keyAt(store, 1, 1), { html: '<p><s>密</s></p>' })
    const after = store.records()
    expect(after[0]![0]).toMatchObject({
      jilu: record.jilu.with(1, [cell(''), cell('<p><s data-author="7">密</s></p>'), cell('')]),
    })
    expect(after[0]![1]).toBe(before[0]![1])
  })

  it('are added, moved, converted and deleted, the circles of a chain too', async () => {
    const store = open([[record], [{ ...record, child: [record, { ...record, biaoti: '二' }] }]])
    const title = grid(store).title.key
    await store.add(
      0,
      1,
      mapCells(grid(store), (one) => ({ ...one, html: 'x' })),
    )
    await store.move(title, 1)
    expect(store.groups[0]!.map((sheet) => sheet.title.html)).toEqual(['x', '题'])
    await store.replace(title, convertSheet(store.sheet(title) as GridSheet, 'shuang', '#eee'))
    expect(stored(store)[0]![1]).toMatchObject({ type: 'shuang', title1: '分类', biaoti: '题' })
    await store.replace(title, null)
    expect(store.groups[0]).toHaveLength(1)

    const [first, second] = store.groups[1]![0]!.circles!
    store.edit(second!.title.key, { html: '三' })
    await store.replace(first!.title.key, null)
    expect(stored(store)[1]).toMatchObject([{ child: [{ biaoti: '三' }] }])
    expect((await store.change(title, (same) => same)).ok).toBe(false)
  })
})

it('lets the AI write into its sheets, and takes an answer back', async () => {
  const store = open([[record], [flow]])
  const [sheet] = store.groups[1]!
  const before = allCells(sheet!)
  const fill = sheetFill(store, sheet!, outlineReader(sheet!))
  fill.add('## 1 起因\n### 1.1 点\n说明\n## 2 经过\n完\n')
  expect(reachedCells(store.groups[1]![0]!).some(isWritten)).toBe(true)
  expect(store.groups[0]![0]).toBe(store.sheet(store.groups[0]![0]!.title.key))
  await fill.undo()
  expect(allCells(store.groups[1]![0]!)).toEqual(before)
})

describe('a document that another device has saved', () => {
  it('takes the next letter where the open cell stands now, among blank cells', async () => {
    const mine = open([[record, flow]])
    const theirs = open([[record, flow]])
    const open1 = keyAt(mine, 1, 1)
    const open2 = (mine.groups[0]![1] as Extract<Sheet, { columns: unknown }>).columns[1]!.flow.key

    // The other phone shifts both open cells: the new row goes in below row 0 and the new column
    // behind column 1, so the cell at 1, 1 moves to 2, 1. In the flow sheet column 1 becomes
    // column 2.
    await theirs.change(grid(theirs).title.key, ops.addRows(keyAt(theirs, 0, 0), 1, '#eee'))
    await theirs.change(grid(theirs).title.key, ops.addColumn(keyAt(theirs, 0, 1), '#eee'))
    const columns = theirs.groups[0]![1] as Extract<Sheet, { columns: unknown }>
    await theirs.change(columns.title.key, ops.addColumn(columns.columns[0]!.head.key, '#eee'))
    await theirs.add(0, 0, newSheet({}, 'liushui')!)
    mine.reset(stored(theirs))
    mine.edit(open1, { html: '字' })
    mine.edit(open2, { html: '流' })

    const [, changed, flows] = stored(mine)[0] as [unknown, typeof record, typeof flow]
    expect(changed.jilu.map((row) => row.map(({ text }) => text))).toEqual([
      ['角', '', '', ''],
      ['', '', '', ''],
      ['', '字', '', ''],
      ['', '', '', ''],
      ['总', '', '', ''],
    ])
    expect(flows.jilu.map(([text]) => text)).toEqual(['', '', '流'])
    // Read anew, such as after a restart, every cell is still itself.
    const again = open(stored(mine))
    expect(again.groups.flat().flatMap(allCells)).toEqual(mine.groups.flat().flatMap(allCells))
  })

  it('gets what was not saved yet, in the column it was written for', async () => {
    const mine = open([[record]])
    const theirs = open([[record]])
    const title = grid(mine).title.key
    await mine.change(title, ops.addRows(keyAt(mine, 1, 0), 1, '#eee'))
    mine.edit(keyAt(mine, 2, 2), { html: '<p>新行</p>' })
    mine.edit(keyAt(mine, 1, 2), { html: '<p>我</p>' })
    theirs.edit(keyAt(theirs, 1, 2), { html: '<p>你</p>' })
    await theirs.change(title, ops.addColumn(keyAt(theirs, 0, 1), '#eee'))
    mine.reset(stored(theirs))
    // Column 2 of both phones is column 3 now, as the other one put a column behind column 1. In
    // the cell where both wrote, the stored text comes first and this phone's own behind it.
    expect(texts(mine)).toEqual([
      ['角', '', '', ''],
      ['', '', '', '<p>你</p><p>我</p>'],
      ['', '', '', '<p>新行</p>'],
      ['', '', '', ''],
      ['总', '', '', ''],
    ])
    expect(mine.unsaved).toBe(true)
    mine.sending()()
    expect(mine.unsaved).toBe(false)
  })

  it('loses no words to a deletion that did not see them, and tells of those whose cell is gone', async () => {
    const mine = open([[record]])
    const theirs = open([[record]])
    const title = grid(mine).title.key
    theirs.edit(keyAt(theirs, 1, 1), { html: '没见过' })
    await mine.change(title, ops.removeRows(keyAt(mine, 1, 0)))
    mine.reset(stored(theirs))
    expect(texts(mine)[1]).toEqual(['', '没见过', ''])

    mine.edit(keyAt(mine, 2, 1), { html: '没处放' })
    // Taken before `reset`: once the row is gone, position 2, 1 names another cell. `join` tells
    // `shape` first and then the conflict, so that is the last piece of news.
    const key = keyAt(mine, 2, 1)
    await theirs.change(title, ops.removeRows(keyAt(theirs, 2, 0)))
    mine.reset(stored(theirs))
    expect(mine.news.at(-1)).toEqual({ type: 'conflict', key, mine: '没处放', theirs: '' })

    // A sheet that was replaced meanwhile stays beside the new one.
    theirs.edit(keyAt(theirs, 1, 1), { html: '又一句' })
    await mine.replace(title, newSheet({ row: ['角'], col: ['一'] }, 'quanjing')!)
    mine.reset(stored(theirs))
    expect(mine.groups[0]).toHaveLength(2)
    expect(allCells(mine.groups[0]![1]!).some(({ html }) => html === '又一句')).toBe(true)
  })

  it.each([0, 1])('keeps a row whose new big layer went on the other phone (%i)', async (last) => {
    const first = open([[await inLayers()]])
    const [from, to] = grid(first).layers
    const word = from!.rows[0]![1]!.key
    first.edit(word, { html: '带护照' })
    const phones = [open(stored(first)), open(stored(first))] as const
    const title = grid(first).title.key
    await phones[0].change(title, ops.moveRowToLayer(word, to!.head!.key))
    await phones[1].change(title, ops.removeLayer(to!.head!.key))
    // The phone numbered `last` joins the other's records into its own, so the two runs cover both
    // orders of moving the row and deleting its target.
    phones[last]!.reset(stored(phones[1 - last]!))
    expect(allCells(grid(phones[last]!)).some(({ html }) => html === '带护照')).toBe(true)
  })

  it('gets what an earlier visit left on the phone, whatever was stored since', async () => {
    const earlier = open([[record]])
    const title = grid(earlier).title.key
    const old = keyAt(earlier, 1, 1)
    earlier.edit(old, { html: '<p>旧行</p>' })
    await earlier.change(title, ops.addRows(old, 1, '#eee'))
    earlier.edit(keyAt(earlier, 2, 1), { html: '<p>新行</p>' })
    // `left` gives a blank stored text for both written cells, which marks their words as this
    // phone's own. The new row isn't in the stored sheet, so the frames differ and `shapes`
    // carries that sheet whole.
    const kept = [stored(earlier), earlier.left()] as const

    const same = open([[record]])
    same.restore(...kept, true)
    expect(texts(same)).toEqual(texts(earlier))

    const other = open([[record]])
    other.edit(old, { html: '<p>别处</p>' })
    const moved = open(stored(other))
    moved.restore(...kept, false)
    expect(texts(moved)[1]).toEqual(['', '<p>别处</p><p>旧行</p>', ''])
    expect(texts(moved)[2]).toEqual(['', '<p>新行</p>', ''])
  })

  it('gets what was noted, coloured and linked before a reload, whatever was stored since', async () => {
    const first = [[{ ...record, child: [record] }]]
    const note = (store: ContentStore, { title }: Sheet, notes: object) =>
      store.change(title.key, (sheet) => ({ ...sheet, rest: { ...sheet.rest, ...notes } }))
    const circle = (store: ContentStore) => grid(store).circles![0]!
    const edits: ((store: ContentStore) => unknown)[] = [
      (store) => note(store, grid(store), { milestone: '早起' }),
      (store) => note(store, circle(store), { data: '我的看法', lsid: 7 }),
      (store) => store.edit(keyAt(store, 1, 1), { bg: '#f00', link: '9' }),
    ]
    for (const edit of edits) {
      const earlier = open(first)
      await edit(earlier)
      const kept = [stored(earlier), earlier.left()] as const
      const same = open(first)
      same.restore(...kept, true)
      expect(same.unsaved).toBe(true)

      const other = open(first)
      await note(other, circle(other), { milestone: '别处' })
      const moved = open(stored(other))
      moved.restore(...kept, false)
      // Runs after `moved` was opened, so it makes the expected result: the edit done straight on
      // the newer document must equal the edit restored onto it.
      await edit(other)
      expect(stored(moved)).toEqual(stored(other))
    }
  })

  it('keeps the words that two phones note on a sheet, and doubles none whose answer was lost', async () => {
    const note = (store: ContentStore, milestone: string) =>
      store.change(grid(store).title.key, (sheet) => ({ ...sheet, rest: { milestone } }))
    const mine = open([[record]])
    await note(mine, '早')
    // The result is dropped although the next line opens the other phone from these records: `早`
    // was stored, but this phone doesn't know it.
    mine.sending()
    const theirs = open(stored(mine))
    await note(theirs, '早，喝水')
    await note(mine, '早睡')
    const reopened = open(stored(theirs))
    reopened.restore(stored(mine), mine.left(), false)
    mine.reset(stored(theirs))
    for (const phone of [mine, reopened]) {
      expect(grid(phone).rest?.milestone).toBe('早睡，喝水')
    }
  })

  it('puts back what was added before a reload, and what was taken out stays out', async () => {
    const server = open([[record, flow, { ...record, biaoti: '走' }]])
    const earlier = open(stored(server))
    const [first, , last] = earlier.groups[0]!
    await earlier.change(first!.title.key, ops.addColumn(keyAt(earlier, 0, 1), '#eee'))
    earlier.edit(keyAt(earlier, 1, 2), { html: '新列' })
    await earlier.add(0, 1, newSheet({ row: ['角', '一'], col: ['二', '总'] }, 'quanjing', '新')!)
    await earlier.replace(last!.title.key, null)
    const kept = [stored(earlier), earlier.left()] as const

    await server.change(grid(server).title.key, ops.addRows(keyAt(server, 1, 0), 1, '#eee'))
    const moved = open(stored(server))
    moved.restore(...kept, false)
    expect(moved.groups[0]!.map(({ title }) => title.html)).toEqual(['题', '新', ''])
    expect(texts(moved)).toEqual([
      ['角', '', '', ''],
      ['', '', '新列', ''],
      ['', '', '', ''],
      ['', '', '', ''],
      ['总', '', '', ''],
    ])
  })

  it('knows the one text that arrived, however many went out after it', () => {
    const mine = open([[record]])
    const key = keyAt(mine, 1, 1)
    const theirs = open([[record]])
    let html = ''
    // Every round sends a longer text and drops the result, so 30 texts are open at once. The
    // other phone took the first, `词0。`, and added `别的。`. Measured from that very text, just `别的。`
    // is new there; measured from the blank stored one, `词0。` would seem new on both sides.
    for (let at = 0; at < 30; at++) {
      html += `词${at}。`
      mine.edit(key, { html: `<p>${html}</p>` })
      mine.sending()
    }
    theirs.edit(key, { html: '<p>词0。别的。</p>' })
    mine.reset(stored(theirs))
    expect(texts(mine)[1]![1]).toBe(`<p>${html}别的。</p>`)
  })

  it('goes on from what it joined last when another phone writes on and on', () => {
    const [mine, theirs] = [open([[record]]), open([[record]])]
    const key = keyAt(mine, 1, 1)
    mine.edit(key, { html: '<p>我。</p>' })
    // Each `reset` makes the text just heard the stored one. In the third round the start is
    // `一。二。` and the other has `二。三。`, so `一。` was taken back there and goes here too. Measured
    // from the blank beginning it would look like this phone's own.
    for (const html of ['<p>一。</p>', '<p>一。二。</p>', '<p>二。三。</p>']) {
      theirs.edit(key, { html })
      mine.reset(stored(theirs))
    }
    expect(texts(mine)[1]![1]).toBe('<p>二。三。</p><p>我。</p>')
  })

  it('knows words again whose answer was lost, though another phone wrote over those beside them', () => {
    const first = open([[record]])
    const key = keyAt(first, 1, 1)
    first.edit(key, { html: '<p>旧话。</p>' })
    const mine = open(stored(first))
    mine.edit(key, { html: '<p>旧话。新话。</p>' })
    mine.sending()
    // `left` holds two texts for the cell: `旧话。`, which counts as stored, and `旧话。新话。`, which was
    // sent. The second lets the reopened store know `新话。` again in the other's text.
    const kept = [stored(mine), mine.left()] as const

    const theirs = open(stored(mine))
    theirs.edit(key, { html: '<p>别的。新话。还有。</p>' })
    mine.reset(stored(theirs))
    const reopened = open(stored(theirs))
    reopened.restore(...kept, false)
    for (const phone of [mine, reopened]) expect(texts(phone)).toEqual(texts(theirs))
  })

  it('takes no letter for known that stands in the other text by chance', () => {
    const first = open([[record]])
    const key = keyAt(first, 1, 1)
    first.edit(key, { html: '<p>早起读书</p>' })
    const [mine, theirs] = [open(stored(first)), open(stored(first))]
    // Neither text has arrived, as the other phone's shows no ending from here. Its `早` is the one
    // from the common `早起读书`, so `早睡` has to be added whole, not as a mere `睡`.
    for (const html of ['<p>早起读书早</p>', '<p>早起读书早睡</p>']) {
      mine.edit(key, { html })
      mine.sending() // the line is lost in the middle of a word
    }
    theirs.edit(key, { html: '<p>早起读书喝水</p>' })
    mine.reset(stored(theirs))
    expect(texts(mine)[1]![1]).toBe('<p>早起读书喝水早睡</p>')
  })

  it('keeps a word together whose beginning another phone saw, and wrote on behind it', () => {
    const mine = open([[record]])
    const key = keyAt(mine, 1, 1)
    mine.edit(key, { html: '<p>早</p>' })
    // This time the answer comes, so `早` is the common start. Both then write directly behind it,
    // and this phone's `睡` goes in first: `早喝水睡` would tear the word apart.
    mine.sending()()
    const theirs = open(stored(mine))
    theirs.edit(key, { html: '<p>早喝水</p>' })
    mine.edit(key, { html: '<p>早睡</p>' })
    mine.reset(stored(theirs))
    expect(texts(mine)[1]![1]).toBe('<p>早睡喝水</p>')
  })

  it('joins what two visits left with a text from which another phone took something back', () => {
    const server = open([[record]])
    const key = keyAt(server, 1, 1)
    const write = (html: string) => server.edit(key, { html })
    const reopen = (...kept: [StoredGroups, LeftSheets]) => {
      const store = open(stored(server))
      store.restore(...kept, false)
      return store
    }
    const leave = (store: ContentStore) => [stored(store), store.left()] as const

    write('<p>散步。</p>')
    const first = open(stored(server))
    first.edit(key, { html: '<p>散步。早睡。</p>' })
    write('<p>散步。喝水。读书。</p>')
    // The second visit joins `早睡。` to `散步。喝水。读书。`, with the server's text as its stored one. When
    // `读书。` is gone from the server later, `left` shows that it was known and not written here, so
    // it stays out.
    const second = reopen(...leave(first))
    write('<p>散步。喝水。</p>')
    expect(texts(reopen(...leave(second)))[1]![1]).toBe('<p>散步。喝水。早睡。</p>')
  })

  it.each(Array.from({ length: 60 }, (_, at) => at + 1))(
    'holds every word once, whoever saves first (%i)',
    async (seed) => {
      // The seed fixes what the phones choose. The names of new cells come from `devices` instead
      // and depend on how many stores were opened before.
      const random = seededRandom(seed)
      let server: StoredGroups = [[seed % 2 ? record : await inLayers(), flow]]
      let revision = 0
      const phones = [1, 2].map(() => ({ store: open(server), known: 0 }))
      const words: string[] = []
      const save = (phone: (typeof phones)[number]) => {
        // A phone that is behind must join first, or its save would wipe out what the other
        // stored. Its own save then counts as the newest revision it knows.
        if (phone.known !== revision) phone.store.reset(structuredClone(server))
        server = stored(phone.store)
        phone.store.sending()()
        phone.known = ++revision
      }
      for (let turn = 0; turn < 120; turn++) {
        const phone = phones[random() < 0.5 ? 0 : 1]!
        const { store } = phone
        const sheet = store.groups[0]![random() < 0.7 ? 0 : 1]!
        const cells = allCells(sheet)
        const { key, html } = cells[Math.floor(random() * cells.length)]!
        if (random() < (seed % 2 ? 0.6 : 0.2)) {
          // The semicolon ends the word, so `词1;` isn't counted inside `词11;`.
          const word = `词${turn};`
          words.push(word)
          store.edit(key, {
            html: random() < 0.5 ? `${html}<p>${word}</p>` : `<p>${word}</p>${html}`,
          })
        } else {
          const { layers } = grid(store)
          // Removals are offered for parts without a test word. A word that a phone sees and
          // deletes is rightly gone, and the count at the end couldn't tell that from a loss.
          const isBlank = (part: unknown) => !JSON.stringify(part).includes('词')
          const isHere = ([label]: Row) => label!.key === key
          const around = layers.find(({ rows }) => rows.some(isHere))
          // The last row of a big layer takes it along.
          const going = around && around.rows.length > 1 ? around.rows.find(isHere) : around
          const layer = layers[Math.floor(random() * layers.length)]!
          const name = layer.head?.key ?? ''
          const isBody = cellsOfRows(grid(store)).some((one) => one.key === key)
          const edits = [
            ops.addRows(key, 1, '#eee'),
            ops.addColumn(key, '#eee'),
            ops.moveRow(key, 1),
            ops.moveColumn(key, -1),
            ...(isBody ? [ops.insertCellWidening(key, {}, '#eee')] : []),
            ...(isBody && isBlank(html) ? [ops.removeCell(key)] : []),
            ...(going && isBlank(going) ? [ops.removeRows(key)] : []),
            ...(name ? [ops.moveRowToLayer(key, name), ops.addLayer(name, '#eee')] : []),
            ...(name && isBlank(layer) ? [ops.removeLayer(name)] : []),
          ]
          await store.change(sheet.title.key, edits[Math.floor(random() * edits.length)]!)
        }
        if (random() < 0.2) save(phone)
      }
      phones.forEach(save)
      // The second phone saved last, so the first joins once more and the server holds what both
      // have.
      save(phones[0]!)
      const all = JSON.stringify(server)
      const told = phones
        .flatMap(({ store }) => store.news)
        .map((one) => JSON.stringify(one))
        .join('')
      const count = (word: string) => all.split(word).length - 1
      // A word may be missing if some news told of it, as with a deleted cell; twice is wrong in
      // any case.
      expect(
        words.filter((word) => count(word) !== 1 && !(count(word) === 0 && told.includes(word))),
      ).toEqual([])
    },
  )
})
