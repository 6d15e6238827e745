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
