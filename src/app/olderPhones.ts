// What the app uses and Chromium has from 110 on. It runs before all else.
function changed<A extends unknown[]>(change: (copy: unknown[], ...how: A) => void) {
  return function (this: unknown[], ...how: A) {
    const copy = [...this]
    change(copy, ...how)
    return copy
  }
}

const methods = {
  toReversed: changed((copy) => copy.reverse()),
  toSorted: changed((copy, order?: (one: unknown, other: unknown) => number) => copy.sort(order)),
  toSpliced: changed((copy, ...how: [number, number, ...unknown[]]) => copy.splice(...how)),
  with: changed((copy, at: number, value: unknown) => copy.splice(at, 1, value)),
}

for (const [name, value] of Object.entries(methods)) {
  if (name in Array.prototype) continue
  // oxlint-disable-next-line no-extend-native -- it stands where a newer browser has its own
  Object.defineProperty(Array.prototype, name, { value, configurable: true, writable: true })
}
