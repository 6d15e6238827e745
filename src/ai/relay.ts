import { http } from '@/platform/http'
import { RELAY_BASE_URL, RELAY_SOCKET_URL } from '@/settings/settings'

export interface RelayOptions {
  /** Address of the relay's web socket. */
  websocket?: string
  /** Address of its plain requests; streamed ones hand it on. */
  baseUri?: string
  /** Key and account the relay is to use with the model service. */
  apiKey?: string
  organization?: string
  /** Ends the answer early. */
  signal?: AbortSignal
}

export interface RelayMessage {
  role: 'system' | 'user' | 'assistant'
  content: string
}

export interface ChatRequest {
  messages: RelayMessage[]
  uid?: string
  /** The paid order of this answer. */
  orderId?: number
  /** This may have been asked before: how many letters of the answer are known. */
  heard?: number
  subMain?: string
  user?: string
  model?: string
  stream?: boolean
}

/** A piece of the answer, or "ReachMaxLen", "ReachMaxOutput" or "otherError". */
export interface Chunk {
  message?: string
}

/** An answer that the relay has accepted; each slot holds one callback. */
export class StreamedResponse {
  #pipe?: (chunk: Chunk) => void
  #done?: (result: unknown) => void
  #failed?: (reason: string) => void

  pipe(callback: (chunk: Chunk) => void) {
    this.#pipe = callback
    return this
  }
  done(callback: (result: unknown) => void) {
    this.#done = callback
    return this
  }
  /** The line ended before the answer did. */
  failed(callback: (reason: string) => void) {
    this.#failed = callback
    return this
  }
  sending = (chunk: Chunk) => this.#pipe?.(chunk)
  finish = (result: unknown) => this.#done?.(result)
  fail = (reason: string) => this.#failed?.(reason)
}

/** The relay itself said no, in its own words; any other failure is one of the line. */
export class RelayRefusal extends Error {
  override name = 'RelayRefusal'
}

interface Frame {
  command?: string
  data?: Chunk & { isKept?: boolean }
}

function readFrame(text: unknown): Frame {
  try {
    return (JSON.parse(String(text)) as Frame | null) ?? {}
  } catch {
    return {}
  }
}

/** How long the relay may take before its first frame. */
const FIRST_FRAME = 300_000
/** Phones cut the lines of an app that isn't in front, and those of a network that they leave. */
const PAUSES = [0, 1000, 3000, 10_000, 20_000]
/** A line that a phone took into another network may be dead without an end: after this silence it is left. */
const SILENCE = 15_000
/** The relay keeps the answer for whoever leaves with this. */
const COMES_BACK = 4000
const CUT = '链接已断开'

const helpConfig: RelayOptions = { websocket: RELAY_SOCKET_URL, baseUri: RELAY_BASE_URL }

function validate(data: object, fields: string[]) {
  for (const field of fields) {
    const value = (data as Record<string, unknown>)[field]
    if (value === undefined || value === null || value === '') {
      throw new Error(`参数${field}不能为空`)
    }
  }
}

/** Sends one request on a socket of its own; resolves as soon as the relay has accepted it. */
async function stream(
  method: string,
  endpoint: string,
  data: object,
  options: RelayOptions = {},
): Promise<StreamedResponse> {
  validate({ method }, ['method'])
  validate({ endpoint }, ['endpoint'])
  const { websocket, baseUri, apiKey, organization, signal } = { ...helpConfig, ...options }
  if (!websocket) throw new Error('未配置websocket地址')
  if (signal?.aborted) throw new Error(CUT)

  return new Promise((accept, refuse) => {
    const response = new StreamedResponse()
    let socket: WebSocket
    let timer: ReturnType<typeof setTimeout> | undefined
    let isOver = false
    /** The relay keeps the answer for a line that takes it up again. */
    let isKept = false
    let heard = 0
    let tries = 0

    // A promise settles once: after the acceptance only the response hears of a broken line.
    const end = (error: Error) => {
      if (isOver) return
      isOver = true
      clearTimeout(timer)
      signal?.removeEventListener('abort', stop)
      socket.close()
      refuse(error)
      response.fail(error.message)
    }
    const stop = () => end(new Error(CUT))
    signal?.addEventListener('abort', stop, { once: true })

    function connect() {
      const line = (socket = new WebSocket(websocket!))
      const lose = () => {
        if (isOver || line !== socket) return
        clearTimeout(timer)
        const pause = isKept ? PAUSES[tries++] : undefined
        if (pause === undefined) stop()
        else timer = setTimeout(connect, pause)
      }
      const leave = () => {
        line.close(COMES_BACK)
        lose()
      }
      if (isKept) timer = setTimeout(leave, SILENCE)
      line.addEventListener('open', () => {
        if (!isKept) timer = setTimeout(() => line.close(), FIRST_FRAME)
        const asked = isKept ? { ...data, heard } : data
        const frame = { endpoint, data: asked, options: { apiKey, organization, baseUri } }
        setTimeout(() => !isOver && line.send(JSON.stringify(frame)))
      })
      line.addEventListener('message', (event) => {
        if (isOver || line !== socket) return
        clearTimeout(timer)
        const { command, data: answer } = readFrame(event.data)
        if (command === 'received') {
          isKept = !!answer?.isKept
          accept(response)
        } else if (command === 'sending') {
          heard += answer?.message?.length ?? 0
          response.sending(answer ?? {})
        } else if (command === 'error') {
          end(isKept ? new Error(CUT) : new RelayRefusal(answer?.message || CUT))
        } else if (command === 'done') {
          isOver = true
          signal?.removeEventListener('abort', stop)
          response.finish(answer)
          line.close()
        }
        if (isOver || !isKept) return
        tries = 0
        timer = setTimeout(leave, SILENCE)
      })
      line.addEventListener('error', (event) => {
        if (isKept) return
        end(new Error((event as Event & { message?: string }).message || 'websocket链接失败'))
      })
      line.addEventListener('close', lose)
    }
    connect()
  })
}

