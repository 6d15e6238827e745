import { answered, isOk } from '@/backend/answers'
import { keptCall } from '@/backend/keptCall'
import { jsonListV2 } from '@/backend/operations'
import { unchanged, updateJsonRecord } from '@/backend/userData'
import { RECENT } from '@/platform/cache'
import { getStorage, setStorage } from '@/platform/storage'
import { deviceId } from '@/platform/system'
import { trueNow } from '@/text/dates'
import { later } from '@/text/later'

// Where people stopped in what they read: on this phone at once, on the server for their other ones.

const TYPE = 'readingPlace'

/** The last place in a text on one phone. */
export interface ReadingPlace {
  text: string
  phone: string
  /** Empty for texts of one piece. */
  chapter: string
  title: string
  paragraph: number
  /** When it was read, in milliseconds. */
  at: number
}

/** This phone also knows where each chapter was left. */
interface OwnPlace extends ReadingPlace {
  left: Record<string, number>
}

/** Goes with the login; the server knows it when the person comes back. */
const keyOf = (text: string) => `${RECENT}${TYPE}-${getStorage<string>('uid')}-${text}`

export const ownPlace = (text: string): OwnPlace | undefined =>
  getStorage<OwnPlace>(keyOf(text)) || undefined

/** The paragraph at which a chapter was left on this phone. */
export const leftAt = (text: string, chapter: string): number => ownPlace(text)?.left[chapter] ?? 0

const send = keptCall<ReadingPlace>(
  TYPE,
  (id, place) =>
    updateJsonRecord<ReadingPlace>(
      TYPE,
      (stored) => (stored && stored.at >= place.at ? unchanged : place),
      id,
    ),
  { isWhole: true },
)
const sending = later(2000)

/** Keeps a place now: a phone that is switched off the next moment opens there. */
export function keepPlace(
  read: Omit<ReadingPlace, 'phone' | 'at'>,
  now = trueNow().getTime(),
): void {
  const { text, chapter, paragraph } = read
  const place: ReadingPlace = { ...read, phone: deviceId(), at: now }
  const left = { ...ownPlace(text)?.left, [chapter]: paragraph }
  setStorage(keyOf(text), { ...place, left })
  const id = `${text}|${place.phone}`
  send.keep(id, place)
  sending(() => void send(id, place))
}

/** Tells the other phones at once, as when the page goes. */
export const sendPlace = () => sending.flush()

/**
 * Where another phone has read on since this one stopped. A phone that has forgotten its own place finds
 * that among the others.
 */
export function newerPlace(
  places: readonly ReadingPlace[],
  text: string,
  phone: string,
  own?: ReadingPlace,
): ReadingPlace | undefined {
  const latest = places
    .filter((place) => place.text === text && (!own || place.phone !== phone))
    .filter(({ at }) => at > (own?.at ?? 0))
    .sort((one, other) => other.at - one.at)[0]
  const isSame = latest?.chapter === own?.chapter && latest?.paragraph === own?.paragraph
  return isSame ? undefined : latest
}

export async function placeElsewhere(text: string, own = ownPlace(text)) {
  const token = getStorage<string>('token')
  if (!token) return undefined
  const answer = await answered(jsonListV2<ReadingPlace>({ token, type: TYPE }))
  if (!isOk(answer)) return undefined
  const places = answer.data.result.map(({ jsonData }) => jsonData)
  return newerPlace(places, text, deviceId(), own)
}
