import diff from 'fast-diff'
import { extractTextFromHTML, isBlankHtml } from '@/text/html'
import { shortHash } from '@/text/ids'
import { isPlaceholder, keepBlanks, plainBlanks } from './cellHtml'
import { holdsLine, nestTags } from './nestTags'

/** True when all words of `part` stand together in `html`. Pictures are never taken for known. */
export const holdsText = (html: string, part: string) =>
  !/<(img|video|audio)\b/i.test(part) &&
  extractTextFromHTML(html).includes(extractTextFromHTML(part))

/** So many texts of a cell leave a trace: others may write on for long before a lost line is back. */
const TRACES = 20
/** Private texts leave none that could tell them. */
const HIDDEN = '-'

const traceOf = (html: string) => (/<s[\s>]/i.test(html) ? HIDDEN : shortHash(html))

/** The traces in a cell after another text took the place of `html`. */
export const leaveTrace = (html: string, earlier = '') =>
  [traceOf(html), ...earlier.split(' ')].slice(0, TRACES).join(' ').trim()

/** Which of these texts stood in a cell last, as far as its traces tell. */
export function lastOf(texts: readonly string[], earlier = ''): string | undefined {
  const known = new Map(texts.map((text) => [traceOf(text), text]))
  if (known.has(HIDDEN)) return undefined
  const trace = earlier.split(' ').find((one) => known.has(one))
  return trace === undefined ? undefined : known.get(trace)
}

/** One stretch of a text that became another. */
interface Splice {
  readonly from: number
  readonly to: number
  readonly put: string
}

const isLetter = (sign = '') => /\w/.test(sign)

/** How far two texts are the same, counted in whole tags, words and signs. */
function sameStart(one: string, other: string): number {
  let at = 0
  while (at < one.length && one[at] === other[at]) at++
  const isInWord = isLetter(one[at]) || isLetter(other[at])
  const open = isInWord ? /(<[^>]*|&\w*|\w+)$/ : /(<[^>]*|&\w*)$/
  return open.exec(one.slice(0, at))?.index ?? at
}

function spliceOf(before: string, after: string): Splice {
  const from = sameStart(before, after)
  let to = before.length
  let end = after.length
  while (to > from && end > from && before[to - 1] === after[end - 1]) {
    to--
    end--
  }
  const isInWord = isLetter(before[to - 1]) || isLetter(after[end - 1])
  const open = isInWord ? /^[^<>]*>|^\w+;?/ : /^[^<>]*>|^\w*;/
  const cut = open.exec(before.slice(to))?.[0].length ?? 0
  return { from, to: to + cut, put: after.slice(from, end + cut) }
}

/** Items that came to stand side by side belong to one list. */
const joinLists = (html: string) =>
  html
    .replace(/<(ol|ul)><\/\1>/g, '')
    .replace(/<\/(ol|ul)>(<\1>)?(?=<li)/g, '')
    .replace(/<\/li><(ol|ul)>(?=<li)/g, '</li>')

const linesOf = (html: string): string[] =>
  html.match(/.*?(?:<\/p>|<\/[ou]l>|<\/li>(?!<\/[ou]l>))|.+$/gs) ?? ['']

/** Fewer signs may be the same by chance. */
const SAME = 4

/** The paragraph or item in a line, without the ends of a list around it. */
const itemOf = (line: string) =>
  /^(?:<[ou]l\b[^>]*>)?(<(p|li)\b[^>]*>.*<\/\2>)/s.exec(line)?.[1] ?? ''

/** Of a whole paragraph or item two signs are enough. */
const isKnownAgain = (line: string) => extractTextFromHTML(itemOf(line)).length > 1

