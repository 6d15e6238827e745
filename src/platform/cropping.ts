import { Cancelled } from './dialogs'
import { chooseImages } from './media'
import { openPage } from './pages'

/** What a picture is cut for; each has its own page and usual shape. */
export type CropKind = 'avatar' | 'logo' | 'photo' | 'picture'

export interface CropOptions {
  /** Without one the person chooses it. */
  file?: Blob
  /** Width by height; 0 leaves the shape free. */
  ratio?: number
  /** The longer side of the result, in px. */
  maxSide?: number
}

export interface CropTask {
  url: string
  ratio: number
  maxSide: number
  finish: (picture: string) => void
  cancel: () => void
}

const usual: Record<CropKind, { ratio: number; maxSide: number }> = {
  avatar: { ratio: 1, maxSide: 480 },
  logo: { ratio: 1, maxSide: 480 },
  photo: { ratio: 130 / 182, maxSide: 546 },
  picture: { ratio: 0, maxSide: 1024 },
}

let task: CropTask | undefined

/** For the crop page: what it was opened for. */
export const currentCrop = () => task

/** Lets the person cut a picture; gives it as a data address. Rejects on cancel. */
export async function cropPicture(kind: CropKind, options: CropOptions = {}): Promise<string> {
  const file = options.file ?? (await chooseImages())[0]
  if (!file) throw new Cancelled('button')
  task?.cancel()
  const url = URL.createObjectURL(file)
  const { ratio = usual[kind].ratio, maxSide = usual[kind].maxSide } = options
  return new Promise<string>((finish, reject) => {
    task = { url, ratio, maxSide, finish, cancel: () => reject(new Cancelled('back')) }
    openPage(`pages/crop/${kind}`)
  }).finally(() => {
    URL.revokeObjectURL(url)
    if (task?.url === url) task = undefined
  })
}
