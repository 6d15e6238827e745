export interface MenuItem<H = unknown> {
  label: string
  /** A picture's address. */
  icon?: string
  /** A short text at the right, such as a key that does the same. */
  keys?: string
  enable: boolean
  handler?: H
  /** One level only. An item that has the list, even an empty one, opens it and is never chosen. */
  children?: MenuItem<H>[]
}
