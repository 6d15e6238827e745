/*
 * Runs wholeDocument with sheet content against one article held in memory, which several
 * simulated devices reach by a fake clock. server() owns the article, the notes and the state of
 * the line; each open() adds a device with its own held copy, whose saves must pass a revision
 * check. Handing the keeper of one opening to the next makes both share what the phone stored.
 * Requests and answers travel on the clock, so a test starts a call, passes time and only then
 * looks at the outcome. Many tests cut the line or kill a page at a chosen moment between a
 * request and its answer.
 */
import { describe, expect, it } from 'vitest'
import { silence, type ApiResponse } from '@/backend/answers'
import type { ArticleDetail } from '@/backend/operations'
import type { Changing } from '@/records/rewrite'
import { allCells } from '@/sheets/core/cells'
import type { GridSheet } from '@/sheets/core/model'
import { newSheet } from '@/sheets/core/newSheet'
import * as ops from '@/sheets/core/ops'
import { seededRandom } from '@/sheets/core/seededRandom.fixture'
import { writeContentSheet } from '@/sheets/core/contentLayout'
import { fakeClock, fakeKeeper } from '@/sheets/store/fakeFields.fixture'
import { readParts, writeParts } from './parts'
import { sheetContent } from './sheetContent'
import { wholeDocument, type WholeNews, type WholeOptions } from './wholeDocument'

const ok = <T>(data: T): ApiResponse<T> => ({ code: 0, msg: 'success', data })
/**
 * Gives a grid of five rows: the header, then 1, 2, 3 and 总. Position (1, 1) is therefore the
 * first empty cell below A, which most tests write into.
 */
const template = { row: ['角', 'A', 'B'], col: ['1', '2', '3', '总'] }
const firstText = writeParts([
  { value: [writeContentSheet(newSheet(template, 'quanjing')!)] },
  { value: [writeContentSheet(newSheet({}, 'liushui')!)] },
])

