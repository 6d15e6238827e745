/*
 * Runs `hearThrough` against fake sockets and a fake clock, so that pauses and time limits pass
 * without waiting. Each connection leaves a line in `lines`, on which a test plays the server by
 * telling events and reads back what was sent. The `mode` of a message decides whether its words
 * are certain, uncertain or ignored.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hearThrough, type SpeechSocket } from './hearing'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function server() {
  const lines: {
    sent: (string | number)[]
    isClosed: boolean
    tell: (type: string, data?: object) => void
  }[] = []
  const connect = () => {
    const events = new EventTarget()
    const line = {
      sent: [] as (string | number)[],
      isClosed: false,
      tell(type: string, data?: object) {
        // Set before the event goes out: `stop` sends its last message and waits for an answer
        // only while `readyState` is 1.
        if (type === 'open') socket.readyState = 1
        events.dispatchEvent(new MessageEvent(type, data && { data: JSON.stringify(data) }))
      },
    }
    const socket = {
      readyState: 0,
      send: (data: string | Uint8Array) =>
        line.sent.push(typeof data === 'string' ? data : data.length),
      close: () => (line.isClosed = true),
      addEventListener: events.addEventListener.bind(events),
    }
    lines.push(line)
    return socket as unknown as SpeechSocket
  }
  return { lines, connect }
}

test('sound goes out in frames, also what was said before the line stood, and the last words count', async () => {
  const { lines, connect } = server()
  const told: string[] = []
  const hearing = hearThrough(
    connect,
    (text) => told.push(text),
    () => {},
  )
  hearing.take(new Int16Array(1000))
  const [line] = lines
  line!.tell('open')
  // 1000 samples of 16 bit are 2000 bytes, cut into 960 + 960 + 80; the entry skipped is the
  // opening JSON message.
  expect(line!.sent.slice(1)).toEqual([960, 960, 80])
  line!.tell('message', { mode: '2pass-offline', text: '你好' })
  line!.tell('message', { mode: '2pass-online', text: '世' })
  line!.tell('message', { mode: '2pass-online', text: '界' })
  line!.tell('message', { mode: 'offline', text: '别的' })
  expect(told).toEqual(['你好', '你好世', '你好世界'])
  const whole = hearing.stop()
  expect(JSON.parse(String(line!.sent.at(-1)))).toMatchObject({ is_speaking: false })
  // The corrected sentence takes the place of the uncertain 世界 and lets `stop` finish before its
  // two seconds are up.
  line!.tell('message', { mode: '2pass-offline', text: '世界。' })
  expect(await whole).toBe('你好世界。')
  expect(line!.isClosed).toBe(true)
})

test('a line that breaks is taken up again, and no word that was seen goes', async () => {
  const { lines, connect } = server()
  const told: string[] = []
  hearThrough(
    connect,
    (text) => told.push(text),
    () => {},
  )
  lines[0]!.tell('open')
  lines[0]!.tell('message', { mode: '2pass-online', text: '进隧道' })
  lines[0]!.tell('close')
  // A lost line is tried again after one second.
  await vi.advanceTimersByTimeAsync(1000)
  lines[1]!.tell('open')
  lines[1]!.tell('message', { mode: '2pass-online', text: '出来了' })
  expect(told.at(-1)).toBe('进隧道出来了')
})

test('a server that never answers is tried six times, and none after the end', async () => {
  const { lines, connect } = server()
  const deaf = vi.fn()
  const hearing = hearThrough(connect, () => {}, deaf)
  await vi.advanceTimersByTimeAsync(100_000)
  // Six attempts of 10 s with five pauses of 1 s between them make 65 s, well inside the 100 s.
  expect(deaf).toHaveBeenCalledTimes(1)
  expect(lines).toHaveLength(6)
  expect(lines.every(({ isClosed }) => isClosed)).toBe(true)
  expect(await hearing.stop()).toBe('')
})
