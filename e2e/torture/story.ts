import type { Browser, Locator } from 'playwright-core'
import { seededRandom } from '../../src/sheets/core/seededRandom.fixture'
import { untilKept, type Stand } from '../stand'
import type { DocumentKind } from './kind'
import { badWeather, openLine, type Weather } from './line'
import {
  answerQuestions,
  closeMenu,
  menuEntries,
  openTorturePhone,
  pasteText,
  wordsAt,
  type TorturePhone,
} from './phone'
import { createLedger, looseSigns, wordsIn, type Fault, type Word } from './words'

export interface StoryOptions {
  readonly seed: number
  readonly kind: DocumentKind
  /** Whose phones they are; somebody may have two. */
  readonly mobiles: readonly string[]
  readonly rounds: number
  /** No round begins after so many seconds. */
  readonly seconds: number
}

const sleep = (milliseconds: number) => new Promise<void>((done) => setTimeout(done, milliseconds))

const isShown = (place: Locator) =>
  place.waitFor({ timeout: 700 }).then(
    () => true,
    () => false,
  )

/** How often a step is drawn, among 100. */
type Steps<T> = readonly (readonly [share: number, step: T])[]

/**
 * A story of several people who write one document over bad lines. All that is drawn depends on the
 * seed alone; what the browsers make of it in time may differ a little from run to run. Throws when a
 * word doesn't stand once at the end though its author wasn't told.
 */
