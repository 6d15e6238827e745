/*
 * Plays several people and phones on one fake document and checks what the store shows, sends,
 * keeps and tells them. Each test opens stores on the same server, edits through them and moves a
 * fake clock by hand, so that the order of writes, answers and refreshes is fixed to the
 * millisecond. A journey function decides for each call how long it takes and whether it is lost,
 * refused or doubled, and a keeper passed to several stores carries unsent texts from one visit to
 * the next. Results are read from the server's cells, from the shown grid and from the list of
 * news. The last two groups replace the fixed timetable by seeded random ones.
 */
import { describe, expect, it } from 'vitest'
import { allCells, findCell } from '../core/cells'
import { parseField } from '../core/fields'
import type { ColumnSheet, Sheet } from '../core/model'
import { newSheet } from '../core/newSheet'
import * as ops from '../core/ops'
import { seededRandom } from '../core/seededRandom.fixture'
import { writerOf } from '../core/writers'
import { bodyKey, fakeDocument, grid } from './fakeDocument.fixture'
import { fakeKeeper, type Journey } from './fakeFields.fixture'
import type { FieldStore } from './fieldStore'
import type { SheetNews } from './sheetStore'

const template = { row: ['角', 'A', 'B', 'C'], col: ['1', '2', '3', '总结'], color: '#eee' }

const document = () => fakeDocument(template)
/** A phone that loses the line when told so, and what it keeps of unsent texts. */
async function onTheRoad() {
  // The plain open is handed on unchanged, so a page opened with it later has a sound line while
  // the first one is still cut off.
  const { open, ...rest } = await document()
  // An object rather than a plain flag, because the tests switch it after this function has
  // returned and the journey must see the change.
  const line = { isOpen: true }
  const keeper = fakeKeeper()
  // Asked anew for each call, so closing the line affects calls from then on. A lost request never
  // reaches the server, unlike a lost answer, after which the text is stored but its writer does
  // not know.
  const journey = (): Journey => ({
    there: 10,
    back: 10,
    lost: line.isOpen ? undefined : 'request',
  })
  const first = await open('7', journey, { keeper })
  return { ...rest, open, line, keeper, first, key: bodyKey(first, 2, 2) }
}

/**
 * Pairs each text with its key, so a comparison also fails when two cells with equal texts have
 * changed places.
 */
const texts = (sheet: Sheet) => allCells(sheet).map((cell) => [cell.key, cell.html])
/**
 * Row 0 and column 0 hold the headings. The template gives five rows of four cells, and the text
 * of the cell under B in the second body row is at [2][2].
 */
const table = (store: FieldStore) =>
  grid(store).layers[0]!.rows.map((row) => row.map((cell) => cell.html))

