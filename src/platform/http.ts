import { hearTime } from '@/text/dates'
import { patience } from '@/text/patience'

export interface HttpOptions {
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE' | 'HEAD'
  headers?: Record<string, string>
  /** Goes into the query for GET, else into the body as a form. Undefined values are left out. */
  form?: Record<string, string | number | boolean | null | undefined>
  /** Goes into the body as JSON. */
  json?: unknown
  /** Goes into the body as it is, such as a FormData with files. */
  body?: BodyInit
  timeout?: number
  signal?: AbortSignal
  /** The request outlives the page; for the last words of one that closes, up to 64 KB. */
  keepalive?: boolean
}

export interface HttpAnswer {
  status: number
  headers: Headers
  /** The parsed JSON, or the text when it isn't JSON. */
  data: unknown
}

/** The address as a secure page can fetch it: nothing else is let through there. */
export const asSecure = (url: string) =>
  location.protocol === 'https:' ? url.replace(/^http:/, 'https:') : url

/** Nobody answered. Its message can be shown as it is. */
export class NoAnswer extends Error {
  override name = 'NoAnswer'
  constructor(
    readonly reason: 'timeout' | 'aborted' | 'no answer',
    options?: ErrorOptions,
  ) {
    super('网络不通，请稍后再试', options)
  }
}

function fields(form: NonNullable<HttpOptions['form']>): URLSearchParams {
  const body = new URLSearchParams()
  for (const [name, value] of Object.entries(form)) {
    if (value !== undefined) body.set(name, value === null ? '' : String(value))
  }
  return body
}

/** A small form sent while the page hides: it still arrives when the page closes with that. */
const isLastWords = (body: unknown) =>
  globalThis.document?.visibilityState === 'hidden' &&
  body instanceof URLSearchParams &&
  body.toString().length < 60_000

/** Sends the request; the time-out ends when `take` has what it wants from the answer. */
async function call<T>(
  url: string,
  { form, json, timeout = 60_000, signal, ...options }: HttpOptions,
  take: (response: Response) => T | Promise<T>,
): Promise<T> {
  const method = options.method ?? (form || json !== undefined || options.body ? 'POST' : 'GET')
  const headers = new Headers(options.headers)
  let address = url
  let { body } = options
  if (form && (method === 'GET' || method === 'HEAD')) {
    const query = fields(form).toString()
    if (query) address += (url.includes('?') ? '&' : '?') + query
  } else if (form) {
    body = fields(form)
  } else if (json !== undefined) {
    body = JSON.stringify(json)
    if (!headers.has('content-type')) headers.set('content-type', 'application/json')
  }

  const stop = new AbortController()
  const heard = patience(timeout, () => stop.abort())
  if (signal?.aborted) stop.abort()
  signal?.addEventListener('abort', () => stop.abort(), { once: true })
  const asked = Date.now()
  try {
    const answer = await fetch(address, {
      method,
      headers,
      body,
      keepalive: options.keepalive ?? isLastWords(body),
      signal: stop.signal,
    })
    // Others may come out of a store, days old.
    if (method === 'POST') hearTime(answer.headers.get('date'), asked)
    return await take(answer)
  } catch (error) {
    const reason = signal?.aborted ? 'aborted' : stop.signal.aborted ? 'timeout' : 'no answer'
    throw new NoAnswer(reason, { cause: error })
  } finally {
    heard()
  }
}

/** The bare answer, for those who read it while it comes. Only its beginning has a time-out. */
export function fetchAnswer(url: string, options: HttpOptions = {}): Promise<Response> {
  return call(url, options, (response) => response)
}

/** Asks a server. Whatever the status, its body is the answer. */
export function http(url: string, options: HttpOptions = {}): Promise<HttpAnswer> {
  return call(url, options, async (response) => {
    const text = await response.text()
    let data: unknown = text
    try {
      data = JSON.parse(text)
    } catch {
      // not JSON: the text is the answer
    }
    return { status: response.status, headers: response.headers, data }
  })
}
