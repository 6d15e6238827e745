// Turns speech into text on a recognition server, while somebody is still speaking.

/** The part of a web socket that is used. */
export type SpeechSocket = Pick<WebSocket, 'send' | 'close' | 'readyState' | 'addEventListener'>

export interface Hearing {
  /** Sound as it comes: 16 bit, one channel, 16000 Hz. */
  take(samples: Int16Array): void
  /** Gives the whole text, once the last words are there too. */
  stop(): Promise<string>
}

const FRAME = 960
const OPEN = 1
const CONNECTING = 10_000
const PAUSE = 1000
const ATTEMPTS = 5
const LAST_WORDS = 2000
/** Half a minute that is said before the line stands; older sound goes. */
const HELD = 16_000 * 2 * 30

const begin = {
  mode: '2pass',
  chunk_size: [5, 10, 5],
  chunk_interval: 10,
  wav_name: 'app',
  is_speaking: true,
  itn: false,
  hotwords: '',
}
const end = {
  mode: '2pass',
  chunk_size: '5, 10, 5',
  chunk_interval: 10,
  wav_name: 'mic',
  is_speaking: false,
}

/**
 * `tell` gets the whole text so far, the uncertain words of the moment at its end; `deaf` is called when
 * the server can't be reached any more.
 */
export function hearThrough(
  connect: () => SpeechSocket,
  tell: (text: string) => void,
  deaf: () => void,
): Hearing {
  let socket: SpeechSocket | undefined
  let text = ''
  let uncertain = ''
  let held = new Uint8Array()
  let failures = 0
  let isOver = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let finished: (() => void) | undefined

  function sendSound(bytes: Uint8Array) {
    for (let at = 0; at < bytes.length; at += FRAME) socket!.send(bytes.slice(at, at + FRAME))
  }

  function read(data: unknown) {
    let result: { mode?: string; text?: string }
    try {
      result = JSON.parse(String(data)) as typeof result
    } catch {
      return
    }
    // Each of these goes on where the last one ended, until the whole sentence comes again, corrected.
    if (result.mode === '2pass-online' && result.text) tell(text + (uncertain += result.text))
    if (result.mode !== '2pass-offline') return
    uncertain = ''
    text += result.text ?? ''
    tell(text)
    finished?.()
  }

  function lost(from: SpeechSocket | undefined) {
    if (isOver || from !== socket) return
    clearTimeout(timer)
    socket = undefined
    // Nobody will make them certain any more.
    text += uncertain
    uncertain = ''
    if (++failures > ATTEMPTS) return deaf()
    timer = setTimeout(open, PAUSE)
  }

  function open() {
    let opened: SpeechSocket
    try {
      opened = socket = connect()
    } catch {
      return lost(socket)
    }
    timer = setTimeout(() => {
      opened.close()
      lost(opened)
    }, CONNECTING)
    opened.addEventListener('open', () => {
      clearTimeout(timer)
      if (isOver || opened !== socket) return opened.close()
      failures = 0
      opened.send(JSON.stringify(begin))
      sendSound(held)
      held = new Uint8Array()
    })
    opened.addEventListener('message', (event) => read((event as MessageEvent).data))
    // A line that breaks later only closes.
    for (const end of ['error', 'close']) opened.addEventListener(end, () => lost(opened))
  }
  open()

  return {
    take(samples) {
      const bytes = new Uint8Array(samples.buffer, samples.byteOffset, samples.byteLength)
      if (socket?.readyState === OPEN) return sendSound(bytes)
      const both = new Uint8Array(held.length + bytes.length)
      both.set(held)
      both.set(bytes, held.length)
      held = both.slice(-HELD)
    },
    async stop() {
      if (isOver) return text
      isOver = true
      clearTimeout(timer)
      if (socket?.readyState === OPEN) {
        socket.send(JSON.stringify(end))
        await new Promise<void>((done) => {
          finished = done
          setTimeout(done, LAST_WORDS)
        })
      }
      socket?.close()
      return text
    },
  }
}