/** Two texts for the same place one after the other; the lines that they share stand there once. */
export function bothTexts(theirs: string, mine: string): string {
  const [one, other] = [linesOf(theirs), linesOf(mine)]
  const isSame = (at: number) => one.at(at) !== undefined && one.at(at) === other.at(at)
  let start = 0
  while (isSame(start)) start++
  let end = 0
  while (end < Math.min(one.length, other.length) - start && isSame(-1 - end)) end++
  const [first, second] = [one, other].map((lines) => lines.slice(start, lines.length - end)) as [
    string[],
    string[],
  ]
  // Between the ends only lines that say something count as shared.
  const named = (lines: readonly string[], whose: string) =>
    lines.map((line, at) => (isKnownAgain(line) ? line : `${whose} ${at}`))
  const same = samePieces(named(first, 'theirs'), named(second, 'mine'))
  foldMoved(first, second, same)
  const both = [one.slice(0, start)]
  let [here, there] = [0, 0]
  for (const [at, place] of same) {
    both.push(first.slice(here, at), second.slice(there, place + 1))
    ;[here, there] = [at + 1, place + 1]
  }
  both.push(first.slice(here), second.slice(there), one.slice(one.length - end))
  return nestTags(joinLists(both.flat().join('')))
}

/** The longer sentences of a line, by which it is known again. */
const sentencesOf = (line: string) =>
  isKnownAgain(line)
    ? piecesOf(line)
        .map(wordsOf)
        .filter((sentence) => extractTextFromHTML(sentence).length >= SAME)
    : []

/** Lines that stand at another place in the other text, or have grown there, go into those. */
function foldMoved(theirs: string[], mine: string[], same: ReadonlyMap<number, number>) {
  const places = new Map(
    theirs.flatMap((line, at) =>
      same.has(at) ? [] : sentencesOf(line).map((sentence) => [sentence, at] as const),
    ),
  )
  const known = new Set(same.values())
  mine.forEach((line, at) => {
    if (known.has(at)) return
    const place = sentencesOf(line)
      .map((sentence) => places.get(sentence))
      .find((one) => one !== undefined)
    if (place === undefined) return
    const [other, own] = [itemOf(theirs[place]!), itemOf(line)]
    const woven = weaveTexts(other, own)
    if (woven === undefined) return
    theirs[place] = theirs[place]!.replace(other, () => woven)
    mine[at] = line.replace(own, '')
  })
}

/** Pairs of lines that are compared at most. */
const LONGEST = 1_000_000

/** The pieces that two texts have in common, as many as possible in the same order, by their places. */
function samePieces(before: readonly string[], after: readonly string[]): Map<number, number> {
  // A whole book would take minutes: nothing in it counts as the same.
  if (before.length * after.length > LONGEST) return new Map()
  // How many two ends have in common, from each pair of places on.
  const common = before.map(() => after.map(() => 0))
  const shared = (one: number, other: number) => common[one]?.[other] ?? 0
  for (let one = before.length - 1; one >= 0; one--) {
    for (let other = after.length - 1; other >= 0; other--) {
      common[one]![other] =
        before[one] === after[other]
          ? shared(one + 1, other + 1) + 1
          : Math.max(shared(one + 1, other), shared(one, other + 1))
    }
  }
  const same = new Map<number, number>()
  for (let one = 0, other = 0; one < before.length && other < after.length;) {
    if (before[one] === after[other]) same.set(one++, other++)
    else if (shared(one + 1, other) >= shared(one, other + 1)) one++
    else other++
  }
  return same
}

/** Finds where a line of one text begins in what became of it, when that is clear. */
function placesIn(before: readonly string[], after: readonly string[]) {
  const same = samePieces(before, after)
  return (at: number): number | undefined => {
    if (at === before.length) return after.length
    const previous = same.get(at - 1)
    return same.get(at) ?? (previous === undefined ? undefined : previous + 1)
  }
}

const piece = /<[^>]*>|&\w+;|[<&]|(?:[^<&\s\p{P}\w]*\w+|[^<&\s\p{P}\w]+)?(?:(?!&)[\s\p{P}])*/gu
/** Tags, and words or parts of sentences with the sign that ends them. */
const piecesOf = (html: string) => (html.match(piece) ?? []).filter(Boolean)

/** A sentence is the same one when another sign ends it, as it does once somebody writes on. */
const wordsOf = (piece: string) => piece.replace(/[\s\p{P}]+$/u, '') || piece

/**
 * What two texts say at one place. Where that is the whole of a paragraph or an item on both sides, it
 * stays two of them.
 */
