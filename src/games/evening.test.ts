/*
 * Checks how an evening is packed into the fields of a record and unpacked again, without any
 * backend. Most cases build a bare record, apply a change to it and read the result back, so
 * writer and reader are held to the same format. Ids and topics lie in two separate lists that are
 * matched by position, which is why odd topics and folder marks are tried.
 */
import { expect, test } from 'vitest'
import type { Article } from '@/backend/operations'
import { energyCircles, energyLevels, levelLines } from './energyLevels'
import { nextStep, eveningChange, readEvening, withTurn } from './evening'

const record = (fields: Partial<Article>) =>
  ({ keywords: ',', descript: ' ', ...fields }) as Article

test('what a play holds comes back from its record', () => {
  const values = {
    colour: '#ff0000',
    circle: 2,
    mascot: '兔子',
    picture: '/a',
    card: '/b',
    spiralId: 7,
  }
  // The circle stays a number while the other values become strings; thinkingId wasn't given, so
  // no field is written for it.
  expect(eveningChange(values)).toEqual({
    income: '#ff0000',
    status2: 2,
    author: '兔子',
    pic: '/a',
    video: '/b',
    tags: '7',
  })
  expect(readEvening(record(eveningChange(values) as Partial<Article>))).toMatchObject({
    ...values,
    thinkingId: 0,
    turns: [],
  })
})

test.each([
  ['', '', 'selcolor'],
  ['#f1f3f3', '/a', 'selcolor'],
  ['#ff0000', '', 'wheel'],
  ['#ff0000', '/a', 'game'],
])('with the colour "%s" and the picture "%s" a play goes on at "%s"', (income, pic, step) => {
  expect(nextStep(readEvening(record({ income, pic })))).toBe(step)
  // With a turn on the board nobody is sent back to the wheel.
  const played = record({ income, pic, keywords: '11', descript: '去哪' })
  // A turn replaces only the missing picture: without a colour the play still goes to "selcolor",
  // as the colour is checked first.
  expect(nextStep(readEvening(played))).toBe(step === 'wheel' ? 'game' : step)
})

test('a play in a folder keeps its turns, and its folder', () => {
  const stored = record({ keywords: '11|12,FolderId:a,CUSTOM_FOLDER', descript: '去哪|几点' })
  const change = withTurn(stored, { id: '13', topic: '谁去' })
  // The new id belongs before the folder's part of the keywords, not at their end.
  expect(change?.keywords).toBe('11|12|13,FolderId:a,CUSTOM_FOLDER')
  expect(readEvening({ ...stored, ...change } as Article).turns).toHaveLength(3)
})

test('turns keep their topics, whatever people type', () => {
  let stored = record({})
  const add = (id: string, topic: string) => {
    const change = withTurn(stored, { id, topic })
    if (change) stored = { ...stored, ...change } as Article
    return !!change
  }
  add('11', '去哪|几点')
  add('12', '')
  add('13', '谁做饭')
  add('12', '带不带狗')
  // A typed bar is stored as its full-width twin, so it can't split a topic in two. The empty
  // topic of 12 holds its place as a space until the second add replaces it there, without moving
  // 13.
  expect(readEvening(stored).turns).toEqual([
    { id: '11', topic: '去哪｜几点' },
    { id: '12', topic: '带不带狗' },
    { id: '13', topic: '谁做饭' },
  ])
  // Three turns and these six make nine, the most a play takes: a tenth id is refused, but a known
  // one can still get a new topic.
  for (const id of ['14', '15', '16', '17', '18', '19']) expect(add(id, 'x')).toBe(true)
  expect(add('20', '第十局')).toBe(false)
  expect(add('19', '改一改')).toBe(true)
})

test('the tables of levels and circles are whole', () => {
  expect([energyLevels.length, energyCircles.length]).toEqual([15, 21])
  expect(levelLines('一|二||三')).toEqual(['一', '二', '三'])
  expect(levelLines('|一|二')).toEqual(['|一|二'])
})
