/** A field of a board: its texts stand one below the other along the ring. */
export interface BoardField {
  /** What it is called where nobody sees the colours; a field without a name can't be tapped. */
  name?: string
  lines?: readonly string[]
  fill?: string
  /** Of its texts. */
  colour?: string
  isChosen?: boolean
}

export interface BoardRing {
  /** In px from the middle. */
  inner: number
  outer: number
  /** Where the first field begins, in degrees against the clock from three o'clock. */
  start: number
  fields: readonly BoardField[]
  border?: string
  fontSize?: number
  lineHeight?: number
  /** From where to where a finger reaches it, when the ring itself is narrow. */
  reach?: readonly [inner: number, outer: number]
}