describe('typing', () => {
  it('belongs to who was first where texts stay; who is slower ends the word and gets it back', async () => {
    const { clock, open, textOf } = await document()
    // Under this rule a text that comes too late is neither written over the stored one nor joined
    // with it.
    const rules = { stale: () => 'theirs' as const }
    const [one, other] = [await open('7', undefined, rules), await open('8', undefined, rules)]
    const key = bodyKey(one, 1, 1)
    one.edit(key, { html: '<p>去爬山</p>' })
    await clock.pass(500)
    // Typed half a second after the first text, without having seen it. The first write leaves at
    // 1000 ms and this one at 1500 ms, so the second carries a version that is old by then.
    other.edit(key, { html: '<p>看</p>' })
    await clock.pass(1005) // its write is on the way
    other.edit(key, { html: '<p>看海</p>' })
    await clock.pass(500)
    // The newest text is only 500 ms old and still in its pause, so the person is not interrupted
    // in the middle of a word.
    expect(other.news.filter(({ type }) => type === 'conflict')).toEqual([])
    await clock.pass(1500)
    expect(other.news).toContainEqual(
      expect.objectContaining({ type: 'conflict', mine: '<p>看海</p>', isOver: true }),
    )
    // The cell counts as taken only for the one who came second; whoever wrote first goes on as
    // before.
    expect([one.isTaken(key), other.isTaken(key)]).toEqual([false, true])
    // Writing on in a taken cell changes nothing in the document, but the newer text is handed
    // back as well.
    other.edit(key, { html: '<p>看海吧</p>' })
    await clock.pass(2000)
    expect(other.news.at(-1)).toMatchObject({ type: 'conflict', mine: '<p>看海吧</p>' })
    expect(textOf(key)).toBe('<p>去爬山</p>')
  })

  it('joins what one person writes on two phones where texts belong to their author', async () => {
    const { clock, open, textOf } = await document()
    const rules = { stale: () => 'theirs' as const }
    const phone = await open('7', undefined, rules)
    // The same person with another document value plays the second phone. Both have read the cell
    // empty, so neither text contains the other.
    const other = await open('7', undefined, { ...rules, document: 'on the other phone' })
    const key = bodyKey(phone, 1, 1)
    phone.edit(key, { html: '<p>去爬山</p>' })
    await clock.pass(500)
    other.edit(key, { html: '<p>我想看海</p>' })
    await clock.pass(3000)
    // The rule is the same as in the test before, but here both texts have one author, so they are
    // put one after the other instead of handing one back.
    expect(textOf(key)).toBe('<p>去爬山</p><p>我想看海</p>')
    expect(other.news.filter(({ type }) => type === 'conflict')).toEqual([])
  })

  it('goes on in a cell that somebody else stored oddly', async () => {
    const { clock, open, server, textOf } = await document()
    const key = bodyKey(await open('7'), 1, 1)
    const content = JSON.parse(server.cells.get(key)!.content) as object
    // An object whose toString is a number throws a TypeError when it is turned into a string.
    // Such values must not stop a person from writing in the cell.
    const odd = { lsid: { toString: 1 }, y: { toString: 1 }, earlier: 5 }
    server.cells.get(key)!.content = JSON.stringify({ ...content, ...odd })
    // The record was changed on the server behind the first page, so a new page has to read it.
    const store = await open('7', undefined, { stale: () => 'join', document: 'anew' })
    store.edit(key, { html: '<p>早睡</p>' })
    await clock.pass(2000)
    expect(textOf(key)).toBe('<p>早睡</p>')
  })

  it('sends one write for each pause, from the version the last one gave', async () => {
    const { clock, open, server, textOf } = await document()
    const store = await open('7')
    const key = bodyKey(store, 1, 1)
    // The edits come at 0, 300 and 600 ms. Each one starts the pause of a second again, so the
    // first two texts are never sent by themselves.
    for (const text of ['早', '早睡', '早睡了']) {
      store.edit(key, { html: text })
      await clock.pass(300)
    }
    // With the 300 ms of the last round this makes 1300 ms since the last edit, enough for the
    // pause and for the way there and back.
    await clock.pass(1000)
    store.edit(key, { html: '晚安' })
    await clock.pass(1100)
    // Had the second write gone out with the version from opening, it would have been stale,
    // because the first write already raised it.
    expect(server.writes.map((write) => write.text)).toEqual(['早睡了', '晚安'])
    expect(textOf(key)).toBe('晚安')
    expect(store.unsaved).toBe(false)
  })

  it('replaces what somebody else wrote meanwhile where the last one wins', async () => {
    const { clock, open, textOf } = await document()
    // No stale rule is passed, so the one that the fixture uses by itself applies, under which a
    // later text replaces the stored one.
    const [one, other] = [await open('7'), await open('8')]
    const key = bodyKey(one, 1, 1)
    one.edit(key, { html: '甲' })
    await clock.pass(500)
    other.edit(key, { html: '乙' })
    await clock.pass(2000)
    expect(textOf(key)).toBe('乙')
    // Not awaited, since its answer arrives only when the clock is moved in the next step. Many
    // calls below are started this way.
    void one.refresh()
    await clock.pass(20)
    expect(table(one)[1]![1]).toBe('乙')
    expect(one.news).toContainEqual({ type: 'cells', keys: new Set([key]) })
  })

  it('leaves their text where it stays, and keeps mine until I decide', async () => {
    const { clock, open, textOf } = await document()
    const one = await open('7')
    const other = await open('8', undefined, { stale: () => 'join' as const })
    // This is the heading A, a cell that is not empty. Both people replace the same word, so there
    // is nothing to join even under the join rule.
    const { key } = grid(one).layers[0]!.rows[0]![1]!
    one.edit(key, { html: '甲' })
    await clock.pass(500)
    other.edit(key, { html: '乙' })
    await clock.pass(2000)
    expect(textOf(key)).toBe('甲')
    // The news carries all three texts: what the person wrote, what is stored and what both
    // started from.
    const conflict = { type: 'conflict', key, mine: '乙', theirs: '甲', from: 'A' }
    expect(other.news).toContainEqual(conflict)
    // Until the person decides, the grid shows the stored text; theirs lives on in the news.
    expect(allCells(grid(other)).find((cell) => cell.key === key)?.html).toBe('甲')
    // True puts the own text into the document, false gives it up.
    other.settle(key, true)
    await clock.pass(2000)
    expect(textOf(key)).toBe('乙')
  })

  it('stays under the caret while the cell is open, and asks when it closes', async () => {
    const { clock, open, textOf } = await document()
    let isInHand = true
    const one = await open('7')
    // The store asks this function while it works, so changing the variable further down is enough
    // to close the cell.
    const other = await open('8', undefined, { stale: () => 'join', isInHand: () => isInHand })
    const { key } = grid(one).layers[0]!.rows[0]![1]!
    one.edit(key, { html: '甲' })
    await clock.pass(500)
    for (const html of ['乙', '乙丙', '乙丙丁']) {
      other.edit(key, { html })
      // Three seconds are enough for the pause and for an answer, so each of the three texts has
      // had its chance to be sent before the next one is typed.
      await clock.pass(3000)
      expect(findCell(grid(other), key)!.html).toBe(html)
    }
    // Nothing got into the document and the text still counts as unsaved, yet the store does not
    // report itself as waiting. A page that looks at one of the two flags only would miss this
    // state.
    expect([textOf(key), other.unsaved, other.isWaiting]).toEqual(['甲', true, false])
    isInHand = false
    // With the cell closed there is no caret to protect, so the question comes now, and with the
    // last text typed rather than the first.
    await other.flush()
    expect(other.news.at(-1)).toMatchObject({ type: 'conflict', mine: '乙丙丁', theirs: '甲' })
  })

  it('joins what two people, or one on two phones, write into a long text', async () => {
    const { clock, open, textOf } = await document()
    const flow = { stale: () => 'join' as const }
    const elsewhere = { ...flow, document: 'on the other phone' }
    const first = await open('7', undefined, flow)
    // The second store shares its uid with the first but not its document value, the third has
    // another uid. Joining has to work for both kinds of pairs.
    const writers = [first, await open('7', undefined, elsewhere), await open('8', undefined, flow)]
    const key = bodyKey(first, 1, 1)
    for (let round = 1; round <= 12; round++) {
      const writer = writers[round % 3]!
      // Each writer goes on from what their own page shows, which may lack the latest lines of the
      // other two because nobody refreshes.
      const shown = findCell(grid(writer), key)!.html
      writer.edit(key, { html: `${shown}<p>${'甲乙丙'[round % 3]}${round}</p>` })
      // The waits grow from 150 to 1800 ms. Up to round 6 they are shorter than the pause, so the
      // next person starts before the last text is out; from round 7, with 1050 ms, a text can
      // leave first.
      await clock.pass(round * 150)
    }
    await clock.pass(5000)
    const lines = textOf(key)!.split('</p>').filter(Boolean)
    // Twelve lines say that none is missing, and twelve different ones that none was joined in
    // twice.
    expect(lines).toHaveLength(12)
    expect(new Set(lines).size).toBe(12)
    expect(writers.flatMap(({ news }) => news).some(({ type }) => type === 'conflict')).toBe(false)
  })

  it('goes on from an own late answer with the newest text', async () => {
    const { clock, open, textOf } = await document()
    // The first journey is used up by the reading at opening, the second by the first write. That
    // write is stored, but its answer never comes back.
    const journeys: Journey[] = [
      { there: 10, back: 10 },
      { there: 10, back: 10, lost: 'answer' },
    ]
    const store = await open('7', () => journeys.shift() ?? { there: 10, back: 10 }, {
      stale: () => 'join' as const,
    })
    const key = bodyKey(store, 1, 1)
    store.edit(key, { html: '一' })
    await clock.pass(1100)
    // The store still holds the version from before its own first text, so the server finds this
    // write stale. The stored text is its own, though, and must not be treated as somebody else's.
    store.edit(key, { html: '一二' })
    await clock.pass(5000)
    expect(textOf(key)).toBe('一二')
    expect(store.news.some((news) => news.type === 'conflict')).toBe(false)
  })

  it('knows the text that arrived, however many went out after it without an answer', async () => {
    const { clock, open, textOf } = await document()
    const flow = { stale: () => 'join' as const }
    // While this is true, requests arrive and their answers are lost.
    let isDeaf = false
    const store = await open(
      '7',
      () => ({ there: 10, back: 10, lost: isDeaf ? 'answer' : undefined }),
      flow,
    )
    const other = await open('8', undefined, flow)
    const key = bodyKey(store, 1, 1)
    isDeaf = true
    let text = ''
    // Each round outlasts the pause, so a new text goes out each time. The first one raises the
    // version, and those after it still start from the old one and cannot get in.
    for (let at = 0; at < 15; at++) {
      text += `词${at}。`
      store.edit(key, { html: `<p>${text}</p>` })
      await clock.pass(1100)
    }
    void other.refresh()
    await clock.pass(100)
    // Written on from the first of the fifteen texts, the one that was stored.
    other.edit(key, { html: '<p>词0。别的。</p>' })
    await clock.pass(1100)
    isDeaf = false
    await clock.pass(60_000)
    // To join correctly the store must recognise its first text as the common start. Then its own
    // fourteen additions and the other person's words both remain; with a wrong start, words would
    // be lost or doubled.
    expect(textOf(key)).toBe(`<p>${text}别的。</p>`)
  })
})

