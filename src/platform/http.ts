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
}

export interface HttpAnswer {
  status: number
  headers: Headers
  /** The parsed JSON, or the text when it isn't JSON. */
  data: unknown
}

export class NoAnswer extends Error {
  override name = 'NoAnswer'
}

function fields(form: NonNullable<HttpOptions['form']>): URLSearchParams {
  const body = new URLSearchParams()
  for (const [name, value] of Object.entries(form)) {
    if (value !== undefined) body.set(name, value === null ? '' : String(value))
  }
  return body
}

/** `fetch` with the app's forms and time-out; rejects with `NoAnswer` when nobody answered. */
export async function fetchAnswer(url: string, options: HttpOptions = {}): Promise<Response> {
  const { form, json, timeout = 60_000, signal, body } = options
  const method = options.method ?? (form || json !== undefined || body ? 'POST' : 'GET')
  const headers = new Headers(options.headers)
  let address = url
  let content = body
  if (form && (method === 'GET' || method === 'HEAD')) {
    const query = fields(form).toString()
    if (query) address += (url.includes('?') ? '&' : '?') + query
  } else if (form) {
    content = fields(form)
  } else if (json !== undefined) {
    content = JSON.stringify(json)
    if (!headers.has('content-type')) headers.set('content-type', 'application/json')
  }
  const limit = AbortSignal.timeout(timeout)
  try {
    return await fetch(address, {
      method,
      headers,
      body: content,
      signal: signal ? AbortSignal.any([signal, limit]) : limit,
    })
  } catch (error) {
    throw new NoAnswer(limit.aborted ? 'timeout' : 'no answer', { cause: error })
  }
}

/** Asks a server. Whatever the status, its body is the answer. */
export async function http(url: string, options: HttpOptions = {}): Promise<HttpAnswer> {
  const response = await fetchAnswer(url, options)
  const text = await response.text().catch((error: unknown) => {
    throw new NoAnswer('the answer broke off', { cause: error })
  })
  let data: unknown = text
  try {
    data = JSON.parse(text)
  } catch {
    // not JSON: the text is the answer
  }
  return { status: response.status, headers: response.headers, data }
}
