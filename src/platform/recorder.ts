import soundTap from './soundTap.js?url&no-inline'

/** Turns the microphone's samples into 16 bit at 16000 Hz, across any number of pieces. */
export function createResampler(inputRate: number, outputRate = 16_000) {
  const step = inputRate / outputRate
  let next = 0 // where the next output sample lies, counted from the start of the coming piece
  let last = 0

  return (input: Float32Array): Int16Array => {
    const output: number[] = []
    for (; next < input.length; next += step) {
      const index = Math.floor(next)
      // Steps above one average what lies between, or high tones would come back as noise.
      let value: number
      if (step > 1) {
        const from = Math.max(0, Math.floor(next - step + 1))
        let sum = 0
        for (let at = from; at <= index; at++) sum += input[at]!
        value = sum / (index - from + 1)
      } else {
        const before = index > 0 ? input[index - 1]! : last
        value = before + (input[index]! - before) * (next - index)
      }
      const limited = Math.max(-1, Math.min(1, value))
      output.push(Math.round(limited * (limited < 0 ? 0x8000 : 0x7fff)))
    }
    next -= input.length
    last = input.at(-1) ?? last
    return Int16Array.from(output)
  }
}

export interface Recording<T> {
  /** Ends the recording and lets go of the microphone; asked twice it answers the same. */
  stop(): Promise<T>
}
/** A recording whose beginning can be had before it ends. */
export interface FileRecording extends Recording<File> {
  soFar(): File
}

/** Rejects when the person or the phone refuses; `taken` is called when a call or the person takes it away. */
async function openMicrophone(taken?: () => void): Promise<MediaStream> {
  if (!navigator.mediaDevices) throw new Error('no microphone on this page')
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true },
  })
  if (taken) stream.getTracks().forEach((track) => track.addEventListener('ended', taken))
  return stream
}

const closeMicrophone = (stream: MediaStream) => stream.getTracks().forEach((track) => track.stop())

/** A quarter of a second, in whole pieces of 30 ms, as recognition servers take them. */
const HANDED = 8 * 480

/** Collects small pieces of sound into larger ones; `rest` hands over what is left. */
export function collectSound(hand: (samples: Int16Array) => void, size = HANDED) {
  let held: number[] = []
  return {
    add(samples: Int16Array) {
      held.push(...samples)
      while (held.length >= size) hand(Int16Array.from(held.splice(0, size)))
    },
    rest() {
      if (held.length) hand(Int16Array.from(held))
      held = []
    },
  }
}

/** Hands over sound a few times a second while it is recorded: 16 bit, one channel, 16000 Hz. */
export async function recordPcm(
  onPcm: (samples: Int16Array) => void,
  taken: () => void,
): Promise<Recording<void>> {
  const stream = await openMicrophone(taken)
  const context = new AudioContext()
  const sound = collectSound(onPcm)
  const release = async () => {
    closeMicrophone(stream)
    sound.rest()
    if (context.state !== 'closed') await context.close()
  }
  try {
    await context.audioWorklet.addModule(soundTap)
    const tap = new AudioWorkletNode(context, 'tap', { numberOfOutputs: 0 })
    const resample = createResampler(context.sampleRate)
    tap.port.addEventListener('message', ({ data }: MessageEvent<Float32Array>) => {
      sound.add(resample(data))
    })
    tap.port.start()
    context.createMediaStreamSource(stream).connect(tap)
  } catch (error) {
    await release()
    throw error
  }
  return { stop: release }
}

/** A sound file from an open microphone, in whatever form the phone writes. */
function fileFrom(stream: MediaStream, name: string): FileRecording {
  const pieces: Blob[] = []
  const recorder = new MediaRecorder(stream)
  recorder.start(1000)
  recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data))
  const soFar = () => {
    const type = recorder.mimeType || 'audio/webm'
    const ending = /mp4|aac/.test(type) ? 'm4a' : /ogg/.test(type) ? 'ogg' : 'webm'
    return new File(pieces, `${name}.${ending}`, { type })
  }
  const ended = new Promise<File>((resolve) => {
    recorder.addEventListener('stop', () => resolve(soFar()))
  })
  return {
    soFar,
    stop() {
      if (recorder.state !== 'inactive') recorder.stop()
      return ended
    },
  }
}

/** Opens the microphone for a recording, and lets go of it with that, or when it doesn't begin. */
async function recordWith<Made extends Recording<unknown>>(
  begin: (stream: MediaStream) => Made,
  taken?: () => void,
): Promise<Made> {
  const stream = await openMicrophone(taken)
  try {
    const recording = begin(stream)
    const stop = () => recording.stop().finally(() => closeMicrophone(stream))
    return { ...recording, stop }
  } catch (error) {
    closeMicrophone(stream)
    throw error
  }
}

/** Records a sound file. */
export const recordFile = (name = 'record') => recordWith((stream) => fileFrom(stream, name))

/** Hands over a sound file every so many ms, and what is left at the end. */
export const recordPieces = (length: number, take: (file: File) => void, taken: () => void) =>
  recordWith((stream): Recording<void> => {
    let piece = fileFrom(stream, 'piece')
    const timer = setInterval(() => {
      const last = piece
      piece = fileFrom(stream, 'piece')
      void last.stop().then(take)
    }, length)
    return {
      async stop() {
        clearInterval(timer)
        take(await piece.stop())
      },
    }
  }, taken)
