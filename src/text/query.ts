/** Decodes a part of an address; a stray percent sign means itself. */
export const decodePart = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