export async function tellStory(stand: Stand, browser: Browser, options: StoryOptions) {
  const { seed, kind, mobiles } = options
  const random = seededRandom(seed)
  const draw = <T>(list: readonly T[]): T | undefined => list[Math.floor(random() * list.length)]
  const words = createLedger()
  const started = Date.now()
  const steps: string[] = []
  const secondsAt = (time: number) => `${((time - started) / 1000).toFixed(1)}s`
  const note = (who: string, what: string) => {
    const line = `${secondsAt(Date.now())} ${who} ${what}`
    steps.push(line)
    if (process.env.TORTURE_LOG) console.log(line)
    return line
  }

  const phones: TorturePhone[] = []
  for (const [at, mobile] of mobiles.entries()) {
    const line = await openLine(stand.url, seededRandom(seed * 31 + at))
    phones.push(await openTorturePhone(browser, line, { mark: '甲乙丙丁'[at]!, mobile }, words))
  }
  const address = await kind.make(phones[0]!.page)
  const pathOf = (phone: TorturePhone) =>
    phone === phones[0] ? address.replace(/groupKey=[^&]*&/, '') : address
  for (const phone of phones.slice(1)) await phone.page.goto(pathOf(phone))
  await Promise.all(
    phones.map(async (phone) => {
      await kind.shown(phone.page)
      await untilKept(phone.page)
    }),
  )

  // ---- what people do ----

  async function turnLine(phone: TorturePhone, weather: Weather) {
    phone.line.turn(weather)
    // A phone knows that it has no network, but not that its line is bad.
    await phone.context.setOffline(weather === 'cut')
    note(phone.mark, `has a line that is ${weather}`)
  }

  async function enter(phone: TorturePhone, how: () => Promise<unknown>) {
    // A browser waits for a line that never answers as long as for a page.
    if (phone.line.weather === 'silent') await turnLine(phone, 'cut')
    await how()
    await kind.shown(phone.page)
  }

  /** A cell that takes text; most people write in the same few. */
  async function cellOf({ page }: TorturePhone, isNear = random() < 0.7) {
    const at = random()
    const keys = await page
      .locator(kind.cells)
      .evaluateAll((cells) => cells.map((cell) => (cell as HTMLElement).dataset.k).filter(Boolean))
    const all = keys as string[]
    const near = all.length > 30 ? [...all.slice(0, 4), ...all.slice(-12, -8)] : all.slice(0, 6)
    const among = isNear ? near : all
    return among[Math.floor(at * among.length)]
  }

  async function write(phone: TorturePhone) {
    const { page, mark, mobile } = phone
    const pace = random() * 60
    const key = await cellOf(phone)
    if (!key) return 'finds no cell'
    await kind.open(page, key)
    await page.keyboard.press('ControlOrMeta+End')
    const word = words.next(mark, mobile, `writes into ${key}`)
    await page.keyboard.type(word.text, { delay: pace })
    const place = `[data-k="${key}"]${kind.closes ? '.open' : ''}`
    word.isBroken = !(await page.locator(place).count())
    return `writes ${word.text} into ${key}${word.isBroken ? ', which is gone' : ''}`
  }

  async function paste(phone: TorturePhone) {
    const { page, mark, mobile } = phone
    const between = random() < 0.5 ? ['\t', '\n', '\t'] : ['，', '，', '，']
    const key = await cellOf(phone)
    if (!key) return 'finds no cell'
    await kind.open(page, key)
    await page.keyboard.press('ControlOrMeta+End')
    const pasted = ['', ...between].map(
      (sign) => sign + words.next(mark, mobile, `pastes at ${key}`).text,
    )
    const gone = await pasteText(phone, pasted.join(''))
    words.removed(gone.join('|'))
    const what = JSON.stringify(pasted.join(''))
    return `pastes ${what} at ${key}${gone.length ? `, in place of ${gone.join(' ')}` : ''}`
  }

  async function edit(phone: TorturePhone) {
    const { page } = phone
    const [placeDrawn, editDrawn] = [random(), random()]
    const places = page.locator(`:is(${kind.sheet}) [data-k]:visible`)
    const place = places.nth(Math.floor(placeDrawn * (await places.count())))
    const key = await place.getAttribute('data-k', { timeout: 2000 })
    await place.click({ button: 'right', timeout: 3000 })
    const menu = menuEntries(page)
    await menu.first().waitFor({ timeout: 1000 })
    const names = (await menu.allInnerTexts()).map((name) => name.trim())
    const fitting = kind.edits.filter(({ entries }) => names.includes(entries[0]!))
    const chosen = fitting[Math.floor(editDrawn * fitting.length)]
    if (!chosen) return `finds nothing to do with ${key}`
    const { entries, takes } = chosen
    const seen = takes ? await wordsAt(phone, kind, key!, takes) : []
    const yes = page.locator('dialog[open]').getByRole('button', { name: '确定' })
    try {
      for (const name of entries) {
        await menu.filter({ hasText: new RegExp(`^\\s*${name}\\s*$`) }).click({ timeout: 2000 })
      }
      // Whoever deletes says yes once; when the app then shows more than one saw, one thinks again.
      if (takes && (await isShown(yes))) {
        seen.push(...(await wordsAt(phone, kind, key!, takes)))
        await yes.tap({ timeout: 2000 })
      }
    } catch (error) {
      // On a busy machine a tap arrives, but the browser says so too late.
      const now = (await kind.texts(page)).join('|')
      words.removed(seen.filter((word) => !now.includes(word)).join('|'))
      throw error
    }
    words.removed(seen.join('|'))
    return `chooses ${entries.join(', ')} at ${key}${seen.length ? `, seeing ${seen.join(' ')}` : ''}`
  }

  async function undo({ page, mark }: TorturePhone) {
    const button = page.getByRole('button', { name: '撤消' }).first()
    if (!(await button.isVisible())) return 'has nothing to undo'
    const before = (await kind.texts(page)).join('|')
    await button.tap({ timeout: 2000 }).catch(() => {}) // it may have arrived all the same
    await sleep(200)
    const now = (await kind.texts(page)).join('|')
    const gone = wordsIn(before).filter((word) => !now.includes(word))
    // It takes out what was typed here, as a whole or from its end.
    const isOwn = looseSigns(now) <= looseSigns(before)
    if (isOwn) words.removed(gone.filter((word) => word.startsWith(mark)).join(' '))
    return `undoes ${gone.join(' ')}${isOwn ? '' : ' and the beginning of others'}`
  }

  async function reload(phone: TorturePhone) {
    const [isCut, pause] = [random() < 0.5, random() * 2500]
    await sleep(pause)
    if (isCut) await turnLine(phone, 'cut')
    await enter(phone, () => phone.page.reload())
    return 'reloads'
  }

  async function leave(phone: TorturePhone) {
    const pause = random() * 8000
    await kind.leave(phone.page)
    // Who stays away for longer starts the app again, which sends what was left.
    const isAway = pause > 2000
    if (isAway && phone.line.weather === 'silent') await turnLine(phone, 'cut')
    if (isAway) await phone.page.goto('/')
    await sleep(pause)
    await enter(phone, () => phone.page.goto(pathOf(phone)))
    return `left${isAway ? ', starts the app again' : ''} and comes back`
  }

  async function tapButton({ page }: TorturePhone) {
    const name = draw(kind.buttons)
    if (name) await page.getByRole('button', { name }).first().tap({ timeout: 2000 })
    return `taps ${name}`
  }

  const pause = () => sleep(random() * 2500).then(() => 'waits')

  const doings: Steps<(phone: TorturePhone) => Promise<string>> = [
    [58, write],
    [14, edit],
    [6, undo],
    [5, paste],
    [6, reload],
    [3, leave],
    [2, tapButton],
    [6, pause],
  ]

  /** One step of one phone. What can't be done just then (its cell is gone) isn't done. */
  async function act(phone: TorturePhone, drawn: number) {
    let left = drawn * 100
    const [, step] = doings.find(([share]) => (left -= share) < 0) ?? doings[0]!
    try {
      for (const question of await answerQuestions(phone)) note(phone.mark, `is asked: ${question}`)
      const again = phone.page.getByRole('button', { name: '重试' })
      if (await again.isVisible()) {
        await again.tap({ timeout: 2000 })
        await kind.shown(phone.page)
      }
      const late = sleep(40_000).then(() => Promise.reject(new Error('it takes too long')))
      note(phone.mark, await Promise.race([step(phone), late]))
    } catch (error) {
      note(phone.mark, `can't ${step.name}: ${String(error).split('\n')[0]}`)
    }
    await closeMenu(phone).catch(() => {})
  }

  async function round() {
    for (const phone of phones) {
      const [isTurning, isBad] = [random() < 0.2, random() < 0.7]
      const weather = (isBad && draw(badWeather)) || 'good'
      if (isTurning && weather !== phone.line.weather) await turnLine(phone, weather)
    }
    const server = random() < 0.04 ? restart(random() * 3000) : undefined
    const drawn = phones.map(() => random())
    await Promise.all([server, ...phones.map((phone, at) => act(phone, drawn[at]!))])
  }

  async function restart(pause: number) {
    await stand.kill()
    note('the server', 'is killed')
    await sleep(pause)
    await stand.start()
    note('the server', 'is back')
  }

  // ---- what is left of it ----

  /** A cell that was cut isn't sent: it waits until somebody pastes it. */
  const unsent = ({ page }: TorturePhone) =>
    page.evaluate(() =>
      Object.keys(localStorage).filter((key) => /^unsent-(?!\d+-clipdata-)/.test(key)),
    )

  /** On a good line, with every question answered, nothing may be left to send. */
  async function calm(phone: TorturePhone) {
    for (let tries = 0; tries < 5; tries++) {
      await enter(phone, () => phone.page.goto(pathOf(phone))).catch((error: unknown) =>
        note(phone.mark, `can't open the document: ${String(error)}`),
      )
      for (let quiet = 0, rest = 0; quiet < 4 && rest < 40; rest++) {
        const asked = await answerQuestions(phone)
        for (const question of asked) note(phone.mark, `is asked at the end: ${question}`)
        quiet = asked.length || (await unsent(phone)).length ? 0 : quiet + 1
        await sleep(500)
        if (quiet === 4) return
      }
    }
    note(phone.mark, `still holds ${(await unsent(phone)).join(' ')}`)
  }

  async function judge() {
    const texts = await Promise.all(phones.map(({ page }) => kind.texts(page)))
    const faults = words.faults(texts[0]!)
    const differing = texts.slice(1).some((list) => list.join('|') !== texts[0]!.join('|'))
    return { faults, differing }
  }

  /** The words with what was sent to the cells where they once stood, in the order of time. */
  function report(faults: readonly Fault[]): string {
    const writes = phones
      .flatMap(({ mark, line }) => line.writes.map((write) => ({ mark, ...write })))
      .toSorted((one, other) => one.at - other.at)
    const sent = new Map<string, string[]>()
    for (const { mark, at, cells, outcome } of writes) {
      for (const [k, text] of cells) {
        sent.set(k, [...(sent.get(k) ?? []), `    ${secondsAt(at)} ${mark} ${text} -> ${outcome}`])
      }
    }
    const isLost = (lines: string[]) =>
      faults.some(({ word }) => lines.some((line) => line.includes(word.text)))
    return [
      ...faults.map(({ word, count }) => `${word.text} stands ${count} times (${word.step})`),
      ...[...sent].flatMap(([k, lines]) => (isLost(lines) ? [`  ${k}`, ...lines] : [])),
    ].join('\n')
  }

  try {
    for (let at = 0; at < options.rounds && Date.now() - started < options.seconds * 1000; at++) {
      await round()
    }
    await Promise.all(phones.map((phone) => turnLine(phone, 'good')))
    await Promise.all(phones.map(calm))
    let verdict = await judge()
    for (let tries = 0; tries < 5 && (verdict.faults.length || verdict.differing); tries++) {
      await Promise.all(phones.map(calm))
      verdict = await judge()
    }
    if (verdict.faults.length || verdict.differing) {
      const found = [report(verdict.faults)]
      if (verdict.differing) found.push('the phones show different documents')
      const last = steps.slice(process.env.TORTURE_LOG ? -1 : -60)
      throw new Error(
        `Story ${seed} (${kind.name}) lost or doubled words:\n${found.join('\n')}\n\n${last.join('\n')}`,
      )
    }
    return summaryOf(words.all)
  } finally {
    for (const { context, line } of phones) {
      await context.close()
      await line.close()
    }
  }
}

function summaryOf(words: readonly Word[]) {
  const count = (name: 'isTold' | 'isRemoved' | 'isBroken') =>
    words.filter((word) => word[name]).length
  return {
    typed: words.length,
    told: count('isTold'),
    removed: count('isRemoved'),
    broken: count('isBroken'),
  }
}
