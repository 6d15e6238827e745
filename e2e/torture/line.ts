import {
  Agent,
  createServer,
  request as ask,
  type IncomingMessage,
  type ServerResponse,
} from 'node:http'
import type { AddressInfo } from 'node:net'

/**
 * What a phone's line does: carry everything, take its time, carry questions but lose answers, connect
 * and never answer, or be gone.
 */
export type Weather = 'good' | 'slow' | 'lossy' | 'silent' | 'cut'
export const badWeather: readonly Weather[] = ['slow', 'lossy', 'silent', 'cut']

/** Something that was sent to the server. */
export interface Written {
  readonly at: number
  /** The new contents, by the name of their place. */
  readonly cells: ReadonlyMap<string, string>
  /** The code of the answer, or that the phone got none. */
  readonly outcome: string
}

/** What a record says, short: its text, and whether it is gone. */
function shortly(version: unknown, content: string): string {
  try {
    const record = JSON.parse(content) as { data?: string; isuse?: boolean; unseen?: string }
    const { data = content, isuse, unseen } = record
    const notes = (isuse === false ? 'GONE ' : '') + (unseen ? `over unseen ${unseen} ` : '')
    return `v${Number(version)} ${notes}${data}`
  } catch {
    return content
  }
}

/** A change of one text, or of several as a list. */
function cellsOf(fields: URLSearchParams): Written['cells'] {
  const content = fields.get('content') ?? ''
  const k = fields.get('k')
  if (k) return new Map([[k, shortly(fields.get('version'), content)]])
  try {
    const list = JSON.parse(content) as { k: string; version: number; content: string }[]
    return new Map(list.map((cell) => [cell.k, shortly(cell.version, cell.content)]))
  } catch {
    return new Map([[fields.get('id') ?? '', content]])
  }
}

export interface Line {
  url: string
  weather: Weather
  turn(weather: Weather): void
  /** What was written over the line. */
  readonly writes: readonly Written[]
  close(): Promise<void>
}

const sleep = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

async function bodyOf(message: IncomingMessage): Promise<Buffer> {
  const parts: Buffer[] = []
  for await (const part of message) parts.push(part as Buffer)
  return Buffer.concat(parts)
}

/** Stands between one phone and the server. Its address stays, whatever becomes of either. */
export async function openLine(server: string, random: () => number): Promise<Line> {
  const agent = new Agent({ keepAlive: true })
  const writes: Written[] = []
  let weather: Weather = 'good'
  // Asked anew after each wait.
  const is = (...kinds: Weather[]) => kinds.includes(weather)
  let turned: (() => void)[] = []

  const send = (request: IncomingMessage, body: Buffer) =>
    new Promise<{ answer: IncomingMessage; body: Buffer }>((done, fail) => {
      const { method, headers, url = '/' } = request
      const onward = ask(new URL(url, server), { method, headers, agent }, (answer) => {
        bodyOf(answer).then((content) => done({ answer, body: content }), fail)
      })
      onward.on('error', fail)
      onward.end(body)
    })

  /** What the server said; nothing when it didn't get through to the phone. */
  async function carry(request: IncomingMessage, response: ServerResponse, body: Buffer) {
    if (is('silent')) await new Promise<void>((done) => turned.push(done))
    if (is('cut')) return undefined
    if (is('slow')) await sleep(random() * 1500)
    const back = await send(request, body)
    if (is('slow')) await sleep(random() * 1500)
    if (is('cut', 'silent') || (is('lossy') && random() < 0.6)) return undefined
    response.writeHead(back.answer.statusCode ?? 502, back.answer.headers)
    response.end(back.body)
    return back.body.toString()
  }

  async function pass(request: IncomingMessage, response: ServerResponse) {
    const at = Date.now()
    const body = await bodyOf(request)
    const answer = await carry(request, response, body).catch(() => undefined)
    if (answer === undefined) response.destroy()
    if (request.method !== 'POST') return
    const code = /^{"code":(\d+)/.exec(answer ?? '')?.[1] ?? 'no answer'
    writes.push({ at, cells: cellsOf(new URLSearchParams(body.toString())), outcome: code })
  }

  const door = createServer((request, response) => void pass(request, response).catch(() => {}))
  await new Promise<void>((done) => door.listen(0, '127.0.0.1', done))

  const line: Line = {
    url: `http://localhost:${(door.address() as AddressInfo).port}`,
    writes,
    get weather() {
      return weather
    },
    turn(next) {
      weather = next
      turned.forEach((wake) => wake())
      turned = []
      if (next === 'cut') door.closeAllConnections()
    },
    async close() {
      line.turn('cut')
      agent.destroy()
      await new Promise((done) => door.close(done))
    },
  }
  return line
}