describe('a page that closes before its texts arrive', () => {
  it('sends them at the next visit, once', async () => {
    const { clock, open, server, textOf, keeper, line, first, key } = await onTheRoad()
    // Closed before the edit, so that not even the first attempt gets through.
    line.isOpen = false
    first.edit(key, { html: '没送到' })
    void first.flush()
    await clock.pass(60_000)
    expect(textOf(key)).toBe('')
    // The kept text is shown as soon as the page is open, before the clock moves and it can be
    // sent.
    const second = await open('7', undefined, { keeper })
    expect(table(second)[2]![2]).toBe('没送到')
    await clock.pass(2000)
    expect(textOf(key)).toBe('没送到')
    // A third visit proves that the text was dropped from the keeper once it had arrived;
    // otherwise there would be a second write.
    await open('7', undefined, { keeper })
    await clock.pass(2000)
    expect(server.writes).toHaveLength(1)
    expect(keeper.values.size).toBe(0)
  })

  it('gives them back to who writes in their cell before the document is read as a whole', async () => {
    const { clock, open, server, keeper, line, first, key } = await onTheRoad()
    line.isOpen = false
    first.edit(key, { html: '没送到' })
    const backend = server.as('7')
    let isRead = false
    // Only the reading of the whole document is put off as busy. The other calls of the back end
    // work as usual.
    const all = () =>
      isRead ? backend.all() : Promise.resolve({ code: 1300, msg: '请稍后', data: null })
    const second = await open('7', undefined, { keeper, backend: { ...backend, all } })
    void second.refresh()
    await clock.pass(100)
    // The cell now has two texts of the same person, the kept one and this one, and the store has
    // not yet been able to compare the kept one with the document.
    second.edit(key, { html: '又写了' })
    isRead = true
    void second.load()
    await clock.pass(100)
    // Exactly one question, with the older text, once the document could be read. The newer one is
    // not given up for it.
    const told = second.news.filter(({ type }) => type === 'conflict')
    expect(told).toMatchObject([{ key, mine: '没送到' }])
  })

  it('sends the first text of a cell that older documents lack', async () => {
    const { clock, open, server, textOf, keeper, first } = await onTheRoad()
    void first.add(0, 1, newSheet({ biaoti: '起因' }, 'liushui', '新')!)
    await clock.pass(1000)
    const { key } = (first.groups[0]![1]! as ColumnSheet).columns[0]!.flow
    // Takes the record away on the server, so that pages opened from now on find a sheet whose
    // cell has no record.
    server.cells.delete(key)
    const closing = await open('7', undefined, { keeper })
    // The next page opens without waiting for this write, so it learns of the text from the
    // keeper.
    closing.edit(key, { html: '没送到' })
    const second = await open('7', undefined, { keeper })
    await clock.pass(2000)
    expect(textOf(key)).toBe('没送到')
    // There is no stored text that could contradict, so a missing record must not look like a
    // change by somebody else.
    expect(second.news.some(({ type }) => type === 'conflict')).toBe(false)
  })

  it('never puts them over newer text of others without asking', async () => {
    const { clock, open, textOf, keeper, line, first, key } = await onTheRoad()
    const other = await open('8')
    line.isOpen = false
    // Both people edit at the same moment, but only the text of the second reaches the server.
    first.edit(key, { html: '旧' })
    other.edit(key, { html: '新' })
    await clock.pass(60_000)
    const second = await open('7', undefined, { keeper })
    await clock.pass(2000)
    expect(textOf(key)).toBe('新')
    expect(second.news).toContainEqual({ type: 'conflict', key, mine: '旧', theirs: '新' })
    // Reading the document again must not ask the same question a second time while it is still
    // open.
    const told = second.news.length
    void second.load()
    await clock.pass(100)
    expect(second.news).toHaveLength(told)
    second.settle(key, false)
    expect(keeper.values.size).toBe(0)
    // The question is settled, so the second settle below has nothing to decide. It must not throw
    // away the text that was typed in between.
    second.edit(key, { html: '更新' })
    second.settle(key, false)
    await clock.pass(2000)
    expect(textOf(key)).toBe('更新')
  })

  it('never puts them over what the same person wrote after coming back', async () => {
    const { clock, open, textOf, keeper, line, first, key } = await onTheRoad()
    line.isOpen = false
    first.edit(key, { html: '第一句' })
    await clock.pass(3000)
    // The first page stays alive behind this one with its older text, as when somebody opens the
    // document a second time.
    const second = await open('7', undefined, { keeper })
    second.edit(key, { html: '第一句，第二句' })
    await clock.pass(2000)
    line.isOpen = true
    // The old page can now send again and has a minute to try by itself; the flush after it pushes
    // once more. Neither may undo the longer text.
    await clock.pass(60_000)
    void first.flush()
    await clock.pass(60_000)
    expect(textOf(key)).toBe('第一句，第二句')
  })
})

describe('a phone without network', () => {
  it('sends the text later, also from a page that one came back to', async () => {
    const { clock, open, textOf, line, keeper, first, key } = await onTheRoad()
    // This visit uses the same keeper and is left again without writing anything. It must not make
    // the first page believe that its later texts have been taken care of.
    await open('7', undefined, { keeper })
    await clock.pass(1000)
    line.isOpen = false
    first.edit(key, { html: '回来写的' })
    await clock.pass(5000)
    line.isOpen = true
    // Nobody calls flush here. The store has to notice by itself that the line is back.
    await clock.pass(60_000)
    expect(textOf(key)).toBe('回来写的')
  })

  it('asks when others wrote on for longer than a minute', async () => {
    const { clock, open, textOf, line, first: store, key } = await onTheRoad()
    const other = await open('8')
    line.isOpen = false
    store.edit(key, { html: '地铁里写的' })
    other.edit(key, { html: '会上改的' })
    // Longer than a minute. In the tests above a text that is late by a second or so replaces the
    // stored one; after such a gap the person is asked instead.
    await clock.pass(100_000)
    line.isOpen = true
    void store.flush()
    await clock.pass(100)
    expect(textOf(key)).toBe('会上改的')
    const news = { type: 'conflict', key, mine: '地铁里写的', theirs: '会上改的' }
    expect(store.news).toContainEqual(news)
    // Their text is shown and stays in the document, while the own one waits in the news for a
    // decision.
    expect(table(store)[2]![2]).toBe('会上改的')
  })
})

