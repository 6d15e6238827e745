/*
 * Plays a random story in which two or three phones write into one document through a fake server,
 * then checks that no word got lost, doubled or left unsaved. `story` sets up the server and the
 * phones, lets them act on bad lines, gives them quiet time to catch up, and compares them with a
 * fresh reader. Each phone opens one store after another, and its `page` decides which answers
 * still reach them. The sets `words`, `removed` and `told` record what was typed, what was taken
 * away knowingly and what its author got back; the final count is weighed against them.
 */
import { expect, it } from 'vitest'
import type { ApiResponse } from '@/backend/answers'
import { allCells, isGrid } from '../core/cells'
import { sheetLayout } from '../core/documentLayout'
import { initSheet } from '../core/initSheet.fixture'
import { keepBoth } from '../core/mergeTexts'
import type { Sheet } from '../core/model'
import * as ops from '../core/ops'
import { seededRandom } from '../core/seededRandom.fixture'
import { fakeClock, fakeFields, fakeKeeper, type Journey } from './fakeFields.fixture'
import type { FieldBackend } from './fieldBackend'
import { createFieldStore, type FieldStore } from './fieldStore'

type Raw = { k: string; version: number; uidLast: number }

/**
 * Several phones write marked words into one document, on bad lines, with reloads, and while rows, columns
 * and sheets come and go. In the end each word stands there once, or its author was told, or somebody who
 * had seen it took it away.
 */