/** A plain request; resolves with the body of the answer. */
async function request<T>(
  method: 'GET' | 'POST',
  endpoint: string,
  data?: object,
  options: RelayOptions = {},
): Promise<T> {
  const { baseUri, apiKey, organization, signal } = { ...helpConfig, ...options }
  const headers: Record<string, string> = {}
  if (apiKey) headers.Authorization = `Bearer ${apiKey}`
  if (organization) headers['OpenAI-Organization'] = organization
  // Pictures take their time.
  const sent = { method, headers, json: data, signal, timeout: FIRST_FRAME }
  const answer = await http(`${baseUri}${endpoint}`, sent)
  const body = answer.data as (T & { error?: { message?: string } }) | null
  if (answer.status >= 400)
    throw new Error(body?.error?.message || `服务器出错（${answer.status}）`)
  return body as T
}

const streamed =
  (endpoint: string, fixed: object) =>
  async (data: ChatRequest, options?: RelayOptions): Promise<StreamedResponse> => {
    validate(data, ['messages'])
    return stream('POST', endpoint, { stream: true, ...fixed, ...data }, options)
  }

/** The ways to stream an answer. Stored steps and sheets choose one by its name. */
const streams = {
  createChatCompletionStreamed: streamed('/chat/completions2', { model: 'deepseek-v3.2' }),
  createChatCompletionStreamed1: streamed('/chat/completions1', { model: 'gpt-4o-mini' }),
  createChatCompletionStreamed2: streamed('/chat/completions5', {
    model: 'doubao-seed-2-0-mini-260215',
  }),
  createChatCompletionStreamed_doubao_seed1: streamed('/chat/completions5', {
    model: 'doubao-seed-1-6-thinking-250615',
  }),
  createChatCompletionStreamed_doubao_seed_nothinking: streamed('/chat/completions5', {
    model: 'doubao-seed-1-6-250615',
    thinking: { type: 'disabled' },
  }),
}

export type StreamName = keyof typeof streams
export const isStreamName = (name: string): name is StreamName => Object.hasOwn(streams, name)

interface Completion {
  choices: { text?: string; message?: { content: string } }[]
}
export interface AiPicture {
  b64_json?: string
  url?: string
}

const userMessage = (content: string): RelayMessage[] => [{ role: 'user', content }]

/** The app's client of the AI relay. */
export const helper = {
  ...streams,
  validate,
  stream,
  request,

  setDefaultOptions: (options: RelayOptions) => void Object.assign(helpConfig, options),

  chatStreamed: (text: string, params: Partial<ChatRequest> = {}, options?: RelayOptions) =>
    streams.createChatCompletionStreamed({ ...params, messages: userMessage(text) }, options),

  models: (options?: RelayOptions) => request('GET', '/models', undefined, options),

  async model(name: string, options?: RelayOptions) {
    validate({ model: name }, ['model'])
    return request('GET', `/models/${encodeURIComponent(name)}`, undefined, options)
  },

  async createCompletion(data: object, options?: RelayOptions) {
    validate(data, ['model'])
    return request<Completion>('POST', '/completions', data, options)
  },

  async createChatCompletion(data: object, options?: RelayOptions) {
    validate(data, ['model', 'messages'])
    return request<Completion>('POST', '/chat/completions', data, options)
  },

  async completion(prompt: string, params: { model?: string } = {}, options?: RelayOptions) {
    const data = { ...params, prompt, model: params.model || 'text-davinci-003' }
    return (await helper.createCompletion(data, options)).choices[0]?.text ?? ''
  },

  async chat(text: string, params: object = {}, options?: RelayOptions) {
    const data = { ...params, model: 'moonshot-v1-8k', messages: userMessage(text) }
    return (await helper.createChatCompletion(data, options)).choices[0]?.message?.content ?? ''
  },

  async createImage(prompt: string, params: object = {}, options?: RelayOptions) {
    validate({ prompt }, ['prompt'])
    const data = { prompt, response_format: 'b64_json', size: '256x256', ...params }
    return request<{ data: AiPicture[] }>('POST', '/images/generations', data, options)
  },

  async image(prompt: string, params?: object, options?: RelayOptions): Promise<AiPicture> {
    const picture = (await helper.createImage(prompt, params, options)).data?.[0]
    if (!picture) throw new Error('没有收到图片')
    return picture
  },
}