describe('a text that somebody writes over', () => {
  const told = (store: { news: SheetNews[] }) =>
    store.news.filter(({ type }) => type === 'conflict')

  it('comes back to its author if they had never seen it, also later', async () => {
    const { clock, open, textOf, server } = await document()
    const keeper = fakeKeeper()
    const [one, other, third] = [
      await open('7', undefined, { keeper }),
      await open('8'),
      await open('9'),
    ]
    const key = bodyKey(one, 1, 1)
    one.edit(key, { html: '甲' })
    await clock.pass(500)
    other.edit(key, { html: '乙' })
    // At 1400 ms the first text is stored and the second, typed at 500 ms, is still in its pause.
    // The copy taken next therefore holds the first text.
    await clock.pass(900)
    const before = [...server.cells.values()] // what the author's phone keeps
    await clock.pass(1000)
    // The third person reads the second text before replacing it, so its author loses nothing
    // unseen and is not told.
    void third.refresh()
    await clock.pass(100)
    third.edit(key, { html: '丙' })
    await clock.pass(2000)
    expect(textOf(key)).toBe('丙')
    void one.refresh()
    await clock.pass(100)
    // The text in the cell is by now the third person's, but the first author is still told,
    // because the text that replaced theirs was written without knowledge of it.
    const lost = { type: 'conflict', key, mine: '甲', theirs: '丙', isOver: true }
    expect([told(one), told(other), told(third)]).toEqual([[lost], [], []])

    const backend = server.as('7')
    // Adds the kept records to the answer, as a back end does that remembers the last visit. This
    // store gets no keeper, so it can find the loss only by comparing these records with the
    // current ones.
    const all = async () => {
      const answer = await backend.all()
      return { ...answer, data: { ...(answer.data as object), before } }
    }
    const elsewhere = await open('7', undefined, { backend: { ...backend, all } })
    expect(told(elsewhere)).toEqual([lost])
    // It is told at each visit until the person decides.
    const next = await open('7', undefined, { keeper })
    expect(told(next)).toEqual([lost])
    // Giving up the text also clears it from the keeper, which ends the telling at later visits.
    next.settle(key, false)
    expect(keeper.values.size).toBe(0)
  })

  it('comes back to all whose text had grown into it', async () => {
    const { clock, open, textOf } = await document()
    const [one, other, third] = [await open('7'), await open('8'), await open('9')]
    const key = bodyKey(one, 1, 1)
    one.edit(key, { html: '买菜，做饭' })
    await clock.pass(2000)
    void other.refresh()
    await clock.pass(100)
    other.edit(key, { html: '买菜，做饭，洗碗' })
    await clock.pass(2000)
    // Lets the first author see that their text lives on in the longer one. From then on that
    // longer text is what they would lose.
    void one.refresh()
    await clock.pass(100)
    // The third person never refreshed and has seen the cell only empty.
    third.edit(key, { html: '休息' })
    await clock.pass(2000)
    for (const store of [one, other]) void store.refresh()
    await clock.pass(100)
    expect(textOf(key)).toBe('休息')
    const lost = [{ mine: '买菜，做饭，洗碗', theirs: '休息' }]
    // Both get the grown text back, not just the part they typed themselves.
    expect([told(one), told(other)]).toMatchObject([lost, lost])
  })

  it('comes back also when that is heard before its own answer', async () => {
    const { clock, open } = await document()
    let back = 3000
    // The journey reads the variable at each call, so the write leaves with a way back of 3000 ms
    // while the refresh further down takes 10 ms.
    const [one, other] = [await open('7', () => ({ there: 10, back })), await open('8')]
    const key = bodyKey(one, 1, 1)
    one.edit(key, { html: '甲' })
    await clock.pass(1005) // it is on the way
    back = 10
    other.edit(key, { html: '乙' })
    await clock.pass(2000)
    // At about 3000 ms. The refresh brings the other text within some 20 ms, but the answer to the
    // own write arrives only around 4010 ms. The store has to count its text as lost without
    // knowing yet that it was stored.
    void one.refresh()
    await clock.pass(2000)
    expect(told(one)).toMatchObject([{ mine: '甲', theirs: '乙', isOver: true }])
  })

  it('is no news when they had seen it, or moved and coloured the cell only', async () => {
    const { clock, open, server, textOf } = await document()
    const [one, other] = [await open('7'), await open('8')]
    const key = bodyKey(one, 1, 1)
    one.edit(key, { html: '早睡' })
    await clock.pass(2000)
    // This refresh makes the difference from the tests before: the second person has read the text
    // and replaces it knowingly.
    void other.refresh()
    await clock.pass(100)
    other.edit(key, { html: '早起' })
    // The colour and the move go out from a page that still shows the old text. They must carry
    // neither that text nor its author into the record.
    one.edit(key, { bg: '#fff' })
    void one.change(grid(one).title.key, ops.moveColumn(bodyKey(one, 0, 1), 1))
    await clock.pass(3000)
    void one.refresh()
    await clock.pass(100)
    expect(textOf(key)).toBe('早起')
    expect(told(one)).toEqual([])
    // The author is the one who wrote the text, even though the first person stored the cell's
    // place and colour around the same time.
    expect(writerOf(parseField(server.cells.get(key))!)).toBe('8')
  })

  it('stays when it is of the same person, who knew only an older one', async () => {
    const { clock, open, textOf } = await document()
    const [phone, tablet] = [await open('7'), await open('7', undefined, { document: 'elsewhere' })]
    const key = bodyKey(phone, 1, 1)
    phone.edit(key, { html: '甲' })
    await clock.pass(2000)
    tablet.edit(key, { html: '乙' })
    await clock.pass(2000)
    // Another person's later text would have replaced this one, as shown above. Between two phones
    // of one person the stored text stays and the later one is handed back.
    expect(textOf(key)).toBe('甲')
    expect(told(tablet)).toEqual([{ type: 'conflict', key, mine: '乙', theirs: '甲' }])
  })
})