function sideBySide(before: string, theirs: string, mine: string, after: string): string {
  const start = /<(p|li)\b[^>]*>$/.exec(before)
  const isLine = start && after === `</${start[1]}>`
  if (!isLine || isBlankHtml(theirs) || isBlankHtml(mine)) return theirs + mine
  return theirs + after + start[0] + mine
}

/** Puts what only stands in `mine` into the other text; its lines must be known there. */
function weaveInto(theirs: string, mine: string): string | undefined {
  const [one, other] = [piecesOf(theirs), piecesOf(mine)]
  const same = samePieces(other.map(wordsOf), one.map(wordsOf))
  const isOwn = (at: number) => !same.has(at)
  if (other.some((piece, at) => isOwn(at) && holdsLine(piece))) return undefined
  const shared = other.filter((_, at) => !isOwn(at)).join('')
  if (extractTextFromHTML(shared).length < SAME) return undefined
  const places = new Set(same.values())
  const elsewhere = one.filter((_, at) => !places.has(at)).map(wordsOf)
  /** It stands in the other text too, before or behind what both share. */
  function isMoved(piece: string): boolean {
    const isLong = extractTextFromHTML(piece).length >= SAME
    const at = isLong ? elsewhere.indexOf(wordsOf(piece)) : -1
    if (at >= 0) elsewhere.splice(at, 1)
    return at >= 0
  }
  let [woven, own, next] = ['', '', 0]
  other.forEach((piece, at) => {
    const place = same.get(at)
    if (place === undefined) return void (own += isMoved(piece) ? '' : piece)
    const known = one[place]!
    woven += sideBySide(woven, one.slice(next, place).join(''), own, known)
    woven += known.length > piece.length ? known : piece
    ;[own, next] = ['', place + 1]
  })
  return woven + one.slice(next).join('') + own
}

const weaveParts = (theirs: string, mine: string) =>
  weaveInto(theirs, mine) ?? weaveInto(mine, theirs)

/**
 * All that stands in two texts, with what they have in common once. Undefined when they hardly have
 * anything in common, or are built in different ways.
 */
export function weaveTexts(theirs: string, mine: string): string | undefined {
  const woven = weaveParts(theirs, mine)
  return woven && nestTags(woven)
}

const lengthOf = ({ from, to, put }: Splice) => to - from + put.length

/** Comparing longer stretches letter by letter would hold up the screen: they count as changed as a whole. */
const LONGEST_STRETCH = 4000

/** Texts for the comparison, in which each tag, word and sign is one letter; and the way back. */
function inLetters(texts: readonly [string, string]) {
  const names = new Map<string, string>()
  const pieces: string[] = []
  const letterOf = (piece: string) => {
    if (piece.length === 1 && !/[\uE000-\uF8FF]/.test(piece)) return piece
    if (!names.has(piece)) names.set(piece, String.fromCharCode(0xe000 + pieces.push(piece) - 1))
    return names.get(piece)!
  }
  const [one, other] = texts.map((text) => text.replace(/<[^>]*>|&\w+;|\w+|[^]/gu, letterOf))
  const read = (text: string) =>
    text.replace(/[\uE000-\uF8FF]/g, (letter) => pieces[letter.charCodeAt(0) - 0xe000]!)
  return { one: one!, other: other!, read }
}

/** What stands whole between two additions stayed there, however short it is. */
function keptBetween(change: diff.Diff, at: number, changes: readonly diff.Diff[]): diff.Diff[] {
  const [kind, letters] = change
  const [before, after] = [changes[at - 1], changes[at + 1]]
  if (kind === diff.DELETE && after?.[0] === diff.INSERT && after[1].includes(letters)) return []
  const start =
    kind === diff.INSERT && before?.[0] === diff.DELETE ? letters.indexOf(before[1]) : -1
  if (start < 0) return [change]
  const kept = before![1]
  return [
    [diff.INSERT, letters.slice(0, start)],
    [diff.EQUAL, kept],
    [diff.INSERT, letters.slice(start + kept.length)],
  ]
}

