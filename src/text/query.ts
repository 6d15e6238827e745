/** Decodes a part of an address; a stray percent sign means itself. */
export const decodePart = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The parameters after the last "?" of an address. */
export function getQueryObject(address = location.href): Record<string, string> {
  const pairs = address.slice(address.lastIndexOf('?') + 1).split('&')
  return Object.fromEntries(
    pairs.filter(Boolean).map((pair) => {
      const [name = '', ...value] = pair.split('=')
      return [decodePart(name), decodePart(value.join('='))]
    }),
  )
}