describe('deleting what looks empty', () => {
  // Each case names a deletion and the number of rows left after it. Without a row the five become
  // four, without a column they stay five, and without the sheet there are none.
  it.each([
    ['a row', (store: FieldStore) => ops.removeRows(bodyKey(store, 2, 0)), 4],
    ['a column', (store: FieldStore) => ops.removeColumn(bodyKey(store, 0, 2)), 5],
    ['a sheet', undefined, 0],
  ])('asks when somebody has written there meanwhile: %s', async (_, edit, left) => {
    const { clock, open, textOf } = await document()
    // The first question is answered with no, the second would be answered with yes. The second
    // answer is never used, since the repeated deletion does not ask.
    const answers = [false, true]
    const asked: string[][] = []
    const mayGo = (texts: string[]) => {
      asked.push(texts)
      return Promise.resolve(answers.shift()!)
    }
    const [one, other] = [await open('7', undefined, { mayGo }), await open('8')]
    const key = bodyKey(one, 2, 2)
    const remove = () => {
      const title = grid(one).title.key
      // A sheet is deleted by replacing it with null. The title is read anew at each call from the
      // grid as it is then.
      return edit ? one.change(title, edit(one)) : one.replace(title, null)
    }
    other.edit(key, { html: '刚写的' })
    await clock.pass(2000)
    const first = remove()
    await clock.pass(2000)
    // The empty message tells a person's own no from a refusal by the back end, which comes with a
    // text.
    expect(await first).toEqual({ ok: false, msg: '' })
    expect(asked).toEqual([['刚写的']])
    expect(table(one)[2]![2]).toBe('刚写的')
    // Seen by now, so that nothing is asked.
    const second = remove()
    await clock.pass(2000)
    expect((await second).ok).toBe(true)
    expect(asked).toHaveLength(1)
    expect(one.groups[0]![0] ? table(one).length : 0).toBe(left)
    // The text is still readable in the server's record after the deletion.
    expect(textOf(key)).toBe('刚写的')
  })

  it('asks again when it came while another deletion on its way hid it', async () => {
    const { clock, open } = await document()
    const asked: string[][] = []
    // Push returns the new length, so the first two questions are answered with no and a third
    // would be answered with yes.
    const mayGo = (texts: string[]) => Promise.resolve(asked.push(texts) > 2)
    let lost: Journey['lost']
    const journey = () => ({ there: 10, back: 10, lost })
    const [one, other] = [await open('7', journey, { mayGo }), await open('8')]
    const { title } = grid(one)
    // The column and the row cross in the cell that the other person fills, so both deletions
    // would take the same text away.
    const [column, row] = [bodyKey(one, 0, 2), bodyKey(one, 2, 0)]
    lost = 'request'
    void one.change(title.key, ops.removeColumn(column))
    other.edit(bodyKey(other, 2, 2), { html: '刚写的' })
    await clock.pass(1500)
    lost = undefined
    // The new text arrives while its column is already hidden by the deletion that did not get
    // through. Having received it is not the same as having shown it.
    void one.refresh()
    await clock.pass(100)
    void one.change(title.key, ops.removeRows(row))
    await clock.pass(5000)
    // One question for each deletion. After two refusals the cell is back with its text.
    expect(asked).toEqual([['刚写的'], ['刚写的']])
    expect(table(one)[2]![2]).toBe('刚写的')
  })

  it('asks once about a text under one that was refused', async () => {
    const { clock, open } = await document()
    let asked = 0
    // Answers yes up to the fourth question and no from the fifth on, so a store that kept on
    // asking would end with a failed deletion here.
    const mayGo = () => Promise.resolve(++asked < 5)
    let refused = false
    const journey = () => ({ there: 10, back: 10, refused })
    const [other, one] = [await open('8'), await open('7', journey, { mayGo })]
    const key = bodyKey(one, 2, 2)
    other.edit(key, { html: '刚写的' })
    await clock.pass(2000)
    // The first author's text has been seen by now. It then disappears under the refused one, and
    // the deletion would remove it too.
    void one.refresh()
    await clock.pass(100)
    refused = true
    one.edit(key, { html: '违禁' })
    await clock.pass(2000)
    refused = false
    const removing = one.change(grid(one).title.key, ops.removeRows(bodyKey(one, 2, 0)))
    await clock.pass(5000)
    expect([(await removing).ok, asked]).toEqual([true, 1])
  })

  it('notices a text that arrives at the same moment', async () => {
    const { clock, open } = await document()
    const asked: string[][] = []
    const mayGo = (texts: string[]) => Promise.resolve(asked.push(texts) > 1)
    // The change first reads the newest cells, from 0 to 1000 ms, and then sends its records,
    // which arrive at about 1500 ms.
    const slow = () => ({ there: 500, back: 500 })
    const [one, other] = [await open('7', slow, { mayGo }), await open('8')]
    const removing = one.change(grid(one).title.key, ops.removeColumn(bodyKey(one, 0, 2)))
    await clock.pass(1050) // the newest cells are read, the deletion is on its way
    other.edit(bodyKey(other, 2, 2), { html: '刚写的' })
    // Skips the pause, so the text is stored well before 1500 ms. The deletion then arrives with
    // an old version, and since its records are written all or none, nothing is deleted.
    void other.flush()
    await clock.pass(10_000)
    expect((await removing).ok).toBe(false)
    expect(asked).toEqual([['刚写的']])
  })
})

