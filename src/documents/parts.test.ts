/*
 * Checks how stored text is split at its separator and joined again. Many cases write back what
 * they read, because the text must survive the round trip. The readers for panoramas and albums
 * build on the plain one, and the last cases decide which texts count as new or as documents.
 */
import { expect, it } from 'vitest'
import { categoryIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { isDocument, isNewDocument, readAlbum, readPanorama, readParts, writeParts } from './parts'

const values = (text: string) =>
  readParts(text).map((part) => ('value' in part ? part.value : part))

it('keeps whatever people type, its own separator and quotes too', () => {
  const all = [[{ biaoti: 'a||||b "c" &lt; <b>' }], [], '', 567].map((value) => ({ value }))
  const text = writeParts(all)
  // Three joins make four pieces; a fifth would mean that the separator typed into the first value
  // was written as it stands.
  expect(text.split('||||')).toHaveLength(4)
  expect(readParts(text)).toEqual(all)
})

it('reads what older editors wrote, and one group alone', () => {
  // The first value arrives cut in two: `[{"a":"x` doesn't parse, so the reader joins the next
  // piece to it and tries again.
  expect(values('[{"a":"x||||y"}]||||[]||||567')).toEqual([[{ a: 'x||||y' }], [], 567])
  expect(values('<p>[{&quot;a&quot;:1}]||||567</p>')).toEqual([[{ a: 1 }], 567])
  expect(values('[{"a":1}]')).toEqual([[{ a: 1 }]])
})

it('leaves what nobody can read in its place', () => {
  const text = '[{"a":1}]||||[{"b":||||||||[{"c":3}]'
  // Joining more pieces to `[{"b":` never parses either, so it gives up just one piece and the
  // last list is still read.
  expect(values(text)).toEqual([[{ a: 1 }], { text: '[{"b":' }, { text: '' }, [{ c: 3 }]])
  expect(writeParts(readParts(text))).toBe(text)
})

it('the sheets of a panorama tell which group they are', () => {
  const layers = '[{"type":"dan","jilu":[]}]'
  const decisions = '[{"biaoti":"lsid type","jilu":[]}]'
  const written = (text: string) => writeParts(readPanorama(text))
  // A group with grids goes second, a missing one becomes `[]`, and 567 stays behind both.
  for (const [text, whole] of [
    [layers, `[]||||${layers}`],
    [`||||${layers}`, `[]||||${layers}`],
    [decisions, `${decisions}||||[]`],
    [`${layers}||||${decisions}`, `${decisions}||||${layers}`],
    [`${decisions}||||[]`, `${decisions}||||[]`],
    [`${layers}||||${layers}`, `${layers}||||${layers}`],
  ])
    expect(written(`${text}||||567`)).toBe(`${whole}||||567`)
})

it('an empty first part is no group of an album', () => {
  const text = '||||[{"a":1}]||||567'
  const group = { value: [{ a: 1 }] }
  expect(writeParts(readAlbum(`[]${text}`))).toBe(`[]${text}`)
  expect(readAlbum(`[]${text}`).filter((part) => 'value' in part)).toEqual([group, { value: 567 }])
})

it('a panorama whose tables were all deleted is no new one', () => {
  const text = '[]||||[]||||567'
  // Both texts are under 100 characters; for `quanjing` the separator shows that it was stored
  // before.
  expect(['quanjing', 'zuhe'].map((kind) => isNewDocument(text, kind))).toEqual([false, true])
  expect(isNewDocument(' ', 'quanjing')).toBe(true)
})

it.each([
  ['a document without words', 'zuhe,300113,0,0', ' ', categoryIds.thinking, true],
  ['a note', '', '只写给自己', categoryIds.thinking, false],
  ['an evening that has just begun', '', ' ', globalData.gameCID.monopolyRecords, false],
])('a link may only begin what is a document: %s', (_, audio, content, categoryId, is) => {
  expect(isDocument({ audio, content, categoryId })).toBe(is)
})
