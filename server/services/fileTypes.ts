/** What a stored file is, told by its content; the name it came with counts for documents only. */
export interface FileType {
  extension: string
  type: string
  kind: 'image' | 'audio' | 'video' | 'document'
}

const fileType = (kind: FileType['kind'], extension: string, type: string): FileType => ({
  extension,
  type,
  kind,
})

const png = fileType('image', 'png', 'image/png')
const jpeg = fileType('image', 'jpg', 'image/jpeg')
const gif = fileType('image', 'gif', 'image/gif')
const bmp = fileType('image', 'bmp', 'image/bmp')
const webp = fileType('image', 'webp', 'image/webp')
const avif = fileType('image', 'avif', 'image/avif')
const heic = fileType('image', 'heic', 'image/heic')
const wav = fileType('audio', 'wav', 'audio/wav')
const mp3 = fileType('audio', 'mp3', 'audio/mpeg')
const aac = fileType('audio', 'aac', 'audio/aac')
const m4a = fileType('audio', 'm4a', 'audio/mp4')
const ogg = fileType('audio', 'ogg', 'audio/ogg')
const amr = fileType('audio', 'amr', 'audio/amr')
const flac = fileType('audio', 'flac', 'audio/flac')
const webm = fileType('video', 'webm', 'video/webm')
const mov = fileType('video', 'mov', 'video/quicktime')
const mp4 = fileType('video', 'mp4', 'video/mp4')
// Drawings can carry scripts, and some take a phone forever to draw: they are handed out like documents, and no
// page shows them.
const svg = fileType('document', 'svg', 'application/octet-stream')

const beginnings: [start: string, type: FileType][] = [
  ['\x89PNG\r\n\x1a\n', png],
  ['\xff\xd8\xff', jpeg],
  ['GIF87a', gif],
  ['GIF89a', gif],
  ['BM', bmp],
  ['ID3', mp3],
  ['OggS', ogg],
  ['fLaC', flac],
  ['#!AMR', amr],
  ['\x1a\x45\xdf\xa3', webm],
]

/** Packed and old office documents begin alike, so these go by their name's ending. */
const documents: Record<string, string[]> = {
  '%PDF-': ['pdf'],
  'PK\x03\x04': ['docx', 'xlsx', 'pptx', 'zip', 'epub', 'xmind'],
  '\xd0\xcf\x11\xe0': ['doc', 'xls', 'ppt'],
}
const texts = ['txt', 'csv', 'md', 'json']

function fromContainer(head: string): FileType | undefined {
  if (head.startsWith('RIFF')) return { WAVE: wav, WEBP: webp }[head.slice(8, 12)]
  if (head.slice(4, 8) !== 'ftyp') return undefined
  const brand = head.slice(8, 12)
  if (brand.startsWith('M4A')) return m4a
  if (brand === 'qt  ') return mov
  if (brand.startsWith('avi')) return avif
  return /^(hei|hev|mif1|msf1)/.test(brand) ? heic : mp4
}

function isText(bytes: Uint8Array): boolean {
  if (bytes.includes(0)) return false
  try {
    // The last character may be cut in half.
    new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true })
    return true
  } catch {
    return false
  }
}

/** Whether a text begins with an <svg> tag; declarations and comments may stand before it. */
function isDrawing(text: string): boolean {
  let rest = text.trimStart()
  for (;;) {
    const end = rest.startsWith('<?xml') ? '>' : rest.startsWith('<!--') ? '-->' : ''
    const at = end ? rest.indexOf(end) : -1
    if (at < 0) return /^<svg[\s>]/.test(rest)
    rest = rest.slice(at + end.length).trimStart()
  }
}

/** The type of a file by its first bytes; undefined for what nobody may store here. */
export function fileTypeOf(bytes: Uint8Array, name: string): FileType | undefined {
  const start = bytes.subarray(0, 4096)
  const head = Buffer.from(start.subarray(0, 16)).toString('latin1')
  const known = beginnings.find(([text]) => head.startsWith(text))?.[1] ?? fromContainer(head)
  if (known) return known
  // Sound without a file head begins with a frame: set bits, then the layer.
  const frame = bytes[0] === 0xff ? bytes[1]! : 0
  if ((frame & 0xf6) === 0xf0) return aac
  if ((frame & 0xe6) === 0xe2) return mp3

  const ending = /\.(\w+)$/.exec(name.toLowerCase())?.[1] ?? ''
  for (const [text, endings] of Object.entries(documents)) {
    if (!head.startsWith(text)) continue
    const extension = endings.includes(ending) ? ending : endings[0]!
    return fileType('document', extension, 'application/octet-stream')
  }
  if (!isText(start)) return undefined
  if (isDrawing(new TextDecoder().decode(start))) return svg
  return texts.includes(ending)
    ? fileType('document', ending, 'text/plain; charset=utf-8')
    : undefined
}