async function story(seed: number, phones: number) {
  // The phones and their stores all draw from this one stream. An extra draw anywhere shifts the
  // later ones, and a seed such as 32889 then tells another story.
  const random = seededRandom(seed)
  const clock = fakeClock()
  const server = fakeFields(clock)
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!
  const grid = { row: ['角', 'A', 'B'], col: ['1', '2', '总结'] }
  const fields = [
    ...initSheet(0, grid, 'quanjing', 100000, '题')![1],
    ...initSheet(0, { biaoti: '起因,经过' }, 'liushui', 200000, '题')![1],
  ]
  void server.as('1').create(fields)
  // The first cells have to be on the server before a phone opens.
  await clock.pass(20)

  const words = new Set<string>()
  /** Words that somebody took away who had seen them, and words that their author could copy. */
  const [removed, told] = [new Set<string>(), new Set<string>()]
  // The semicolon closes a word, so that `word0x12;` cut short to `word0x1` doesn't pass for
  // another one.
  const wordsIn = (html: string) => html.match(/word\d+x\d+;/g) ?? []
  let isBad = false

  function phone(who: number) {
    // Two phones belong to the same person when there are three.
    const uid = String(who === 2 ? 7 : 7 + who)
    const keeper = fakeKeeper()
    let line = true
    // While `isBad`, about 12% of the calls lose their answer, 8% their request, and 10% are
    // marked `twice`; a line that is down loses the request in any case. Otherwise `luck` is 1,
    // above both ranges.
    const journey = (): Journey => {
      const luck = isBad ? random() : 1
      const lost =
        !line || (luck > 0.12 && luck < 0.2) ? 'request' : luck < 0.12 ? 'answer' : undefined
      return { there: random() * 900, back: random() * 900, lost, twice: isBad && random() < 0.1 }
    }
    const far = server.as(uid, journey)
    // Outlives the pages of this phone: `open` makes a new store, which starts from these records.
    let copy = new Map<string, Raw>()
    const learn = (answer: ApiResponse, isOpen: boolean) => {
      const data = answer.data as Raw | Raw[] | { extFields?: Raw[] } | null
      const list = Array.isArray(data)
        ? data
        : data && 'k' in data
          ? [data]
          : (data?.extFields ?? [])
      for (const raw of list) {
        // A page that is closed by now only keeps what was written on it.
        if (!isOpen && String(raw.uidLast) !== uid) continue
        // Journeys take random times, so answers can overtake each other: version 3 stays when
        // version 2 comes late.
        if ((copy.get(raw.k)?.version ?? 0) <= raw.version) copy.set(raw.k, raw)
      }
      return answer
    }
    /** How one page reaches the back end: nobody hears the answer once it is reloaded. */
    const page = (isOpen: () => boolean, isClosed: boolean): FieldBackend => {
      // Stays pending for good. A store whose page was reloaded gets this in place of an answer
      // and takes no further step on that call.
      const never = new Promise<ApiResponse>(() => {})
      const told = async (call: () => Promise<ApiResponse>) => {
        // Asked before the call and again after it, for the page may be reloaded while the answer
        // is under way.
        const isAlive = () => isClosed || isOpen()
        const answer = isAlive() && (await call())
        return answer && isAlive() ? learn(answer, isOpen()) : never
      }
      return {
        async all() {
          // Copied before the call, because `learn` adds to `copy` while it runs; `newer` below
          // includes what came in.
          const before = [...copy.values()]
          let extFields: Raw[] = []
          try {
            extFields = ((await told(() => far.all())).data as { extFields: Raw[] }).extFields
          } catch {
            // With records from earlier the page opens without the server; only a phone that has
            // none gets the error.
            if (!before.length) throw new Error('no answer')
          }
          return { code: 0, msg: '', data: { extFields, newer: [...copy.values()], before } }
        },
        changed: (since) => told(() => far.changed(since)),
        set: (...cell) => told(() => far.set(...cell)),
        create: (cells) => told(() => far.create(cells)),
      }
    }
    let store: FieldStore
    function open() {
      // Some pages are only closed, and their last texts go on.
      const isClosed = random() < 0.3
      const opened = createFieldStore({
        backend: page(() => opened === store, isClosed),
        uid,
        document: `9-${who}`, // another phone of the same person knows nothing of this one
        layout: sheetLayout(1),
        stale: (key) => (/_liushui|^200000/.test(key) ? 'join' : 'mine'),
        async mayGo(texts) {
          const isSure = random() < 0.5
          // The person agrees half of the time, and the words put before them then count as
          // removed knowingly.
          if (isSure) texts.flatMap(wordsIn).forEach((word) => removed.add(word))
          return isSure
        },
        clock,
        keeper,
        random,
      })
      // From here on the former page counts as closed, since `page` compares its store with this
      // variable at each call.
      store = opened
      opened.listen((news) => {
        if (news.type !== 'conflict') return
        const { key, mine, from = '', isOver } = news
        // Runs after the listener has returned and reads the cell as it is by then. Either both
        // texts go back into the cell, or the words of `mine` count as told because the cell is
        // gone or theirs stays. The conflict is settled in both cases.
        void Promise.resolve().then(() => {
          if (opened !== store) return
          const now = cells().find((cell) => cell.key === key)
          if (now && !isOver) {
            opened.edit(key, {
              html: keepBoth(now.html, mine, from),
            })
          } else wordsIn(mine).forEach((word) => told.add(word))
          opened.settle(key, false, mine)
        })
      })
      return opened.load().catch(() => {})
    }
    const cells = () => store.groups.flat().flatMap(allCells)
    const textsOf = () => new Set(cells().flatMap(({ html }) => wordsIn(html)))
    let count = 0

    function type() {
      const sheet = pick(store.groups.flat())
      if (!sheet) return
      const body = isGrid(sheet)
        ? sheet.layers[0]!.rows.slice(1).flatMap((row) => row.slice(1))
        : sheet.columns.map((column) => column.flow)
      const cell = pick(body)
      // `pick` gives undefined for an empty list, whatever its type says.
      if (!cell) return
      const word = `word${who}x${++count};`
      words.add(word)
      const isNew = random() < 0.1
      if (isNew) wordsIn(cell.html).forEach((one) => removed.add(one))
      // Usually the word goes in at the end of the last paragraph: `<p>word0x1;</p>` becomes
      // `<p>word0x1;word0x2;</p>`.
      const html =
        isNew || !cell.html ? `<p>${word}</p>` : cell.html.replace(/<\/p>$/, `${word}</p>`)
      store.edit(cell.key, { html })
    }
    // Compares the words on show before and right after the call, without waiting for its outcome:
    // what vanished was in this person's view and counts as removed.
    function reshape() {
      const sheet = pick(store.groups.flat())
      if (!sheet) return
      const before = textsOf()
      const luck = random()
      const { key } = sheet.title
      const change = (edit: (sheet: Sheet) => Sheet) => store.change(key, edit)
      if (isGrid(sheet)) {
        const { rows } = sheet.layers[0]!
        const row = pick(rows.slice(1))
        const head = pick(rows[0]!.slice(1))
        // With fewer than three rows, the head row included, a row is added whatever `luck` says.
        // So a phone that sees 3 rows may go down to 2, but from 2 it only adds. Columns follow
        // the same rule.
        if (luck < 0.3 || rows.length < 3) void change(ops.addRows(rows[0]![0]!.key, 1, '#eee'))
        else if (luck < 0.5) void change(ops.removeRows(row[0]!.key))
        else if (luck < 0.7 || rows[0]!.length < 3)
          void change(ops.addColumn(rows[0]![0]!.key, '#eee'))
        else if (luck < 0.85) void change(ops.removeColumn(head.key))
        else void change(ops.moveRow(row[0]!.key, 1))
      } else if (luck < 0.6 && sheet.columns.length > 1) {
        void change(ops.removeColumn(pick(sheet.columns).head.key))
      } else void change(ops.addColumn(sheet.columns[0]!.head.key, '#eee'))
      const after = textsOf()
      for (const word of before) if (!after.has(word)) removed.add(word)
    }
    return {
      keeper,
      open,
      store: () => store,
      refresh: () => store.refresh(),
      step() {
        // Of 100 steps about 50 type, 5 reshape, 3 reload, 27 refresh and 15 do nothing.
        const luck = random()
        if (luck < 0.5) type()
        else if (luck < 0.55) reshape()
        else if (luck < 0.58) {
          if (random() < 0.5) void store.flush()
          void open()
        } else if (luck < 0.85) void store.refresh()
        if (isBad && random() < 0.04) line = !line
      },
      heal: () => (line = true),
    }
  }

  const all = Array.from({ length: phones }, (_, who) => phone(who))
  for (const one of all) void one.open()
  await clock.pass(3000)
  isBad = true
  for (let second = 0; second < 60; second++) {
    for (const one of all) one.step()
    await clock.pass(300 + random() * 1500)
  }
  isBad = false
  all.forEach((one) => one.heal())
  // The lines are sound again, and nobody types: the stores get time to send what waits and to
  // fetch what others wrote.
  for (let round = 0; round < 4; round++) {
    await clock.pass(60_000)
    for (const one of all) void one.refresh()
    await clock.pass(3000)
  }
  // Starts with an empty keeper and a uid of its own, so its texts can come only from the server.
  // That makes it the measure for the phones.
  const reader = createFieldStore({
    backend: server.as('99'),
    uid: '99',
    document: '9',
    layout: sheetLayout(1),
    stale: () => 'mine',
    mayGo: () => Promise.resolve(true),
    clock,
    keeper: fakeKeeper(),
    random,
  })
  void reader.load()
  await clock.pass(1000)
  const show = (store: FieldStore) =>
    store.groups
      .flat()
      .flatMap(allCells)
      .map(({ key, html }) => `${key} ${html}`)
  const found = show(reader).flatMap(wordsIn)
  const counts = new Map<string, number>()
  for (const word of found) counts.set(word, (counts.get(word) ?? 0) + 1)
  // A missing word is excused by `removed` or `told`, but nothing excuses one that stands there
  // twice.
  return {
    lost: [...words].filter((word) => !counts.has(word) && !removed.has(word) && !told.has(word)),
    doubled: [...counts].filter(([, count]) => count > 1).map(([word]) => word),
    unsaved: all.map((one) => one.store().unsaved),
    kept: all.flatMap((one) => one.keeper.keys()),
    differs: all.filter((one) => show(one.store()).join('\n') !== show(reader).join('\n')).length,
  }
}

// `SEEDS=1-500` tells more of them.
const [first, last] = (process.env.SEEDS ?? '1-10').split('-').map(Number)
// In the last one a text was written over before the answer to the one below it came.
it.each([...Array.from({ length: last! - first! + 1 }, (_, at) => first! + at), 32889])(
  'each word stands once, or its author was told (%i)',
  async (seed) => {
    // Odd seeds have three phones, two of them with uid 7; even seeds have two phones of different
    // people.
    const phones = 2 + (seed % 2)
    expect(await story(seed, phones)).toEqual({
      lost: [],
      doubled: [],
      unsaved: Array.from({ length: phones }, () => false),
      kept: [],
      differs: 0,
    })
  },
)
