const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text // a bare "%" in a title
  }
}

/** The parameters after the last "?" of an address. */
export function getQueryObject(address = location.href): Record<string, string> {
  const pairs = address.slice(address.lastIndexOf('?') + 1).split('&')
  return Object.fromEntries(
    pairs.filter(Boolean).map((pair) => {
      const [name = '', ...value] = pair.split('=')
      return [decode(name), decode(value.join('='))]
    }),
  )
}
