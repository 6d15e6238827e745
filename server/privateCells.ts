import { parseJson } from './json.ts'
import { othersRuns, replaceRuns, type PrivateRun } from '../src/text/privateText.ts'

/** The text in a cell's record, and the record with another text in its place. */
function textOf(content: string) {
  // Most cells hold no private text, and reading their JSON would cost more than this look. JSON may
  // write any sign as an escape.
  if (!/(<|\\u003c)(s[\s>\\]|\\)/i.test(content)) return undefined
  try {
    const record = parseJson(content) as { data?: unknown } | null
    if (typeof record?.data !== 'string') return undefined
    return { html: record.data, with: (data: string) => JSON.stringify({ ...record, data }) }
  } catch {
    return undefined
  }
}

/** A cell's record with nothing written in it. */
export function withoutText(content: string): string {
  try {
    return JSON.stringify({ ...(parseJson(content) as object), data: '' })
  } catch {
    return content // no cell that the app wrote
  }
}

/** A cell's record as `uid` may read it: of what others keep private only the author is left. */
export function veiled(content: string, uid: number, owner: number | null): string {
  const text = textOf(content)
  const runs = text ? othersRuns(text.html, String(uid), String(owner)) : []
  if (!text || !runs.length) return content
  const star = ({ author }: { author: string }) => `<s data-author="${author || owner}">*</s>`
  return text.with(replaceRuns(text.html, runs, star))
}

/**
 * What `uid` writes over a cell, with others' private texts back in their places. Undefined when one of
 * them would be lost: nobody can change what they can't read. What is marked as theirs and isn't was
 * copied here, and belongs to who wrote it: else nobody could change it any more.
 */
export function unveiled(
  written: string,
  stored: string | undefined,
  uid: number,
  owner: number | null,
): string | undefined {
  const before = stored === undefined ? undefined : textOf(stored)
  const kept = before ? othersRuns(before.html, String(uid), String(owner)) : []
  const text = textOf(written)
  const places = text ? othersRuns(text.html, String(uid), String(owner)) : []
  if (!before || !kept.length) {
    const own = ({ start, end }: PrivateRun) =>
      text!.html.slice(start, end).replace(/^<s[^>]*>/i, `<s data-author="${uid}">`)
    return places.length ? text!.with(replaceRuns(text!.html, places, own)) : written
  }
  if (!text || places.length !== kept.length) return undefined
  const back = (_: unknown, index: number) =>
    before.html.slice(kept[index]!.start, kept[index]!.end)
  return text.with(replaceRuns(text.html, places, back))
}