/** Who types goes on behind what stands there: what may stand before a word or behind the same one stands behind it. */
function behindSame(before: string, { from, to, put }: Splice, end: number): Splice {
  let moved = 0
  for (const [word] of from === to ? put.matchAll(/\w+|[^]/gu) : []) {
    const next = from + moved + word.length
    const isSame = next <= end && before.startsWith(word, from + moved) && !/[<&]/.test(word)
    if (!isSame || (isLetter(word) && isLetter(before[next]))) break
    moved += word.length
  }
  return { from: from + moved, to: to + moved, put: put.slice(moved) + put.slice(0, moved) }
}

/** All stretches of a text that became others, in whole tags, words and signs. */
function splicesOf(before: string, after: string): Splice[] {
  const whole = spliceOf(before, after)
  if (lengthOf(whole) > LONGEST_STRETCH) return [whole]
  const { one, other, read } = inLetters([before.slice(whole.from, whole.to), whole.put])
  const splices: Splice[] = []
  let at = whole.from
  let last: Splice | undefined
  // The clean-up leaves no chance letters between two ways to say the same.
  for (const [kind, letters] of diff(one, other, undefined, true).flatMap(keptBetween)) {
    const text = read(letters)
    const to = kind === diff.INSERT ? at : at + text.length
    if (kind === diff.EQUAL) last = undefined
    else {
      if (last) splices.pop()
      const put = (last?.put ?? '') + (kind === diff.INSERT ? text : '')
      splices.push((last = { from: last?.from ?? at, to, put }))
    }
    at = to
  }
  return splices.map((splice, place) =>
    behindSame(before, splice, splices[place + 1]?.from ?? before.length),
  )
}

/** True when a text, such as a half-typed number, only stands there as the beginning of others. */
function isInNumber(html: string, part: string): boolean {
  const text = extractTextFromHTML(part)
  const behind = extractTextFromHTML(html).split(text).slice(1)
  return isLetter(text.at(-1)) && behind.every((rest) => isLetter(rest[0]))
}

/**
 * True when `html` grew from `after`: what that has more than `before` is still there, or its lines stand
 * elsewhere. A letter or two may do so within other words by chance.
 */
export function holdsAdded(html: string, before: string, after: string): boolean {
  // Where the stretches that it has more lie in `after`. Others may write on at the end of a line.
  let moved = 0
  const added = splicesOf(before, after)
    .map(({ from, to, put }) => {
      const start = from + moved
      moved += put.length - (to - from)
      return { from: start, to: start + put.replace(/(<\/\w+>){1,2}$/, '').length, put }
    })
    .filter(({ put }) => !isBlankHtml(put))
  if (!added.length) return false
  const isWhole = (splice: Splice) =>
    added.every(({ from, to }) => splice.to <= from || splice.from >= to)
  const lines = new Set(linesOf(html))
  const isKnown = (line: string) =>
    lines.has(line) ||
    isBlankHtml(line) ||
    (extractTextFromHTML(line).length > 2 && holdsText(html, line) && !isInNumber(html, line))
  return (
    splicesOf(after, html).every(isWhole) || added.every(({ put }) => linesOf(put).every(isKnown))
  )
}

/** Made when two texts first meet: that takes longer than a page may wait for it. */
let cutter: Intl.Segmenter | undefined

/** How surely what was put behind a text goes on with its last word: a number always does. */
function nearness(text: string, put: string): 0 | 1 | 2 {
  const before = /[\p{L}\p{N}]*$/u.exec(text.slice(-8))?.[0]
  if (!before) return 0
  if (isLetter(put[0])) return 2
  if (!('Segmenter' in Intl)) return 0 // older phones don't know the words of a language
  cutter ??= new Intl.Segmenter('zh', { granularity: 'word' })
  const words = [...cutter.segment(before + put.slice(0, 8))]
  return words.some(({ index }) => index === before.length) ? 0 : 1
}

/**
 * What both put behind a text: they may have it from each other, or from a third phone. Undefined when
 * both put a number behind the same word.
 */
