/** A reader that asks once and keeps what it got; a failure is forgotten, so the next call asks again. */
export function kept<T>(read: () => Promise<T>): () => Promise<T> {
  let value: Promise<T> | undefined
  return () => {
    if (!value) {
      const asked = read()
      value = asked
      asked.catch(() => value === asked && (value = undefined))
    }
    return value
  }
}
