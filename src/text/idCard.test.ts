/*
 * Checks which identity numbers are accepted and that masking a masked number changes nothing.
 */
import { expect, test } from 'vitest'
import { isCardID, maskIdCard } from './idCard'

// For the first number the weighted sum is 167, which leaves 2 when divided by 11 and so asks for
// "X". Month 13 rolls into the next year and fails the date check.
test('identity numbers: form, region, birthday and check sign', () => {
  const cases: [string, boolean][] = [
    ['11010519491231002X', true],
    ['11010519491231002x', true],
    ['110105194912310021', false],
    ['440524188001010014', true],
    ['10010519491231002X', false],
    ['110105194902300025', false],
    ['11010519990229001X', false],
    ['110105491231002', true],
    ['110105491331002', false],
    ['1101051949123100', false],
  ]
  expect(cases.map(([number]) => [number, isCardID(number)])).toEqual(cases)
  expect(maskIdCard('11010519491231002X')).toBe('1101************02X')
  expect(maskIdCard(maskIdCard('11010519491231002X'))).toBe('1101************02X')
})