function bothPut(text: string, theirs: string, mine: string): string | undefined {
  if ([theirs, mine].every((put) => holdsLine(put) && nestTags(put) === put))
    return bothTexts(theirs, mine)
  const woven = weaveParts(theirs, mine)
  if (woven !== undefined) return woven
  const endsLine = (put: string) => /^<\/(p|li)>/.test(put)
  if (endsLine(theirs) && !endsLine(mine)) return mine + theirs
  const [other, own] = [nearness(text, theirs), nearness(text, mine)]
  if (own > other) return mine + theirs
  return own === 2 ? undefined : theirs + mine
}

/** The changes of both to a few lines, unless they changed the same words. */
export function mergeLines(before: string, theirs: string, mine: string): string | undefined {
  if (theirs === before || theirs === mine) return mine
  if (mine === before) return theirs
  const splices = [...splicesOf(before, theirs), ...splicesOf(before, mine)].toSorted(
    (one, other) => one.from - other.from || one.to - other.to,
  )
  let merged = ''
  let at = 0
  let last: Splice | undefined
  for (const next of splices) {
    const { from, to, put } = next
    const isBeside = last?.from === from && last.to === to
    const first = isBeside ? last!.put : ''
    last = next
    if (isBeside && first === put) continue
    if (from < at) return undefined
    merged = merged.slice(0, merged.length - first.length) + before.slice(at, from)
    const both = first ? bothPut(merged, first, put) : put
    if (both === undefined) return undefined
    merged += both
    at = to
  }
  return merged + before.slice(at)
}

/** What a template says has no paragraph yet. */
const asLines = (html: string) => plainBlanks(isPlaceholder(html) ? `<p>${html}</p>` : html)

/** The one of these texts that another is nearest to: it grew from there. */
export function sourceOf(html: string, texts: readonly string[]): string {
  // What lies the same between two changes doesn't count: else the oldest text seems the nearest.
  const changed = (text: string) =>
    splicesOf(text, html).reduce((sum, splice) => sum + lengthOf(splice), 0)
  return texts.reduce((best, one) => (changed(one) < changed(best) ? one : best))
}

/**
 * What two people made of the same text, with the changes of both; where they meet theirs come first,
 * unless only mine go on with a word. `sources` are the texts that theirs may have grown from. Undefined
 * when both changed the same words.
 */
export function mergeTexts(
  sources: readonly string[],
  ...both: readonly [theirs: string, mine: string]
): string | undefined {
  const [theirs, mine] = both.map(asLines) as [string, string]
  const before = sourceOf(theirs, sources.map(asLines))
  if (isBlankHtml(before)) return keepBlanks(bothTexts(theirs, mine))
  const known = linesOf(before)
  const lines = [known, linesOf(theirs), linesOf(mine)]
  const places = lines.map((list) => placesIn(known, list))
  // Line by line, as far as it is clear which belong together.
  let merged = ''
  let start = [0, 0, 0]
  for (let at = 1; at <= known.length; at++) {
    const end = places.map((place) => place(at))
    if (end.includes(undefined)) continue
    const part = (text: number) => lines[text]?.slice(start[text], end[text]).join('') ?? ''
    const piece = mergeLines(part(0), part(1), part(2))
    if (piece === undefined) return undefined
    merged += piece
    start = end as number[]
  }
  return keepBlanks(nestTags(merged))
}

/** True when all signs of a text stand in another one, in their order. */
function isWithin(part: string, whole: string): boolean {
  const signs = [...extractTextFromHTML(part)]
  let at = 0
  for (const sign of extractTextFromHTML(whole)) if (sign === signs[at]) at++
  return at === signs.length
}

/** What somebody gets who wants to keep both: joined where that leaves nothing out, else one after the other. */
export function keepBoth(theirs: string, mine: string, from = ''): string {
  const [one, other] = [asLines(theirs), asLines(mine)]
  const woven = weaveTexts(one, other)
  if (woven !== undefined) return keepBlanks(woven)
  const both = keepBlanks(bothTexts(one, other))
  const joined = mergeTexts([from], one, other)
  const isWhole = joined !== undefined && [one, other].every((text) => isWithin(text, joined))
  // Where paragraphs moved, the longer one says some of them twice.
  return isWhole && joined.length <= both.length ? joined : both
}
