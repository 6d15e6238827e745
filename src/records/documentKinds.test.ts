/*
 * Holds the table of kinds against what depends on it: the app's routes, the modes that a fresh
 * install brings, and the functions that turn a kind into a page or a filed kind. A kind added
 * without its page, or a mode of an unlisted type, fails here.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { routes } from '@/app/routes'
import { documentKinds, kindOf } from './documentKinds'
import { toolRoute } from './launchTool'
import { getMappingModeComponent } from './modes'

test('every kind leads to pages of the app, and is filed as a kind', () => {
  const paths = routes.map(({ path }) => path)
  for (const name of Object.keys(documentKinds)) {
    const { page, embeds, filedAs, start } = kindOf(name)!
    const { path } = start?.({ modeId: 1, cateId: 2 }) ?? {}
    // A kind may lack embeds or a start of its own, so the gaps are dropped; the name tells which
    // kind failed.
    for (const known of [page, embeds, path].filter(Boolean)) expect(paths, name).toContain(known)
    for (const kind of Object.values(filedAs ?? {})) expect(kindOf(kind), name).toBeDefined()
  }
})

test('every way of thinking of a fresh install makes documents of a known kind', () => {
  const folder = new URL('../../server/content/modes/', import.meta.url)
  const unknown = readdirSync(folder)
    .map(
      (file) =>
        JSON.parse(readFileSync(new URL(file, folder), 'utf8')) as { pid: number; type: string },
    )
    .filter(({ pid, type }) => pid && !kindOf(type))
  // Comparing with an empty list prints the offending modes on failure.
  expect(unknown).toEqual([])
})

// The last two columns are the filed kind for the author and for an organisation. Without an entry
// in filedAs the name stays whole: "zuhe3" keeps its digit for the author but becomes "project"
// when shared.
test.each([
  ['zuhe', 'pages/think/zuhe', 'pages/think/zuhe', 'zuhe', 'project'],
  ['zuhe3', 'pages/think/zuhe', 'pages/think/zuhe', 'zuhe3', 'project'],
  ['liushui', 'pages/think/zuhe', 'pages/think/zuhe', 'zuhe', 'project'],
  ['quanjing', 'pages/think/quanjing', 'pages/think/zuhe', 'zuhe', 'quanjing'],
  ['tuopu', 'pages/think/tuopu', 'pages/think/tuopu', 'tuopu', 'tuopu'],
])('"%s" opens %s and embeds %s', (kind, page, embeds, own, shared) => {
  expect(kindOf(kind)).toMatchObject({ page, embeds })
  expect(getMappingModeComponent(true, kind)).toBe(own)
  expect(getMappingModeComponent(0, kind)).toBe(shared)
})

// "0" loses its digit and becomes empty; "constructor" would be found on a plain object, but not
// in a Map.
test('what is no document has no kind', () => {
  expect(['', '0', 'game', 'constructor'].map(kindOf)).toEqual(Array(4).fill(undefined))
})

// A flow's mode travels as cateId and its category is dropped.
test.each([
  ['flow', { path: 'pages/flow/flow', query: { cateId: 3 } }],
  ['coflow', { path: 'pages/modeIndex/homechat', query: { modeId: 3, cateId: 4 } }],
  ['tuopu', { path: 'pages/modeIndex/index', query: { modeId: 3, cateId: 4 } }],
])('the tool of a "%s" begins on its page', (type, route) => {
  expect(toolRoute({ title: '', type, modeId: 3, cateId: 4 })).toEqual(route)
})
