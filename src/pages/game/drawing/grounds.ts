import { answered, isOk, showRefusal } from '@/backend/answers'
import { readPageText } from '@/backend/pageText'
import { uploadMedia } from '@/backend/upload'
import { unchanged, updateJsonRecord, getJsonObjectX } from '@/backend/userData'
import { whileLoading } from '@/platform/dialogs'
import { chooseImages, compressPicture } from '@/platform/media'
import { getStorage, setStorage } from '@/platform/storage'
import { store } from '@/session/store'
import { parseStored } from '@/text/storedText'

/** A picture to draw on. */
export interface Ground {
  title: string
  pic: string
}

export interface GroundSeries {
  title: string
  child?: (Ground & { child?: Ground[] })[]
}

export const favouritesTitle = '常用'

/** What one draws on, by the kind of drawing: bodies, or what they are made of. */
export const drawingKinds: Record<string, { page: number; title: string }> = {
  myBody: { page: 1030, title: '七彩能量养生' },
  cell: { page: 103501, title: '七彩能量养生-人体细胞' },
}

export const readGrounds = async (kind: string) =>
  parseStored<GroundSeries[]>(
    await readPageText((drawingKinds[kind] ?? drawingKinds.myBody!).page).catch(() => ''),
  ) ?? []

const LAST_PICTURE = 'bodyUploadPic'
/** The picture of one's own that was drawn on last, whatever the game. */
export const lastGround = () => getStorage<string>(LAST_PICTURE)

/** A picture of one's own; undefined when none was chosen or stored. */
export async function uploadGround(): Promise<string | undefined> {
  const [file] = await chooseImages()
  if (!file) return undefined
  const small = compressPicture(file, { maxSide: 1200, quality: 0.8, type: 'image/jpeg' })
  const answer = await whileLoading(answered(small.then(uploadMedia)))
  if (isOk(answer)) {
    setStorage(LAST_PICTURE, answer.data.url)
    return answer.data.url
  }
  showRefusal(answer)
  return undefined
}

interface Favourites {
  data: Ground[]
}
const typeOf = (kind: string) => `${kind}Fav1`

export async function readFavourites(kind: string): Promise<Ground[]> {
  const records = store.token
    ? await getJsonObjectX<Favourites>(store.token, typeOf(kind)).catch(() => null)
    : null
  return records?.[0]?.jsonData.data ?? []
}

/** Adds or takes out one picture, in what is stored now. */
export const keepFavourite = (kind: string, ground: Ground, isKept: boolean) =>
  updateJsonRecord<Favourites>(typeOf(kind), (stored) => {
    const others = (stored?.data ?? []).filter(({ title }) => title !== ground.title)
    return stored || isKept ? { data: isKept ? [...others, ground] : others } : unchanged
  })