/** One article, as the devices of its owner reach it. */
function server() {
  const clock = fakeClock()
  const notes = new Map<string, string>()
  let article = {
    info: { id: 5000001, revision: 1, content: firstText, title: '题' },
    extJson: { modeData: 'm' },
  } as unknown as ArticleDetail
  // Counts accepted saves only: a refusal or a revision conflict returns before it goes up.
  let writes = 0
  let refusal: ApiResponse | undefined
  const line = { isBad: () => false }
  let devices = 0

  /** A call that takes its time; on a bad line it, or its answer, is lost. */
  function call<T>(work: () => ApiResponse<T>): Promise<ApiResponse<T>> {
    // The line is asked twice, 30 ms apart. If only the second time is bad, the work was done but
    // the device hears silence, as if nothing had arrived; a save may then stand on the server
    // while its page still holds it as unsent.
    return new Promise((answer) => {
      clock.after(30, () => {
        const result = line.isBad() ? silence : work()
        clock.after(30, () => answer(line.isBad() ? silence : structuredClone(result)))
      })
    })
  }

  /** `first`: without a network a page begins with the copy that the phone has of the article. */
  function open(
    keeper = fakeKeeper(),
    first = article,
    hasSnapshots: WholeOptions['hasSnapshots'] = true,
    more: Pick<WholeOptions, 'fields' | 'restored'> = {},
  ) {
    const news: WholeNews[] = []
    // The device's own copy, on which its next change is based. It is cloned apart from the one
    // given to the document, so neither can alter the other or the server's article.
    let held = structuredClone(first)
    let isKilled = false
    // Counting up here gives each opening its own random sequence and its own deviceId below, even
    // when two openings share a keeper.
    const random = seededRandom(++devices * 7)
    const document = wholeDocument(
      structuredClone(first),
      (text, changed) => sheetContent(readParts(text), { uid: '7', random, changed }),
      {
        backend: {
          read: () => call(() => ok(article)),
          async rewrite(change: Changing) {
            // Goes round again after each conflict with the server's article as the new base, so
            // the change is asked for once more and can take in the other device's text before
            // writing.
            for (;;) {
              const fields = change(held)
              if (!fields) return ok(null)
              const { revision = 0 } = held.info
              const answer: ApiResponse = await call(() => {
                // Comes before the revision check, so a refusal also meets a device whose copy is
                // out of date.
                if (refusal) return refusal
                if (revision !== article.info.revision)
                  return { code: 30000, msg: '', data: article }
                writes++
                // postJsonString replaces all of extJson, so a save that sends it has to carry the
                // settings it doesn't mean to change.
                const { postJsonString, ...info } = fields
                article = {
                  ...article,
                  info: {
                    ...article.info,
                    ...info,
                    revision: revision + 1,
                  } as ArticleDetail['info'],
                  extJson: postJsonString ? JSON.parse(postJsonString) : article.extJson,
                }
                return ok({ revision: revision + 1 })
              })
              // A killed page never learns how its save ended, though the server may have stored
              // it.
              if (isKilled) return new Promise(() => {})
              if (answer.code !== 30000) {
                if (answer.code === 0) held = structuredClone(article)
                return answer
              }
              held = answer.data as ArticleDetail
            }
          },
          notes: {
            // An absent note has to answer differently from a lost call: keepDay() writes the
            // day's snapshot only when it knows that none is there.
            get: (key) =>
              call(() => (notes.has(key) ? ok(notes.get(key)!) : { ...silence, code: 700 })),
            set: (key, text) => call(() => ok(void notes.set(key, text))),
          },
        },
        clock: { ...clock, after: (time, run) => clock.after(time, () => isKilled || run()) },
        keeper,
        uid: '7',
        deviceId: `phone${devices}`,
        hasSnapshots,
        ...more,
        tell: (one) => news.push(one),
      },
    )
    const { store } = document.content
    store.listen((one) => one.type === 'conflict' && told.push(one.mine))
    document.start()
    // Looks the grid up at each call, because sheets change as texts are edited or taken in.
    const rows = () => (store.groups[0]![0] as GridSheet).layers[0]!.rows
    return {
      ...document,
      // Stops timers that haven't run and withholds the answers to saves. The keeper stays as it
      // was, and a request already under way can still reach the server.
      kill: () => (isKilled = true),
      store,
      news,
      keeper,
      rows,
      // The key of the cell that stands at this place now. Once rows are added or moved the same
      // place may give another key, so tests that need one cell throughout fetch its key once.
      key: (row: number, col: number) => rows()[row]![col]!.key,
    }
  }
  const told: string[] = []
  return {
    clock,
    notes,
    line,
    open,
    told,
    refuse: (answer?: ApiResponse) => (refusal = answer),
    get article() {
      return article
    },
    get writes() {
      return writes
    },
  }
}

