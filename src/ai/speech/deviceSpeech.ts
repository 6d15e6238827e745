// Speech that the device itself turns into text, as some browsers offer it.

interface Heard extends Event {
  results: ArrayLike<ArrayLike<{ transcript: string }>>
}
interface Recogniser extends EventTarget {
  start(): void
  stop(): void
}
interface Choice {
  langs: string[]
  processLocally: boolean
}
/** The part of the browser's recogniser that is used; its types don't name it yet. */
export interface RecogniserKind {
  new (): Recogniser
  available(choice: Choice): Promise<'unavailable' | 'downloadable' | 'downloading' | 'available'>
  install(choice: Choice): Promise<boolean>
}

const LANGUAGE = 'zh-CN'
export const onDevice: Choice = { langs: [LANGUAGE], processLocally: true }

/** Undefined where the browser has none that works without a server. */
export function deviceRecogniser(): RecogniserKind | undefined {
  const { SpeechRecognition: kind } = globalThis as { SpeechRecognition?: RecogniserKind }
  return kind && 'available' in kind && 'install' in kind ? kind : undefined
}

const TOLD = 500
/** Long speech is heard in pieces, or recognisers become slow. */
const PIECE = 150
const LAST_WORDS = 2000

/**
 * Writes down what is said from now on; `tell` gets the whole text so far. Rejects without a microphone;
 * `deaf` is called when it hears nothing more.
 */
export function hearOnDevice(kind: RecogniserKind, tell: (text: string) => void, deaf: () => void) {
  return new Promise<{ stop(): Promise<string> }>((ready, refuse) => {
    let said = ''
    let piece = ''
    let told = ''
    let isOver = false
    let ended = () => {}
    let engine: Recogniser

    function tellAll() {
      const text = said + piece
      if (text !== told) tell((told = text))
    }
    const follow = setInterval(() => {
      tellAll()
      if (piece.length > PIECE) engine.stop()
    }, TOLD)

    function end() {
      isOver = true
      clearInterval(follow)
      tellAll()
      ended()
    }
    function begin() {
      engine = Object.assign(new kind(), {
        lang: LANGUAGE,
        continuous: true,
        interimResults: true,
        processLocally: true,
      })
      engine.addEventListener('start', () => ready({ stop }))
      engine.addEventListener('result', (event) => {
        piece = Array.from((event as Heard).results, (result) => result[0]?.transcript ?? '').join(
          '',
        )
      })
      engine.addEventListener('error', (event) => {
        const { error } = event as Event & { error?: string }
        // After a silence it is begun anew; anything else would go on for ever.
        if (error === 'no-speech' || error === 'aborted') return
        end()
        refuse(new Error(error))
        deaf()
      })
      engine.addEventListener('end', () => {
        said += piece
        piece = ''
        if (isOver) ended()
        else begin()
      })
      engine.start()
    }
    async function stop() {
      if (!isOver) {
        const last = new Promise<void>((done) => {
          ended = done
          setTimeout(done, LAST_WORDS)
        })
        isOver = true
        clearInterval(follow)
        engine.stop()
        await last
        tellAll() // the last words come after the end
      }
      return said + piece
    }
    begin()
  })
}
