import { asSecure, fetchAnswer } from './http'
import { saveFile } from './media'

/** Brings a file to the phone's downloads, and tells how much of it is there, from 0 to 1. */
export async function download(url: string, name: string, onProgress: (part: number) => void) {
  const answer = await fetchAnswer(asSecure(url))
  if (answer.status !== 200 || !answer.body) throw new Error('保存失败')
  const size = Number(answer.headers.get('content-length'))
  const parts: Uint8Array<ArrayBuffer>[] = []
  let here = 0
  const reader = answer.body.getReader()
  for (;;) {
    const { value } = await reader.read()
    if (!value) break
    parts.push(value)
    here += value.length
    if (size) onProgress(here / size)
  }
  onProgress(1)
  saveFile(new Blob(parts, { type: answer.headers.get('content-type') ?? '' }), name)
}