describe('a document that is kept whole', () => {
  it('is saved once, two seconds after the last letter, and on leaving only when something changed', async () => {
    const host = server()
    const phone = host.open()
    await host.clock.pass(100)
    // Counted from opening, the letters come at 100, 1600 and 3100 ms. Each puts the save off by
    // another 2000, so it is due at 5100: none has been written at 4600, and one has at 5600.
    for (const html of ['早', '早睡', '早睡了']) {
      phone.store.edit(phone.key(1, 1), { html })
      await host.clock.pass(1500)
    }
    expect(host.writes).toBe(0)
    await host.clock.pass(1000)
    expect(host.writes).toBe(1)
    expect(host.article.info.content).toContain('早睡了')
    expect(phone.content.unsaved).toBe(false)
    await phone.close()
    expect(host.writes).toBe(1)
    expect(phone.keeper.values.size).toBe(0)
  })

  it('lets the other phone finish first, and both show the same', async () => {
    const host = server()
    const [one, other] = [host.open(), host.open()]
    await host.clock.pass(100)
    one.store.edit(one.key(1, 1), { html: '<p>一</p>' })
    await one.store.change(
      one.store.groups[0]![0]!.title.key,
      ops.addRows(one.key(1, 0), 1, '#eee'),
    )
    await host.clock.pass(500)
    other.store.edit(other.key(2, 1), { html: '<p>二</p>' })
    await host.clock.pass(8000)
    for (const phone of [one, other]) {
      // Not awaited, since its reads are answered only while the clock is passed.
      void phone.check()
      await host.clock.pass(2000)
    }
    const texts = [one, other].map(({ rows }) => rows().map((row) => row[1]!.html))
    expect(texts[0]).toEqual(texts[1])
    // The first phone's new row went in below row 1, so the text that the other wrote into row 2
    // now stands in row 3. The merge follows the cell, not its position.
    expect(texts[0]).toEqual(['A', '<p>一</p>', '', '<p>二</p>', '', ''])
    expect(other.news.map(({ type }) => type)).toContain('waiting')
    expect(host.notes.has('50000011')).toBe(true)
  })

  it('goes on alone when the other phone has gone silent', async () => {
    const host = server()
    const phone = host.open()
    await host.clock.pass(100)
    // A note by a device that will never write again. check() finds its temp and waits, and the
    // test holds only if that wait ends within the 10 seconds passed below.
    host.notes.set('5000001', JSON.stringify({ deviceId: 'lost', type: 'temp', stamp: 0 }))
    const opened = phone.check()
    await host.clock.pass(10_000)
    await opened
    phone.store.edit(phone.key(1, 1), { html: '字' })
    await host.clock.pass(3000)
    expect(host.article.info.content).toContain('字')
    expect(phone.news.at(-1)).toEqual({ type: 'saved' })
  })

  it('keeps a text through a dead line and a killed page, and a refused one becomes private', async () => {
    const host = server()
    const phone = host.open()
    await host.clock.pass(100)
    host.line.isBad = () => true
    phone.store.edit(phone.key(1, 1), { html: '离线' })
    await host.clock.pass(5000)
    host.line.isBad = () => false
    const again = host.open(phone.keeper)
    // No time has passed since the opening: start() restores what the phone kept before anything
    // is read from the server.
    expect(again.rows()[1]![1]!.html).toBe('离线')
    host.refuse({ code: 1, msg: '内容含有违法违规内容', data: ['离'] })
    // The restored text is due 2000 ms after opening, which leaves time for its refusal. The
    // refusal is lifted before the private copy is to arrive, because a second one would not set
    // off that immediate save again.
    await host.clock.pass(2200)
    host.refuse()
    await host.clock.pass(3000)
    expect(again.news.some(({ type }) => type === 'refused')).toBe(true)
    expect(host.article.info).toMatchObject({ isDraft: true })
    expect(host.article.info.content).toContain('离线')
  })

  it('takes up the fields of the article that belong to what a killed page left', async () => {
    const host = server()
    const phone = host.open(undefined, undefined, true, { fields: () => ({ status2: 1 }) })
    phone.store.edit(phone.key(1, 1), { html: '字' })
    // Longer than the 300 ms after which the phone keeps the text, shorter than the 2000 ms after
    // which it is sent. So the fields exist on the phone alone.
    await host.clock.pass(1200)
    phone.kill()

    let left: unknown
    host.open(phone.keeper, undefined, true, { restored: (fields) => (left = fields) })
    expect(left).toEqual({ status2: 1 })
  })

  it('sends a text that the back end fell over again by itself, and tells it once', async () => {
    const host = server()
    const phone = host.open()
    await host.clock.pass(100)
    // The code has to differ from that of silence, since write() tells the page nothing about a
    // lost answer.
    host.refuse({ ...silence, code: 500 })
    phone.store.edit(phone.key(1, 1), { html: '再试' })
    // Failures double the pause: tries fall at about 2, 6, 14 and 30 seconds, and the next at
    // about 62, when the refusal is gone. Only the first of them is told.
    await host.clock.pass(60_000)
    expect(phone.news.filter(({ type }) => type === 'refused')).toHaveLength(1)
    host.refuse()
    await host.clock.pass(60_000)
    expect(host.article.info.content).toContain('再试')
  })

  it('takes nothing from the phone that a later page left there', async () => {
    const host = server()
    const phone = host.open()
    const [first, second] = [phone.key(1, 1), phone.key(2, 1)]
    phone.store.edit(first, { html: '一' })
    void phone.close()
    // The first page's text arrives at 30 ms and its answer is due at 60, so the next page opens
    // in between: the server has 一, while the phone still lists it as unsent.
    await host.clock.pass(35)
    const next = host.open(phone.keeper)
    next.store.edit(second, { html: '二' })
    void next.close()
    // Brings the time to 62 ms. The second page sent its text at 35, so it would arrive at 65 and
    // meets the dead line; 二 is then only on the phone, and the first page's late answer must not
    // clear it.
    await host.clock.pass(27) // the answer to the first page comes, none to this one
    host.line.isBad = () => true
    await host.clock.pass(5000)
    host.line.isBad = () => false
    const texts = host
      .open(phone.keeper)
      .rows()
      .map((row) => row[1]!.html)
    expect(texts).toEqual(['A', '一', '二', '', ''])
  })

  it('keeps what two windows of one browser wrote without a network', async () => {
    const host = server()
    const first = host.open()
    const second = host.open(first.keeper)
    host.line.isBad = () => true
    const [one, other] = [first.key(1, 1), first.key(2, 1)]
    first.store.edit(one, { html: '一' })
    await host.clock.pass(400)
    second.store.edit(other, { html: '二' })
    await host.clock.pass(400)
    // Closed in the opposite order to their writing: each keep() may replace only the entry of its
    // own deviceId and has to leave the other window's standing.
    for (const page of [second, first]) {
      void page.close()
      page.kill()
    }
    host.line.isBad = () => false
    host.open(first.keeper)
    await host.clock.pass(5000)
    const text = host.article.info.content
    expect([text.includes('一'), text.includes('二')]).toEqual([true, true])
    expect(first.keeper.keys()).toEqual([])
  })

  it('doubles no word that replaced a longer text and whose answer was lost', async () => {
    const host = server()
    const phone = host.open()
    const key = phone.key(1, 1)
    phone.store.edit(key, { html: '<p>原来写在这里的一大段话</p>' })
    await host.clock.pass(3000)
    phone.store.edit(key, { html: '<p>新</p>' })
    void phone.flush()
    // At 35 ms 新 is stored, but its answer would come at 60 and is lost. The phone keeps 新的
    // without knowing that 新 arrived, so the merge has to recognise 新 as its own earlier text.
    await host.clock.pass(35)
    host.line.isBad = () => true
    phone.store.edit(key, { html: '<p>新的</p>' })
    await host.clock.pass(400)
    phone.kill()
    host.line.isBad = () => false
    const other = host.open()
    other.store.edit(key, { html: '<p>新</p><p>别的</p>' })
    await host.clock.pass(3000)
    const again = host.open(phone.keeper)
    await host.clock.pass(5000)
    expect(again.rows()[1]![1]!.html).toBe('<p>新的</p><p>别的</p>')
  })

  it('knows its own words again though pages began with older and older copies', async () => {
    const host = server()
    const phone = host.open()
    const key = phone.key(1, 1)
    const copies = [host.article]
    phone.store.edit(key, { html: '<p>一。</p>' })
    await host.clock.pass(3000)
    copies.push(host.article)
    phone.store.edit(key, { html: '<p>一。二。</p>' })
    void phone.flush()
    await host.clock.pass(35)
    host.line.isBad = () => true
    await host.clock.pass(400)
    phone.kill()
    // The server is at revision 3 with 一。二。, while the phone left its state at revision 2. The
    // pages begin with copies of revision 1 and 2; each adds one 三。, so two of them are right and
    // a second 二。 would be wrong.
    for (const copy of copies) {
      const page = host.open(phone.keeper, copy)
      // Cuts off the closing tag of four characters, so that the word goes into the same
      // paragraph.
      page.store.edit(key, { html: `${page.rows()[1]![1]!.html.slice(0, -4)}三。</p>` })
      await host.clock.pass(400)
      page.kill()
    }
    host.line.isBad = () => false
    const last = host.open(phone.keeper, copies[1])
    await host.clock.pass(5000)
    expect(last.rows()[1]![1]!.html).toBe('<p>一。二。三。三。</p>')
  })

  it('takes a snapshot every ten minutes and keeps the other settings of the record', async () => {
    const host = server()
    const phone = host.open()
    // The saves come about 1, 11 and 22 minutes after opening. The first is too early for a
    // snapshot; the second is due and starts the ten minutes anew, and the third is due again,
    // which makes two.
    for (const minutes of [1, 10, 11]) {
      await host.clock.pass(minutes * 60_000)
      phone.store.edit(phone.key(1, 1), { html: `${minutes}` })
      await host.clock.pass(3000)
    }
    const stamps = String(host.article.extJson?.saveTempStamps).split(',')
    expect(stamps).toHaveLength(2)
    expect(stamps.every((key) => host.notes.has(key))).toBe(true)
    expect(host.article.extJson?.modeData).toBe('m')
  })

  it('keeps the first state of each day where one a day is enough', async () => {
    const host = server()
    const phone = host.open(undefined, undefined, 'daily')
    const days = () => [...host.notes.keys()].filter((key) => /-\d{8}$/.test(key))
    // Hours to pass, then the days expected. The second save must fall on the date of the first,
    // where the note stands already, so the clock may not start within the last hour of a day.
    for (const [hours, count] of [
      [0, 1],
      [1, 1],
      [24, 2],
    ] as const) {
      await host.clock.pass(hours * 3600_000)
      phone.store.edit(phone.key(1, 1), { html: `${hours}` })
      await host.clock.pass(3000)
      expect(days()).toHaveLength(count)
    }
    expect(host.notes.get(days()[0]!)).toContain('"0"')
    expect(host.article.extJson?.saveTempStamps).toBeUndefined()
  })

  it.each([1, 2, 3, 4, 5, 318, 623, 3511])(
    'holds every word once after two phones wrote on a bad line (%i)',
    async (seed) => {
      const host = server()
      // One sequence drives both the choices and the line, so a seed repeats its whole run. An
      // added or reordered call of random() turns each seed into a different case.
      const random = seededRandom(seed)
      const phones = [host.open(), host.open()]
      const copies = [host.article]
      await host.clock.pass(200)
      // The chance of loss for each way. With 0.3, as for seed 1, 49 of 100 calls succeed on
      // average, and 21 are carried out without their answer coming back.
      const bad = [0.1, 0.3, 0.6][seed % 3]!
      host.line.isBad = () => random() < bad
      const words: string[] = []
      for (let turn = 0; turn < 80; turn++) {
        const who = random() < 0.5 ? 0 : 1
        const phone = phones[who]!
        const among = phone.store.groups[random() < 0.7 ? 0 : 1]!
        const sheet = among[Math.floor(random() * among.length)]!
        const cells = allCells(sheet)
        const { key, html } = cells[Math.floor(random() * cells.length)]!
        if (random() < 0.8) {
          // The semicolon ends the word: without it 词1 would also be counted inside 词12.
          const word = `词${turn};`
          words.push(word)
          // Within the last line, or below it. The editor puts all text into paragraphs.
          const text = html.includes('<p>') ? html : html && `<p>${html}</p>`
          const isOn = !!text && random() < 0.5
          phone.store.edit(key, {
            html: isOn ? `${text.slice(0, -4)}${word}</p>` : `${text}<p>${word}</p>`,
          })
        } else if (random() < 0.1) await phone.store.add(0, 1, newSheet(template, 'quanjing')!)
        else {
          const edits = [
            ops.addRows(key, 1, '#eee'),
            ops.addColumn(key, '#eee'),
            ops.moveRow(key, 1),
            ops.moveColumn(key, -1),
          ]
          await phone.store.change(sheet.title.key, edits[Math.floor(random() * edits.length)]!)
        }
        await host.clock.pass(random() * 3000)
        if (random() < 0.12) {
          void phone.flush() // as when the browser hides the page
          // A save needs 30 ms there and 30 back, so the kill may come before it is stored, before
          // its answer, or after both.
          await host.clock.pass(random() * 100)
          phone.kill()
          // One of the last four states, or undefined while there are fewer; open() then begins
          // with the current article, as it does in the other half of the cases.
          const copy = copies.at(-1 - Math.floor(random() * 4))
          phones[who] = host.open(phone.keeper, random() < 0.5 ? copy : undefined)
        }
        copies.push(host.article)
      }
      host.line.isBad = () => false
      // Pauses between retries grow to 60 seconds at most, so both phones get several tries on the
      // good line.
      await host.clock.pass(200_000)
      const count = (word: string) => host.article.info.content.split(word).length - 1
      // A word may be missing only if a conflict handed it back to its writer. One that stands
      // twice is wrong in any case.
      const wrong = words.filter(
        (word) => count(word) !== 1 && !(count(word) === 0 && host.told.join().includes(word)),
      )
      expect(wrong.map((word) => [word, count(word)])).toEqual([])
    },
  )
})
