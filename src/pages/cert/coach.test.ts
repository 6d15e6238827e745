/*
 * Checks how certificate numbers are put together and how the page of kinds is read.
 */
import { expect, test } from 'vitest'
import { certNumber, issuerInitials } from './certNumber'
import { parseKinds } from './coachKinds'

test('the number of a certificate names kind, issuer, year and application', () => {
  // Tags win over the title. Otherwise an opening bracket is dropped and three signs remain:
  // （重庆）长安 gives 重庆）, whose bracket adds no letter.
  const cases: [title: string, tags: string, initials: string][] = [
    ['晨光教练基地', '', 'CGJ'],
    ['（重庆）长安', '', 'ZQ'],
    ['(北京)学社', 'XYZ', 'XYZ'],
    ['Ab3教练', '', 'A'],
  ]
  for (const [title, tags, initials] of cases) {
    expect([title, issuerInitials({ title, tags })]).toEqual([title, initials])
  }
  expect(certNumber('C', 'XYZ', 2024, 317)).toBe('CXYZ2024000317')
  // Six digits are a minimum: a longer application number is kept whole.
  expect(certNumber('A', 'BJS', 2026, 1234567)).toBe('ABJS20261234567')
})

test('blank lines count on the page of kinds', () => {
  const kinds = parseKinds('vuva，教练类,/a.svg，#123456\r\n\r\n健步教练,体能\r\n')
  expect(kinds).toEqual([
    { index: 0, name: 'vuva', type: '教练类', background: '/a.svg', color: '#123456' },
    { index: 2, name: '健步教练', type: '体能', background: '', color: '#1296db' },
  ])
})
