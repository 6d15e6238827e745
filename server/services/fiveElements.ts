import { createHash, randomBytes } from 'node:crypto'
import type { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { cellAt, elements, type Element } from '../../src/settings/fiveElements.ts'
import { keepPace } from '../bounds/attempts.ts'
import { addressOf } from '../bounds/origin.ts'
import { insertRow, localTime, sql, type Server } from '../db.ts'
import { pageText } from '../people/editors.ts'
import { fieldsOf } from './fields.ts'

/** Page with what is said about one element over another, and with a story for each. */
const TEXTS = 1035
/** Twenty at once, then one a minute. */
const TESTS = { atOnce: 20, every: 60_000 }

interface Texts {
  over: Record<string, string>
  cases: Record<string, string>
}

/** The two numbers of each element with a name for them; the greater one is the stronger. */
const names: Record<Element, [string, string]> = {
  火: ['烛火2', '炎火7'],
  水: ['泉水1', '江水6'],
  金: ['细金4', '剑金9'],
  土: ['田土5', '厚土5'],
  木: ['花木3', '林木8'],
}

/** The same name and birthday always give the same five places, from 1 to 9. What they hold most of is strong. */
function reckon(nickname: string, birthday: string) {
  const bytes = createHash('sha256').update(`${nickname.trim()}|${birthday}`).digest()
  const places = elements.map((_, at) => 1 + (bytes[at]! % 9))
  const inner = places.map((place, column) => cellAt(column, place)!.element)
  const counts = elements.map((one) => inner.filter((other) => other === one).length)
  const most = Math.max(...counts)
  const titles = elements.map((element, at) => names[element][counts[at] === most ? 1 : 0])
  return { places, inner, counts, titles }
}

/** The makers' test of the five elements: a mirror to play with, and the same picture each time. */
export function mountFiveElements(app: Hono, { db }: Server): void {
  const small = bodyLimit({ maxSize: 10_000 })
  const texts = () => JSON.parse(pageText(db, TEXTS) || '{"over":{},"cases":{}}') as Texts

  app.post('/wuxingTest', small, async (c) => {
    const { nickname, birthday } = await fieldsOf(c)
    if (typeof nickname !== 'string' || nickname.length > 200)
      return c.json({ code: 400, msg: '姓名不正确' })
    if (typeof birthday !== 'string' || !/^(19|20|21)\d\d-\d\d-\d\d$/.test(birthday))
      return c.json({ code: 400, msg: '生日不正确' })
    try {
      keepPace(db, `elements:${addressOf(c)}`, TESTS)
    } catch {
      return c.json({ code: 429, msg: '测得太快了，请稍后再试' })
    }
    const id = randomBytes(16).toString('hex')
    insertRow(db, 'elementTest', { id, nickname, birthday, dateAdd: localTime() })
    return c.json({ code: 0, result: id })
  })

  app.post('/wuxingTestResult', small, async (c) => {
    const { d_id: id } = await fieldsOf(c)
    const test = sql<{ nickname: string; birthday: string }>(
      db,
      'SELECT nickname, birthday FROM elementTest WHERE id = ?',
    ).get(String(id))
    if (!test) return c.json({ code: 700, msg: '没有这次测试' })
    const { places, inner, counts, titles } = reckon(test.nickname, test.birthday)
    const { over } = texts()
    return c.json({
      code: 0,
      result: {
        ...test,
        thenum: places.join(),
        mingweiwuxing: titles.join(),
        rescount: elements.map((one, at) => `${one}-${counts[at]}`),
        thewuxingMYFX: places.map((xu, at) => ({
          xu,
          jiedu: `<p>${over[`${elements[at]}${inner[at]}`] ?? ''}</p>`,
        })),
      },
    })
  })

  /** The story of the first element that is strong; of the earth when none is. */
  app.post('/casePcDetail', small, async (c) => {
    const { contrast } = await fieldsOf(c)
    const digits = Array.isArray(contrast) ? contrast.map(String) : []
    if (!digits.length) return c.json({ code: 0, result: '' })
    const strong = elements.find((element, at) => {
      const [weaker, stronger] = names[element].map((name) => name.slice(-1))
      return weaker !== stronger && digits[at] === stronger
    })
    const content = texts().cases[strong ?? '土']
    return c.json({ code: 0, result: content ? [{ content }] : '' })
  })
}
