/** A work in one of the lists, or one of several that came of the same job. */
export interface Card {
  key: string
  /** What the makers' server deletes it by, together with its place among the others. */
  id: number
  index?: number
  orderId: number
  state: 'done' | 'failed' | 'pending'
  cover: string
  text: string
  /** What it was made from. */
  prompt: string
  /** The whole picture. */
  picture?: string
  /** A film whose first frame is its cover. */
  film?: string
  /** The record as it came, for pages that work with it. */
  record: WorkRecord
}

export interface WorkRecord {
  id: number
  /** By which avatars and voices are ordered. */
  _id?: string
  order_id?: number
  current?: string
  current_status?: string
  name?: string
  prompt?: string
  images?: string
  thumbs?: string
  videoUrl?: string
  audioUrl?: string
  imageUrl?: string
  reason?: string
  /** A film of one's own likeness. */
  result?: string
  result_cover?: string
  decode_img?: string
  /** Of a voice: 3 is one of high fidelity. */
  mode?: number
}

/** One list of works: where it is read and deleted, and how its records become cards. */
export interface Shelf {
  name: string
  list: string
  remove: string
  /** It comes page by page; the others come whole. */
  isPaged?: boolean
  cards(record: WorkRecord): Card[]
}

const good = new Set(['success', 'completed', 'complete', 'done', 'finished'])
const bad = new Set(['fail', 'failed', 'failure', 'error'])

export function stateOf(word = '', hasResult = false): Card['state'] {
  const known = word.toLowerCase()
  if (good.has(known)) return 'done'
  if (bad.has(known)) return 'failed'
  return hasResult ? 'done' : 'pending'
}

const covers = {
  failed: '/static/image/fail.png',
  pending: '/static/image/training.jpg',
  done: '/static/image/success.jpg',
}

function card(record: WorkRecord, result: string, cover: string, more: Partial<Card> = {}): Card {
  const state = stateOf(record.current ?? record.current_status, !!result)
  return {
    key: `${record.id}-${more.index ?? ''}`,
    id: record.id,
    orderId: record.order_id ?? 0,
    state,
    cover: state === 'done' ? cover || covers.done : covers[state],
    text: record.name || more.prompt || record.prompt || '',
    prompt: record.prompt ?? '',
    record,
    ...more,
  }
}

/** Without addresses and the options that follow "--". */
export const cleanPrompt = (prompt: string) =>
  prompt.replace(/https?:\/\/\S*/, '').replace(/ --.*$/m, '')

/** One card for each address in a list; a work that was thrown away has left an empty place. */
function several(record: WorkRecord, addresses: string | undefined, make: (index: number) => Card) {
  if (!addresses) return [card(record, '', '')]
  return addresses.split(',').flatMap((address, index) => (address ? [make(index)] : []))
}

const part = (addresses: string | undefined, index: number) => addresses?.split(',')[index] ?? ''

export const aiShelves: Shelf[] = [
  {
    name: '绘图',
    list: '/mjList',
    remove: '/mjDel',
    isPaged: true,
    cards: (record) =>
      several(record, record.images, (index) => {
        const picture = part(record.images, index)
        const prompt = cleanPrompt(record.prompt ?? '')
        const thumb = part(record.thumbs, index)
        return card(record, picture, thumb || picture, { index, picture, prompt })
      }),
  },
  {
    name: '音乐',
    list: '/sunoList',
    remove: '/sunoDel',
    isPaged: true,
    cards: (record) =>
      several(record, record.audioUrl, (index) =>
        card(record, part(record.audioUrl, index), part(record.imageUrl, index), { index }),
      ),
  },
  {
    name: '视频',
    list: '/lumaList',
    remove: '/lumaDelete',
    isPaged: true,
    cards: (record) => [
      card(record, record.imageUrl ?? '', record.imageUrl ?? '', { text: record.prompt }),
    ],
  },
]

export const peopleShelves: Shelf[] = [
  {
    name: '作品',
    list: '/getMyVideoList',
    remove: '/delVideo',
    cards(record) {
      const made = card(record, '', record.result_cover ?? '')
      const hasCover = made.state !== 'done' || record.result_cover
      return [{ ...made, film: hasCover ? undefined : record.result }]
    },
  },
  {
    name: '形象',
    list: '/getMyAtavarList',
    remove: '/delAvatar',
    cards(record) {
      const made = card(record, '', record.decode_img ?? '')
      return [made.state === 'pending' ? { ...made, cover: record.decode_img || made.cover } : made]
    },
  },
  {
    name: '声音',
    list: '/getMyVoiceList',
    remove: '/delVoice',
    cards: (record) => [card(record, '', '/static/tool/speak.svg')],
  },
]
