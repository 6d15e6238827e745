/*
 * Tries one stored cell at a time in a document whose own text is a single space and whose
 * template names one row of the day.
 */
import { expect, test } from 'vitest'
import type { OpenedDocument } from '@/documents/openDocument'
import { isBlank } from './blankSheets'

test('only a sheet into which nobody put anything counts as empty', () => {
  const sheet = { sheettype: 'quanjing', row: ['时段', '做了什么'], col: ['早晨'] }
  const opened = {
    article: { title: '周六', content: ' ', audio: 'project,199052,122322,0' },
    extJson: {},
    mode: {
      info: { name: '我的一天' },
      extJson: { data: JSON.stringify({ switch: [{ 1: sheet }] }) },
    },
  } as unknown as OpenedDocument
  // An empty paragraph and the template's own 早晨 count as nothing; typed text, a picture without
  // text or an address in lsid keeps the document.
  const isBlankWith = (cell: object) => isBlank(opened, [{ content: JSON.stringify(cell) }])

  expect(isBlankWith({ data: '<p><br></p>', lsid: 0 })).toBe(true)
  expect(isBlankWith({ data: '早晨', lsid: '0' })).toBe(true)
  expect(isBlankWith({ data: '跑步' })).toBe(false)
  expect(isBlankWith({ data: '<img src="/files/1.jpg">' })).toBe(false)
  expect(isBlankWith({ data: '早晨', lsid: '/pages/think/project?id=1' })).toBe(false)
})
