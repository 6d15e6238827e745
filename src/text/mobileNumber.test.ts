/*
 * Four spellings of one number, with separators or country code, yield identical digits.
 */
import { expect, it } from 'vitest'
import { mobileNumber } from './mobileNumber'

it.each(['13800138001', '138 0013 8001', '+86 138-0013-8001', '0086 13800138001'])('%s', (text) => {
  expect(mobileNumber(text)).toBe('13800138001')
})
