import { pictureAddress } from '@/settings/settings'
import { confirmed } from './dialogs'

/** Opens the phone's file chooser. Gives [] when the person chooses nothing. */
function choose(accept: string, multiple: boolean, capture?: 'environment' | 'user') {
  return new Promise<File[]>((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accept
    input.multiple = multiple
    if (capture) input.capture = capture
    input.style.display = 'none'
    const finish = () => {
      resolve([...(input.files ?? [])])
      input.remove()
    }
    input.addEventListener('change', finish)
    input.addEventListener('cancel', finish)
    document.body.append(input) // some phones forget an input that isn't on the page
    input.click()
  })
}

export async function chooseImages(count = 1, from?: 'camera' | 'album'): Promise<File[]> {
  const files = await choose('image/*', count > 1, from === 'camera' ? 'environment' : undefined)
  const pictures = files.filter(({ type }) => type.startsWith('image/'))
  // A phone's own chooser knows no limit. A toast would go under when the upload begins.
  if (pictures.length > count) {
    await confirmed({ content: `一次最多添加${count}张，后面的没有添加`, showCancel: false })
  }
  return pictures.slice(0, count)
}

/** `accept` as in a file input, such as ".xls,.xlsx". */
export async function chooseFiles(accept = '', count = 1): Promise<File[]> {
  return (await choose(accept, count > 1)).slice(0, count)
}

export async function chooseVideo(from?: 'camera' | 'album'): Promise<File | undefined> {
  return (await choose('video/*', false, from === 'camera' ? 'environment' : undefined))[0]
}

/** Loads a picture from an address or a file; rejects when it isn't one. */
export async function loadPicture(source: string | Blob): Promise<HTMLImageElement> {
  const url = typeof source === 'string' ? pictureAddress(source) : URL.createObjectURL(source)
  const picture = new Image()
  if (/^https?:/.test(url) && !url.startsWith(location.origin)) picture.crossOrigin = 'anonymous'
  picture.src = url
  try {
    await picture.decode()
    return picture
  } finally {
    if (typeof source !== 'string') URL.revokeObjectURL(url)
  }
}

export async function pictureSize(source: string | Blob) {
  const { naturalWidth: width, naturalHeight: height } = await loadPicture(source)
  return { width, height }
}

/** The first picture of a film that shows something; rejects when the phone can't play it. */
export async function pictureOfVideo(file: Blob, side = 640): Promise<Blob> {
  const video = document.createElement('video')
  video.muted = true
  video.playsInline = true
  video.preload = 'auto'
  const url = URL.createObjectURL(file)
  try {
    await new Promise((resolve, reject) => {
      video.addEventListener('seeked', resolve, { once: true })
      video.addEventListener('error', reject)
      video.addEventListener('loadeddata', () => (video.currentTime = 0.1), { once: true })
      video.src = url
    })
    const canvas = document.createElement('canvas')
    const scale = Math.min(1, side / Math.max(video.videoWidth, video.videoHeight))
    canvas.width = Math.round(video.videoWidth * scale)
    canvas.height = Math.round(video.videoHeight * scale)
    canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height)
    return await new Promise((resolve, reject) => {
      canvas.toBlob(
        (blob) => (blob ? resolve(blob) : reject(new Error('no picture'))),
        'image/jpeg',
      )
    })
  } finally {
    URL.revokeObjectURL(url)
  }
}

export interface CompressOptions {
  /** The longer side, in px. */
  maxSide?: number
  maxSizeMB?: number
  /** 0 to 1 */
  quality?: number
  type?: 'image/jpeg' | 'image/png' | 'image/webp'
}

/** Makes a picture smaller; one that can't be made smaller comes back as it was. */
export async function compressPicture(file: File, options: CompressOptions = {}): Promise<File> {
  try {
    const { default: compress } = await import('browser-image-compression')
    const small = await compress(file, {
      maxWidthOrHeight: options.maxSide,
      maxSizeMB: options.maxSizeMB,
      initialQuality: options.quality,
      fileType: options.type,
      useWebWorker: false,
    })
    // Drawings go as pictures: some take a phone forever, so the server lets none be shown.
    const isDrawing = file.type === 'image/svg+xml'
    return small.size < file.size || options.type || isDrawing ? small : file
  } catch (error) {
    console.warn('picture not compressed', error)
    return file
  }
}

/** A file as a text, which the phone can keep. */
export async function fileToDataUrl(file: Blob): Promise<string> {
  let bytes = ''
  for (const byte of new Uint8Array(await file.arrayBuffer())) bytes += String.fromCharCode(byte)
  return `data:${file.type};base64,${btoa(bytes)}`
}

export function dataUrlToFile(dataUrl: string, name: string): File {
  const [head = '', body = ''] = dataUrl.split(',', 2)
  const type = /^data:([^;,]+)/.exec(head)?.[1] ?? 'application/octet-stream'
  const bytes = Uint8Array.from(atob(body), (char) => char.charCodeAt(0))
  return new File([bytes], name, { type })
}

/** Hands a file to the phone's downloads. */
export function saveFile(content: Blob | string, name: string) {
  const link = document.createElement('a')
  link.href = typeof content === 'string' ? content : URL.createObjectURL(content)
  link.download = name
  link.rel = 'noopener'
  link.click()
  if (typeof content !== 'string') setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
