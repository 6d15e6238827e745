/** How a text begins, without half an emoji at the end. */
export const startOf = (text: string, length: number) =>
  text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')