describe('changes of shape', () => {
  it('show at once and are stored as shown', async () => {
    const { clock, open } = await document()
    const store = await open('7')
    const adding = store.change(grid(store).title.key, ops.addRows(bodyKey(store, 1, 0), 2, '#eee'))
    // Checked before the clock moves, so the two new rows are there without any answer from the
    // server.
    expect(table(store)).toHaveLength(7)
    // Row 2 is the first of the new rows. The text is typed into a cell that the server does not
    // know yet and must wait for it or go along with it.
    const typed = bodyKey(store, 2, 1)
    store.edit(typed, { html: '马上写' })
    await clock.pass(3000)
    expect(await adding).toEqual({ ok: true, msg: '' })
    const other = await open('8')
    expect(texts(grid(other))).toEqual(texts(grid(store)))
    expect(table(other)[2]![1]).toBe('马上写')
  })

  it('never put back what others typed since the page was loaded', async () => {
    const { clock, open } = await document()
    const [one, other] = [await open('7'), await open('8')]
    other.edit(bodyKey(other, 1, 1), { html: '别人的' })
    await clock.pass(2000)
    // This page has not heard of the other text and shows the cell empty. The move must send the
    // cell as it is stored now, not as it is shown here.
    const moving = one.change(grid(one).title.key, ops.moveColumn(bodyKey(one, 0, 1), 1))
    await clock.pass(2000)
    expect((await moving).ok).toBe(true)
    expect(table(one).map((row) => row[2])).toEqual(['A', '别人的', '', '', ''])
    expect(table(await open('9'))).toEqual(table(one))
  })

  it('are stored whole or not at all, wherever the line breaks', async () => {
    // The line breaks after one to six calls. The first call opens the document, so the breaks
    // fall before, between and after the reading and writing of the change.
    for (let last = 1; last <= 6; last++) {
      const { clock, open } = await document()
      let calls = 0
      const journey = (): Journey => ({
        there: 10,
        back: 10,
        lost: ++calls > last ? 'request' : undefined,
      })
      const store = await open('7', journey)
      const shown = table(store)
      void store.change(grid(store).title.key, ops.removeColumn(bodyKey(store, 0, 1)))
      // Changes show at once, so this is the wanted result even if not one request gets through.
      const wanted = table(store)
      await clock.pass(300_000)
      // A new page must find the document as it was or as it was meant to be, never with the
      // column missing from some rows only.
      expect([shown, wanted]).toContainEqual(table(await open('8')))
    }
  })

  it('leave what others type into the cells that are on their way', async () => {
    const { clock, open } = await document()
    const [one, other] = [await open('7', () => ({ there: 300, back: 300 })), await open('8')]
    const moving = one.change(grid(one).title.key, ops.moveColumn(bodyKey(one, 0, 1), 1))
    // The cells were read by 600 ms and the new ones are under way until 900 ms. What is typed now
    // arrives between the two and makes their versions old.
    await clock.pass(650)
    other.edit(bodyKey(other, 1, 1), { html: '刚写的' })
    other.edit(bodyKey(other, 1, 2), { html: '也是' })
    void other.flush()
    await clock.pass(5000)
    expect((await moving).ok).toBe(true)
    // A and B have changed places, and each text has moved with its column.
    expect(table(await open('9'))[1]).toEqual(['1', '也是', '刚写的', ''])
  })

  it('fit together when a row and a column come at once', async () => {
    const { clock, open } = await document()
    const [one, other] = [await open('7'), await open('8')]
    void one.change(grid(one).title.key, ops.addColumn(bodyKey(one, 0, 1), '#eee'))
    void other.change(grid(other).title.key, ops.addRows(bodyKey(other, 1, 0), 1, '#eee'))
    await clock.pass(5000)
    // The row's author knew nothing of the new column and the column's author nothing of the new
    // row. The cell where they cross has to be there all the same, which gives six rows of five.
    expect(table(await open('9')).map((row) => row.length)).toEqual([5, 5, 5, 5, 5, 5])
  })

  it('bring back no older text while another one is on its way', async () => {
    const { clock, open, textOf } = await document()
    let calls = 0
    // Calls one and two read the document and the newest cells. The third one, with the new row,
    // needs three seconds to arrive and carries versions from before the others typed.
    const one = await open('7', () => ({ there: ++calls === 3 ? 3000 : 10, back: 10 }))
    const other = await open('8')
    const keys = [bodyKey(one, 1, 1), bodyKey(one, 1, 2)]
    void one.change(grid(one).title.key, ops.addRows(bodyKey(one, 2, 0), 1, '#eee'))
    await clock.pass(100)
    for (const key of keys) other.edit(key, { html: '别人的' })
    void other.change(grid(other).title.key, ops.moveColumn(bodyKey(other, 0, 1), 1))
    await clock.pass(1500)
    void one.refresh()
    await clock.pass(100)
    // A second change is made while the first is still on its way, from a page that has meanwhile
    // heard the new texts. Neither the late first write nor this one may put the empty cells back.
    void one.change(grid(one).title.key, ops.moveRow(bodyKey(one, 2, 0), -1))
    await clock.pass(20_000)
    expect(keys.map(textOf)).toEqual(['别人的', '别人的'])
  })

  // The document may have been closed to its writer since: then nobody tells what is new there.
  it.each([2, 3])('are taken back when they are refused (call %i)', async (refusal) => {
    const { clock, open } = await document()
    let calls = 0
    // The first call opens the page, the second reads the newest cells and the third writes them.
    // A refusal of either of the last two has to undo the move.
    const store = await open('7', () => ({ there: 10, back: 10, refused: ++calls === refusal }))
    const shown = table(store)
    const moving = store.change(grid(store).title.key, ops.moveColumn(bodyKey(store, 0, 1), 1))
    expect(table(store)).not.toEqual(shown)
    await clock.pass(1000)
    expect(await moving).toEqual({ ok: false, msg: '不可以' })
    expect(table(store)).toEqual(shown)
    expect(table(await open('8'))).toEqual(shown)
  })

  it('let each of two phones that add a sheet at the same moment write in its own', async () => {
    const { clock, open } = await document()
    const phones = [await open('7'), await open('8')]
    const flowOf = (store: FieldStore) => (store.groups[0]![0]! as ColumnSheet).columns[0]!.flow
    // No time passes between the two phones, so each picks the place and the keys of its sheet
    // without knowing of the other.
    phones.forEach((store, at) => {
      void store.add(0, 0, newSheet({ biaoti: '起因' }, 'liushui', `新${at}`)!)
      store.edit(flowOf(store).key, { html: `先写一句${at}` })
    })
    await clock.pass(60_000)
    const sheets = (await open('9')).groups[0]!.slice(0, 2) as ColumnSheet[]
    const texts = sheets.map(({ title, columns }) => [title.html, columns[0]!.flow.html])
    // Sorted, because either sheet may end up first. What matters is that each title still has the
    // sentence typed beside it.
    expect(texts.toSorted()).toEqual([
      ['新0', '先写一句0'],
      ['新1', '先写一句1'],
    ])
  })

  it('replace a sheet in its place, also twice in a row before anything is stored', async () => {
    const { clock, open, server } = await document()
    const store = await open('7')
    // Read anew for each call, because a replacement puts another sheet with another key in the
    // first place.
    const title = () => store.groups[0]![0]!.title.key
    const sheet = newSheet({ biaoti: '起因' }, 'liushui', '新')!
    const outcomes = [store.add(0, 1, sheet), store.replace(title(), sheet)]
    outcomes.push(store.replace(title(), sheet))
    await clock.pass(3000)
    expect((await Promise.all(outcomes)).every((outcome) => outcome.ok)).toBe(true)
    const shown = store.groups[0]!.map((one) => one.title.key)
    expect(shown[0]).toBe('100002_0_biaoti_liushui')
    expect(server.cells.has('100001_0_biaoti_liushui')).toBe(true)
    const move = store.move(shown[0]!, 1)
    await clock.pass(3000)
    expect((await move).ok).toBe(true)
    // Moving the first of two sheets by one place swaps them, so the order is exactly reversed.
    expect((await open('8')).groups[0]!.map((one) => one.title.key)).toEqual(shown.reverse())
  })
})

