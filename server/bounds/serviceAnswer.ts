type Answer = AsyncIterable<Uint8Array> | ReadableStream<Uint8Array> | null

/** What an outside service sends, piece by piece; an answer without end would take all the memory of this process. */
export async function* piecesOf(answer: Answer, most: number): AsyncGenerator<Uint8Array> {
  let size = 0
  for await (const piece of (answer ?? []) as AsyncIterable<Uint8Array>) {
    size += piece.length
    if (size > most) throw new Error('a service sends more than anybody asked for')
    yield piece
  }
}

export async function readAnswer(answer: Answer, most: number): Promise<Buffer<ArrayBuffer>> {
  const pieces: Uint8Array[] = []
  for await (const piece of piecesOf(answer, most)) pieces.push(piece)
  return Buffer.concat(pieces)
}
