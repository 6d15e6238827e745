export const columnCount = (width: number) => (width >= 1200 ? 4 : width >= 768 ? 3 : 2)

/** Deals a list out to columns, one after the other. */
export const dealOut = <T>(list: readonly T[], count: number): T[][] =>
  Array.from({ length: list.length ? count : 0 }, (_, column) =>
    list.filter((_, place) => place % count === column),
  )
