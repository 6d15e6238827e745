/**
 * The number of the hexagram with this lower and upper trigram, each counted from 1 in the order
 * 乾兑离震巽坎艮坤: a row for each upper one.
 */
const numbers = [
  [1, 10, 13, 25, 44, 6, 33, 12],
  [43, 58, 49, 17, 28, 47, 31, 45],
  [14, 38, 30, 21, 50, 64, 56, 35],
  [34, 54, 55, 51, 32, 40, 62, 16],
  [9, 61, 37, 42, 57, 59, 53, 20],
  [5, 60, 63, 3, 48, 29, 39, 8],
  [26, 41, 22, 27, 18, 4, 52, 23],
  [11, 19, 36, 24, 46, 7, 15, 2],
]
/** The lines of these trigrams from the lowest up; 1 is a whole one. */
const trigrams = ['111', '110', '101', '100', '011', '010', '001', '000']

/** What three numbers draw: a hexagram from 1 to 64 and one of its lines from 1 to 6. */
export function fromNumbers(a: number, b: number, c: number) {
  const rest = (value: number, by: number) => value % by || by
  return { number: numbers[rest(b, 8) - 1]![rest(a, 8) - 1]!, line: rest(c, 6) }
}

/** The six lines of a hexagram from the lowest up, as "111010". */
export function linesOf(number: number): string {
  const upper = numbers.findIndex((row) => row.includes(number))
  return trigrams[numbers[upper]!.indexOf(number)]! + trigrams[upper]!
}
