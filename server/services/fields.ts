import type { Context } from 'hono'
import { parseJson } from '../json.ts'

/** What a call sent: form fields or JSON, unchecked. */
export type Fields = Record<string, unknown>

/** Fields as a form or as JSON, whichever came. */
export async function fieldsOf(c: Context): Promise<Fields> {
  const text = await c.req.text()
  try {
    const fields = parseJson(text)
    if (typeof fields === 'object' && fields) return fields as Fields
  } catch {
    // Not JSON: a form.
  }
  return Object.fromEntries(new URLSearchParams(text))
}