describe('a row that somebody else takes away', () => {
  const lostText = { type: 'conflict', mine: '写了一段' }

  it.each([
    ['before the text arrives there', false],
    ['while an own change is being written', true],
  ])('tells what was just written in it: %s', async (_, isAdding) => {
    const { clock, open } = await document()
    let calls = 0
    const slow = { there: 2000, back: 2000 }
    // In the second case call three is the write with the added row. It is held up for four
    // seconds, so the other person's deletion is stored and the text typed before its answer
    // arrives.
    const store = await open('7', () =>
      isAdding && ++calls === 3 ? slow : { there: 10, back: 10 },
    )
    const other = await open('8')
    const key = bodyKey(store, 2, 2)
    if (isAdding) {
      void store.change(grid(store).title.key, ops.addRows(bodyKey(store, 1, 0), 1, '#eee'))
      await clock.pass(100)
    }
    void other.change(grid(other).title.key, ops.removeRows(bodyKey(other, 2, 0)))
    await clock.pass(1000)
    store.edit(key, { html: '写了一段' })
    await clock.pass(1500)
    void store.refresh()
    await clock.pass(5000)
    expect(texts(grid(store)).some(([k]) => k === key)).toBe(false)
    // Exactly one question, although the store can notice the missing row on two ways, by the
    // refresh and by its own write.
    expect(store.news.filter(({ type }) => type === 'conflict')).toMatchObject([
      { ...lostText, key },
    ])
  })

  it('gives back what is written into it after that, such as the answer to a question', async () => {
    const { clock, open } = await document()
    const [store, other] = [await open('7'), await open('8')]
    const key = bodyKey(store, 2, 2)
    void other.change(grid(other).title.key, ops.removeRows(bodyKey(other, 2, 0)))
    await clock.pass(1000)
    // After this refresh the page knows that the row is gone, but an input opened before can still
    // deliver a text for its key.
    void store.refresh()
    await clock.pass(100)
    store.edit(key, { html: '写了一段' })
    await clock.pass(2000)
    void store.refresh()
    await clock.pass(100)
    const told = store.news.filter(({ type }) => type === 'conflict')
    expect(told).toMatchObject([{ ...lostText, key }])
  })

  it('tells whoever still has a cell of it open, also when the text had long been seen', async () => {
    const { clock, open } = await document()
    // The cell counts as open during the whole test.
    const store = await open('7', undefined, { isInHand: () => true })
    const key = bodyKey(store, 2, 2)
    store.edit(key, { html: '写了一段' })
    await clock.pass(3000)
    // Both are awaited together, since the refresh ends only while the clock moves. After it the
    // text is stored and known to be, so there is nothing unsaved that could cause the news.
    await Promise.all([store.refresh(), clock.pass(1000)])
    const other = await open('8')
    void other.change(grid(other).title.key, ops.removeRows(bodyKey(other, 2, 0)))
    await clock.pass(1000)
    void store.refresh()
    await clock.pass(1000)
    const told = store.news.filter(({ type }) => type === 'conflict')
    expect(told).toMatchObject([{ ...lostText, key }])
  })

  it('ends a paste into it', async () => {
    const { clock, open } = await document()
    const store = await open('7', () => ({ there: 300, back: 300 }))
    const other = await open('8')
    void other.change(grid(other).title.key, ops.removeRows(bodyKey(other, 2, 0)))
    await clock.pass(1000)
    const cells = new Map([[bodyKey(store, 2, 2), { html: '写了一段' }]])
    // A paste goes through change like a new row, not through edit, so its outcome is a promise
    // and the lost text must still come back as news.
    const pasting = store.change(grid(store).title.key, ops.setCells(cells))
    void store.refresh()
    await clock.pass(5000)
    expect(await pasting).toMatchObject({ ok: false })
    expect(store.news).toContainEqual(expect.objectContaining(lostText))
  })

  it('is no news to the person who did it', async () => {
    const { clock, open } = await document()
    const [store, other] = [await open('7'), await open('8')]
    // The text is still in its pause when its author removes the row, so it goes with the row by
    // their own decision.
    store.edit(bodyKey(store, 2, 2), { html: '不要了' })
    void store.change(grid(store).title.key, ops.removeRows(bodyKey(store, 2, 0)))
    void other.change(grid(other).title.key, ops.removeRows(bodyKey(other, 1, 0)))
    await clock.pass(500)
    void store.refresh()
    await clock.pass(5000)
    // Header, row 3 and the last row are left, since each of the two people took away one row.
    expect(table(store)).toHaveLength(3)
    expect(store.news.some(({ type }) => type === 'conflict')).toBe(false)
  })
})

it('a text that was refused goes with the row that its author deletes', async () => {
  const { clock, open } = await document()
  const keeper = fakeKeeper()
  let refused = false
  const store = await open('7', () => ({ there: 10, back: 10, refused }), { keeper })
  const key = bodyKey(store, 2, 2)
  refused = true
  store.edit(key, { html: '违禁' })
  await clock.pass(2000)
  // The refused text stays with its author. Without the deletion below it would keep the store
  // unsaved and the keeper filled.
  expect(store.news.at(-1)).toMatchObject({ type: 'refused', key })
  refused = false
  void store.change(grid(store).title.key, ops.removeRows(bodyKey(store, 2, 0)))
  await clock.pass(2000)
  expect(store.unsaved).toBe(false)
  expect(keeper.values.size).toBe(0)
  expect(store.news.some(({ type }) => type === 'conflict')).toBe(false)
})

it('a text that the back end fell over is sent again by itself, and told once', async () => {
  const { clock, open } = await document()
  // A code instead of true. With 500 the store keeps trying, while a plain refusal as in the test
  // before is left to the person.
  let refused: number | undefined
  const store = await open('7', () => ({ there: 10, back: 10, refused }))
  refused = 500
  store.edit(bodyKey(store, 2, 2), { html: '再试' })
  await clock.pass(20_000)
  // In 20 seconds there is time for several attempts, but one message is enough for the person.
  expect(store.news.filter(({ type }) => type === 'refused')).toHaveLength(1)
  refused = undefined
  await clock.pass(30_000)
  expect(store.unsaved).toBe(false)
  expect(table(await open('8'))[2]![2]).toBe('再试')
})

