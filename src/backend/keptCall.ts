import { watch } from 'vue'
import { getStorage, removeStorage, setStorage, storageKeys } from '@/platform/storage'
import { network } from '@/platform/system'
import { unsentKey, uuid } from '@/text/ids'
import { later } from '@/text/later'
import {
  answered,
  isOk,
  isUndecided,
  NO_ANSWER,
  refusedWords,
  showRefusal,
  TOO_OFTEN,
  type ApiResponse,
} from './answers'
import type { Id } from './operations'

interface Kept {
  name: string
  id: Id
  data: unknown
}

type Send<Data> = (id: Id, data: Data) => Promise<ApiResponse>

const RETRY = 15_000
const NO_LOGIN = 2000

const senders = new Map<string, Send<never>>()
/** Who waits for the answer to a change, by its key. */
const callers = new Map<string, ((answer: ApiResponse) => void)[]>()
const retry = later(RETRY)
let rescue = (_refused: Kept) => {}
let loadSenders = async (): Promise<unknown> => undefined
let isSending = false
/** Something may have come since the sending began. */
let isAsked = false

const read = (key: string) => getStorage<Kept>(key) || undefined

/** What this user changed and nobody accepted yet, in order. */
function keptKeys(): string[] {
  const start = unsentKey(getStorage<string>('uid'), 'call', '')
  return storageKeys()
    .filter((key) => key.startsWith(start))
    .sort()
}

/** What was changed about `id` and waits on this phone, whatever call it is for. */
export const keptAbout = (id: Id) =>
  keptKeys().flatMap((key) => {
    const kept = read(key)
    return kept && String(kept.id) === String(id) ? [kept] : []
  })

function keep(change: Kept): string {
  // The phone's clock may have been set back since the last one that waits.
  const last = Number(keptKeys().at(-1)?.split('-')[3]) || 0
  const stamp = Math.max(last + 1, Date.now())
  // Two windows may write in the same moment.
  const key = unsentKey(getStorage<string>('uid'), 'call', stamp, uuid(4))
  setStorage(key, change)
  return key
}

function tell(key: string, answer: ApiResponse) {
  const told = callers.get(key) ?? []
  callers.delete(key)
  for (const one of told) one(answer)
  return told.length > 0
}

async function sendAll() {
  if (keptKeys().some((key) => !senders.has(read(key)?.name ?? ''))) await loadSenders()
  const tried = new Set<string>()
  for (;;) {
    const key = keptKeys().find((one) => !tried.has(one) && senders.has(read(one)?.name ?? ''))
    if (!key) return
    tried.add(key)
    const { name, id, data } = read(key)!
    const send = senders.get(name) as Send<unknown>
    const answer = await answered((async () => send(id, data))())
    // Of a busy server, too: a later change that got through would be undone by this one.
    if ([NO_ANSWER, TOO_OFTEN, NO_LOGIN].includes(answer.code)) {
      for (const one of callers.keys()) tell(one, answer)
      if (answer.code !== NO_LOGIN) retry(sendKept)
      return
    }
    if (isUndecided(answer)) retry(sendKept) // nobody has refused the change itself
    else removeStorage(key)
    const isAwaited = tell(key, answer)
    if (isOk(answer)) continue
    if (!isAwaited) showRefusal(answer)
    // A page that hears of banned words still has the text, to be mended.
    const isMended = isAwaited && refusedWords(answer).length
    if (!isUndecided(answer) && !isMended) rescue({ name, id, data })
  }
}

/** Sends what waits on this phone, one change after the other, until nobody answers. */
export async function sendKept(): Promise<void> {
  isAsked = true
  if (isSending) return
  isSending = true
  try {
    while (isAsked) {
      isAsked = false
      await sendAll()
    }
  } finally {
    isSending = false
  }
}

/** Who keeps the words of a change that was refused for good: its page may have closed long ago. */
export const onRefused = (keep: typeof rescue) => void (rescue = keep)

/** `load` brings the modules that know how to send what an earlier visit left. */
export const loadKeptCalls = (load: () => Promise<unknown>) => void (loadSenders = load)

watch(network, (isOnline) => isOnline && void sendKept())

/**
 * A call whose change stays on the phone until the back end has decided on it. Without an answer it is
 * sent again, in the order in which things were changed: soon, when the line returns, and at the next
 * start, for which `app/keptCalls` names its module. It may arrive twice when an answer was lost, so
 * `send` bears that. With `isWhole`, the data says all there is to say about `id`, or all that an earlier
 * change says, and takes the place of one that waits.
 */
export function keptCall<Data>(
  name: string,
  send: Send<Data>,
  { isWhole = false }: { isWhole?: boolean | ((now: Data, earlier: Data) => boolean) } = {},
) {
  senders.set(name, send as Send<never>)
  const keysOf = (id: Id) =>
    keptKeys().filter((key) => {
      const kept = read(key)
      return kept?.name === name && String(kept.id) === String(id)
    })

  const allOf = (id: Id) => keysOf(id).map((key) => read(key)!.data as Data)

  function put(id: Id, data: Data): string {
    const holds = typeof isWhole === 'function' ? isWhole : () => isWhole
    const earlier = keysOf(id).filter((one) => holds(data, read(one)!.data as Data))
    const key = keep({ name, id, data })
    callers.set(
      key,
      earlier.flatMap((one) => callers.get(one) ?? []),
    )
    for (const one of earlier) {
      removeStorage(one)
      callers.delete(one)
    }
    return key
  }

  function call(id: Id, data: Data): Promise<ApiResponse> {
    if (!getStorage('uid')) return answered(send(id, data)) // a guest has nothing to come back to
    const key = put(id, data)
    const answer = new Promise<ApiResponse>((done) => callers.get(key)!.push(done))
    void sendKept()
    return answer
  }

  return Object.assign(call, {
    /** Keeps a change that still grows; the call itself follows when the hand rests. */
    keep: (id: Id, data: Data) => void (getStorage('uid') && put(id, data)),
    /** What was changed last and waits on this phone. */
    waiting: (id: Id) => allOf(id).at(-1),
    /** All that waits there, in order. */
    allWaiting: allOf,
  })
}
