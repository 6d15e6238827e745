import type { Context } from 'hono'
import { formFields } from '../bounds/fieldLengths.ts'
import { parseJson } from '../bounds/json.ts'
import { inTurn } from '../bounds/limits.ts'
import { addressOf } from '../bounds/origin.ts'

/** What a call sent: form fields or JSON, unchecked. */
export type Fields = Record<string, unknown>

/** Fields as a form or as JSON, whichever came. Reading them takes its time, too. */
export async function fieldsOf(c: Context): Promise<Fields> {
  const text = await c.req.text()
  return inTurn(addressOf(c), () => read(text))
}

function read(text: string): Fields {
  try {
    const fields = parseJson(text)
    if (typeof fields === 'object' && fields) return fields as Fields
  } catch {
    // Not JSON: a form.
  }
  return Object.fromEntries(formFields(text))
}
