const regions = new Set(
  (
    '11 12 13 14 15 21 22 23 31 32 33 34 35 36 37 41 42 43 44 45 46 ' +
    '50 51 52 53 54 61 62 63 64 65 71 81 82 91'
  ).split(' '),
)
const weights = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]

function isDate(text: string): boolean {
  const [year = 0, month = 0, day = 0] = [text.slice(0, 4), text.slice(4, 6), text.slice(6)].map(
    Number,
  )
  const date = new Date(Date.UTC(year, month - 1, day))
  return year >= 1000 && date.getUTCMonth() === month - 1 && date.getUTCDate() === day
}

/** Whether this can be a resident identity number: 18 signs, or 15 in its older form. */
export function isCardID(text: string): boolean {
  const number = text.replace('x', 'X')
  if (!/^(?:\d{15}|\d{17}[\dX])$/.test(number) || !regions.has(number.slice(0, 2))) return false
  if (number.length === 15) return isDate(`19${number.slice(6, 12)}`)
  const sum = weights.reduce((total, weight, at) => total + weight * Number(number[at]), 0)
  return isDate(number.slice(6, 14)) && number[17] === '10X98765432'[sum % 11]
}

/** What others see of an identity number: its first four and last three signs. */
export const maskIdCard = (text: string) =>
  text && `${text.slice(0, 4)}************${text.slice(-3)}`
