// Refuses imports that run upwards between the rooms of src/, cycles between files there and in server/,
// and what the server may not use of the app.
import { readdirSync, readFileSync, existsSync, statSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'

/**
 * The position is the rank: a file may import from its own room or a later one, so pages may use
 * ui, but ui may not use pages.
 */
const rooms = [
  'app',
  'pages',
  'components',
  'documents',
  'games',
  'creation',
  'library',
  'shop',
  'social',
  'sheets',
  'records',
  'ai',
  'session',
  'backend',
  'ui',
  'platform',
  'settings',
  'text',
]
/** What runs without a phone: the server builds on it too. */
const serverUses = ['settings', 'sheets/core', 'shop/core', 'text']
/** Of these it takes types only: what the app sends and relies on. */
const serverTypes = /\/src\/backend\/operations\//
const root = resolve(import.meta.dirname, '../src')
const files = [root, resolve(root, '../server')]
  .flatMap((dir) => readdirSync(dir, { recursive: true }).map((name) => join(dir, name)))
  .filter((file) => /\.(ts|vue)$/.test(file) && !/\.(test|d)\.ts$/.test(file))

/**
 * Group 1 holds the type keyword, group 2 the path. An import list may span lines, as [^'"] takes
 * line breaks too. `export const a = 'b'` also matches; importsOf drops it because the name starts
 * with neither . nor @/.
 */
const staticImport = /^\s*(?:import|export)\b(\s+type\b)?[^'"]*?['"]([^'"]+)['"]/gm

function targetOf(file, name) {
  const base = name.startsWith('@/') ? join(root, name.slice(2)) : resolve(dirname(file), name)
  // The bare path may be a folder, so only files count: '@/text' can end at text.ts or
  // text/index.ts. Without a hit the result is undefined, which importsOf filters out.
  return [base, `${base}.ts`, join(base, 'index.ts')].find(
    (path) => existsSync(path) && statSync(path).isFile(),
  )
}

function importsOf(file) {
  // A type import dropped here reaches neither the server check nor the graph for cycles.
  return [...readFileSync(file, 'utf8').matchAll(staticImport)]
    .filter(([, type, name]) => !(type && serverTypes.test(name)))
    .map(([, , name]) => name)
    .filter((name) => name.startsWith('.') || name.startsWith('@/'))
    .map((name) => targetOf(file, name))
    .filter(Boolean)
}

/**
 * For a server file the first part is "..", which gives -1: no room ranks below that, so the
 * upward check passes it.
 */
const roomOf = (file) => rooms.indexOf(relative(root, file).split('/')[0])
const isInApp = (file) => !relative(root, file).startsWith('..')
const serverMayUse = (file) =>
  serverUses.some((room) => relative(root, file).startsWith(`${room}/`))
const faults = readdirSync(root)
  .filter((name) => !rooms.includes(name))
  .map((name) => `unknown room: ${name} (enter it in scripts/rooms.mjs)`)
const graph = new Map()
for (const file of files) {
  const imports = importsOf(file)
  graph.set(file, imports)
  for (const target of imports) {
    if (!isInApp(file) && isInApp(target) && !serverMayUse(target))
      faults.push(`not for the server: ${relative(root, file)} imports ${relative(root, target)}`)
    if (roomOf(target) >= 0 && roomOf(target) < roomOf(file))
      faults.push(`upwards: ${relative(root, file)} imports ${relative(root, target)}`)
  }
}

const state = new Map()
function walk(file, path) {
  if (state.get(file) === 'done') return
  // Open means on the current path: coming back to B by A > B > C reports B > C > B, without A.
  if (state.get(file) === 'open') {
    const cycle = [...path.slice(path.indexOf(file)), file].map((name) => relative(root, name))
    faults.push(`cycle: ${cycle.join(' > ')}`)
    return
  }
  state.set(file, 'open')
  for (const target of graph.get(file) ?? []) walk(target, [...path, file])
  state.set(file, 'done')
}
for (const file of files) walk(file, [])

if (faults.length) {
  console.error(faults.join('\n'))
  process.exit(1)
}