describe('two people writing for a minute on a bad line', () => {
  it.each([1, 2, 3, 4, 5, 6, 7, 8, 9])(
    'end with the same document, nothing lost (%i)',
    async (seed) => {
      const { clock, open, server, textOf } = await document()
      // The seed makes the random numbers the same in each run, so a failing case can be repeated
      // by its number.
      const random = seededRandom(seed)
      let bad = false
      const journey = (): Journey => {
        // Each way takes up to 900 ms, so a later call can overtake an earlier one.
        const [there, back] = [random() * 900, random() * 900]
        const luck = bad ? random() : 1
        const lost = luck < 0.15 ? 'answer' : luck < 0.25 ? 'request' : undefined
        return { there, back, lost, twice: bad && random() < 0.1 }
      }
      const writers = [await open('7', journey), await open('8', journey)]
      // Switched on after both pages are open, so that each starts from the whole document.
      bad = true
      const written = new Map<string, string>()
      const outcomes: Promise<unknown>[] = []
      for (let second = 0; second < 60; second++) {
        for (const [who, store] of writers.entries()) {
          // Each has cells of their own beside one that both write into.
          const col = random() < 0.2 ? 3 : who + 1
          const { rows } = grid(store).layers[0]!
          // With five rows the index runs from 1 to 3, so the headings and the last row are left
          // alone.
          const { key } = rows[1 + Math.floor(random() * (rows.length - 2))]![col]!
          const text = `${who}-${second}`
          store.edit(key, { html: text })
          // In an own column the newest text counts, as nobody else writes there. For the shared
          // column the entry only marks the key; its texts are checked separately below.
          if (!written.has(key) || col !== 3) written.set(key, text)
          // The first writer adds a row at seconds 10, 30 and 50, each time while texts are on
          // their way.
          if (second % 20 === 10 && who === 0) {
            outcomes.push(
              store.change(grid(store).title.key, ops.addRows(rows[2]![0]!.key, 1, '#eee')),
            )
          }
        }
        await clock.pass(1000)
        // The writers refresh in turn, so each hears of the other every two seconds at best and
        // often writes from an old version.
        void writers[second % 2]!.refresh()
      }
      bad = false
      // Two minutes on a good line are left for all repeated attempts to come to an end before
      // anything is compared.
      await clock.pass(120_000)
      await Promise.all(outcomes)
      for (const store of writers) {
        void store.refresh()
        // Longer than the 1800 ms that a call can need at most.
        await clock.pass(3000)
        expect(store.unsaved).toBe(false)
      }
      const [one, other] = writers.map((store) => texts(grid(store)))
      // Includes the keys, so both pages must have the added rows in the same places as well.
      expect(one).toEqual(other)
      expect(texts(grid(await open('9')))).toEqual(one)
      const shared = new Set(grid(writers[0]!).layers[0]!.rows.map((row) => row[3]!.key))
      const told = writers.flatMap((store) => store.news)
      for (const [key, text] of written) {
        if (shared.has(key)) continue
        // A row whose adding failed takes no text along in silence.
        const inDocument =
          server.cells.has(key) && !server.cells.get(key)!.content.includes('"isuse":false')
        if (inDocument) expect(textOf(key)).toBe(text)
        else expect(told.some((news) => news.type === 'conflict' && news.key === key)).toBe(true)
      }
      for (const key of shared) {
        // In the shared column the last write that the server accepted decides, whoever it came
        // from. If none was accepted there is nothing to compare.
        const accepted = server.writes.filter((write) => write.k === key)
        if (accepted.length) expect(textOf(key)).toBe(accepted.at(-1)!.text)
      }
    },
  )
})

describe('two people writing on in one long text', () => {
  it.each([1, 2, 3, 4, 5, 6, 7, 8, 9])(
    'find every word once, on a bad line and when pages close (%i)',
    async (seed) => {
      const { clock, open, textOf } = await document()
      const random = seededRandom(seed)
      let bad = false
      const journey = (): Journey => {
        const luck = bad ? random() : 1
        const lost = luck < 0.15 ? 'answer' : luck < 0.25 ? 'request' : undefined
        // The check for the bad line is needed here, because luck is 1 on a good one and would
        // count as doubled.
        return { there: random() * 900, back: random() * 900, lost, twice: luck > 0.9 && bad }
      }
      // One for each person, outside the stores, so that a page opened again finds what the closed
      // one had not sent.
      const keepers = [fakeKeeper(), fakeKeeper()]
      const enter = async (who: number) => {
        // Opening happens on a good line, so a visit starts with the document read. The line turns
        // bad again right after.
        bad = false
        const more = { keeper: keepers[who], stale: () => 'join' as const }
        const store = await open(`${7 + who}`, journey, more)
        bad = true
        return store
      }
      const first = await enter(0)
      const writers = [first, await enter(1)]
      const key = bodyKey(first, 1, 1)
      const shown = (store: FieldStore) =>
        allCells(grid(store)).find((cell) => cell.key === key)!.html
      const words: string[] = []
      for (let second = 0; second < 50; second++) {
        for (const [who, writer] of writers.entries()) {
          if (random() < 0.35) {
            // Person and second make each word unique, as nobody adds more than one in a second.
            const word = `${who}-${second};`
            words.push(word)
            const before = shown(writer)
            // An empty cell has no paragraph to go on in, so its first word opens one. Otherwise
            // about three in ten words join the last paragraph: <p>0-3;</p> becomes
            // <p>0-3;1-4;</p>, and two people may extend the same line at once.
            const isSameLine = before && random() < 0.3
            const html = isSameLine
              ? before.replace(/<\/p>$/, `${word}</p>`)
              : `${before}<p>${word}</p>`
            writer.edit(key, { html })
          }
          if (random() < 0.03) {
            // The page closes without waiting for its answers. Its calls may still arrive after
            // the new page has sent the same text from the keeper, and the words must not appear
            // twice.
            void writer.flush()
            writers[who] = await enter(who)
          }
          // Takes the store from the list again, since the writer of this round may just have been
          // replaced.
          if (random() < 0.3) void writers[who]!.refresh()
        }
        await clock.pass(1000)
      }
      bad = false
      await clock.pass(120_000)
      const found = textOf(key)!.match(/\d-\d+;/g)!
      // Sorted lists are compared, because the order of joined words is open. A lost word makes
      // the found list shorter and a doubled one makes it longer.
      expect(found.toSorted()).toEqual(words.toSorted())
      for (const store of writers) {
        void store.refresh()
        await clock.pass(3000)
        expect(shown(store)).toBe(textOf(key))
        expect(store.news.some(({ type }) => type === 'conflict')).toBe(false)
      }
      // Nothing may be left to send at a later visit, or words that are already in the document
      // could be joined in again.
      expect(keepers.flatMap((keeper) => keeper.keys())).toEqual([])
    },
  )
})
