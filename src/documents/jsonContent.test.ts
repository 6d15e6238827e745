/*
 * Plays pages that lose their connection, close or compete, and checks that typed words are
 * neither lost nor doubled. A page changes its record, notes what it sends, and merges what it
 * takes from the server; what it kept can be restored in a later page. Fixed cases come first,
 * then random ones with two phones and one server.
 */
import { expect, it } from 'vitest'
import { seededRandom } from '@/sheets/core/seededRandom.fixture'
import { jsonContent } from './jsonContent'

const open = (words: string) =>
  jsonContent(
    JSON.stringify({ words }),
    (text) => JSON.parse(text) as { words: string },
    () => {},
  )

it('words that were stored stay when the page begins again with an older copy', () => {
  const before = open('山水')
  before.change(({ words }) => ({ words: `${words}灯` }))
  // The clone parts what was kept from the page's own objects, as `unsaved` compares by identity.
  const kept = structuredClone(before.keep())

  // An older copy must not become the base of the merge: `restore` goes back to the kept 山水, so
  // that only 灯 counts as typed here.
  const older = open('山')
  older.restore(kept, true)
  expect(older.value.value.words).toBe('山水灯')
  older.take(JSON.stringify({ words: '山水火' }))
  expect(older.value.value.words).toBe('山水火灯')

  const newer = open('山水火')
  newer.restore(kept, false)
  expect(newer.value.value.words).toBe('山水火灯')
})

it('the one text that arrived is known again, however many went out, and a page closed behind them', () => {
  const page = open('山')
  for (const sign of '水灯火土') {
    page.change(({ words }) => ({ words: `${words}${sign}` }))
    page.sending()
  }
  // Kept before `take`, which forgets all that was sent.
  const kept = structuredClone(page.keep()) as object
  // Only the first sending, 山水, had arrived when somebody added 。风; so 水 is known again and 灯火土 is
  // still to come.
  page.take(JSON.stringify({ words: '山水。风' }))
  expect(page.value.value.words).toBe('山水。风灯火土')

  const closed = open('山水灯火土，雨')
  // Even with no sendings noted, `restore` counts the kept value as one, or 水灯火土 would be added
  // twice.
  closed.restore({ ...kept, sent: [] }, false)
  expect(closed.value.value.words).toBe('山水灯火土，雨')
})

it('what two windows left is taken up together', () => {
  const left = ['水', '火'].map((sign, at) => {
    const page = open('山。')
    page.change(({ words }) => ({ words: at ? `${words}${sign}` : `${sign}${words}` }))
    return structuredClone(page.keep())
  })
  const later = open('山。')
  left.forEach((kept, at) => later.restore(kept, at === 0))
  expect([later.value.value.words, later.unsaved]).toEqual(['水山。火', true])
  later.take(JSON.stringify({ words: '山。土' }))
  expect(later.value.value.words).toBe('水山。土火')
})

interface Diagram {
  readonly k: string
  readonly data: readonly string[]
}
interface Diagrams {
  readonly sparks: readonly string[]
  readonly shape: readonly Diagram[]
}

it.each(Array.from({ length: 40 }, (_, at) => at + 1))(
  'every word of diagrams and lines stands once, whatever two phones do at once (%i)',
  (seed) => {
    const random = seededRandom(seed)
    const pick = (count: number) => Math.floor(random() * count)
    const read = (text: string) => JSON.parse(text) as Diagrams
    const openPage = (text: string) => jsonContent(text, read, () => {})
    let server = JSON.stringify({ sparks: [''], shape: [] })
    let revision = 0
    const phones = [0, 0].map((known) => ({ page: openPage(server), known }))
    const words: string[] = []
    function save(phone: (typeof phones)[number], lost?: 'request' | 'answer') {
      if (phone.known !== revision) phone.page.take(server)
      phone.known = revision
      // Noted before the request can get lost. When only the answer is lost, the phone meets its
      // own words in the server's text and has to know them again.
      const accepted = phone.page.sending()
      if (lost === 'request' || !phone.page.unsaved) return
      server = phone.page.write()
      revision++
      if (lost) return
      accepted()
      phone.known = revision
    }
    for (let turn = 0; turn < 40; turn++) {
      const phone = phones[pick(2)]!
      const { sparks, shape } = phone.page.value.value
      // One sign for each seed and turn, so that a word can be counted in the text.
      const word = `${String.fromCharCode(0x4e00 + seed * 40 + turn)}词。`
      const one = shape[pick(shape.length)]
      const typed = (texts: readonly string[], at = pick(texts.length)) => {
        words.push(word)
        return texts.with(at, random() < 0.5 ? texts[at]! + word : word + texts[at]!)
      }
      // Functions, because `typed` records its word: only the edit that is picked may do so.
      const edits: (() => Partial<Diagrams>)[] = [
        () => ({ sparks: typed(sparks) }),
        () => ({ sparks: [...sparks, ''] }),
        () => ({ shape: [...shape, { k: `${turn}`, data: ['', ''] }] }),
        () => ({
          shape: shape.map((now) => (now === one ? { ...now, data: typed(now.data) } : now)),
        }),
        () => ({ shape: shape.filter((now) => now !== one || now.data.join('')) }),
      ]
      const edit = edits[pick(edits.length)]!()
      phone.page.change((value) => ({ ...value, ...edit }))
      if (random() < 0.3) save(phone, ([undefined, 'request', 'answer'] as const)[pick(3)])
    }
    // The second round brings the first phone what the other one saved last.
    for (const phone of [...phones, ...phones]) save(phone)
    expect(words.filter((word) => server.split(word).length !== 2)).toEqual([])
    expect(phones[0]!.page.value.value).toEqual(phones[1]!.page.value.value)
  },
)
