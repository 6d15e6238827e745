import { expect, it } from 'vitest'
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
  const kept = structuredClone(before.keep())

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
  const kept = structuredClone(page.keep()) as object
  page.take(JSON.stringify({ words: '山水。风' }))
  expect(page.value.value.words).toBe('山水。风灯火土')

  const closed = open('山水灯火土，雨')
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
