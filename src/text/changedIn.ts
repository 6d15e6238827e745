/** The fields that somebody changed: what others changed in the rest meanwhile stays. */
export const changedIn = <T extends object>(now: T, before: Partial<T>): Partial<T> =>
  Object.fromEntries(
    Object.entries(now).filter(([name, value]) => value !== before[name as keyof T]),
  ) as Partial<T>
