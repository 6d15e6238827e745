import { parseJson } from './bounds/json.ts'
import type { Db } from './db.ts'

export interface Answer {
  code: number
  msg: string
  data: unknown
}

/** Success; `Data` is what the app relies on, a type of its `backend/operations`. */
export const ok = <Data>(data: Data | null = null): Answer => ({ code: 0, msg: 'success', data })
export const refuse = (code: number, msg: string, data: unknown = null): Answer => ({
  code,
  msg,
  data,
})
/** The answer when there is nothing of that kind, also for a page past the end of a list. */
export const nothing = (msg = '暂无数据') => refuse(700, msg)

/** Thrown anywhere in an operation to end it with this answer; its transaction is rolled back. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    msg: string,
    readonly data: unknown = null,
  ) {
    super(msg)
  }
}

/** The fields of a call, which arrive as text. An absent field is not the same as an empty one. */
export class Form<Name extends string = string> {
  constructor(private readonly fields: Map<string, string>) {}

  has(name: Name): boolean {
    return this.fields.has(name)
  }

  text(name: Name, absent = ''): string {
    return this.fields.get(name) ?? absent
  }

  /** Those of these fields that were sent; a change leaves the others as they are. */
  texts(names: readonly Name[]): Record<string, string> {
    return Object.fromEntries(
      names.filter((name) => this.has(name)).map((name) => [name, this.text(name)]),
    )
  }

  /** A whole or decimal number; text that is none counts as absent. */
  number(name: Name, absent = 0): number {
    const text = this.fields.get(name)?.trim()
    const value = text ? Number(text) : Number.NaN
    return Number.isFinite(value) ? value : absent
  }

  flag(name: Name): boolean {
    const text = this.fields.get(name)
    return text === 'true' || text === '1'
  }

  /** A record or list that travels as JSON text; refuses what isn't JSON. */
  json(name: Name): unknown {
    if (!this.text(name)) return undefined
    try {
      return parseJson(this.text(name))
    } catch {
      throw new Refusal(400, `参数格式不正确：${name}`)
    }
  }

  /** An extension object: its JSON text just as it came, so that its order stays. */
  record(name: Name): string | undefined {
    const value = this.json(name)
    if (value === undefined) return undefined
    if (typeof value !== 'object' || value === null || Array.isArray(value)) {
      throw new Refusal(400, `参数格式不正确：${name}`)
    }
    return this.text(name)
  }
}

export interface User {
  id: number
  isAdmin: boolean
}

/** `Name`: the fields of the form, where the app's `backend/operations` has a type of it. */
export interface Call<Name extends string = string> {
  db: Db
  /** Where uploads lie. */
  dataDir: string
  form: Form<Name>
  /** Whose token came with the call. */
  user: User | null
  /** The user, or the refusal 2000 when nobody is logged in. */
  needUser(): User
  /** Another tenant than the app's own, when the path names one; its lists hold its records only. */
  tenant: string
  /** The header "X-Token" of administration calls; see `needRight`. */
  adminToken: string
  /** This server's address as the caller reached it, for links that leave the app. */
  origin: string
  /** Where the call comes from: limits count by it. */
  address: string
}

/** Path without its tenant segment, to what answers it; GET and POST are answered alike. */
export type Operations = Record<string, (call: Call) => Answer | Promise<Answer>>
