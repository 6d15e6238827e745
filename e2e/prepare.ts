import { mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import Database from 'better-sqlite3'
import { build, type Plugin } from 'vite'
import { openStand } from './stand'

const root = resolve(import.meta.dirname, '..')

/** The files beside a source stay where they are; its settings come from the environment. */
const inPlace: Plugin = {
  name: 'in-place',
  enforce: 'pre',
  transform: (code, id) =>
    code
      .replaceAll('import.meta.dirname', JSON.stringify(dirname(id)))
      .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(id).href))
      .replaceAll('import.meta.env', 'undefined'),
}

/**
 * Each story has a server of its own. Built as one file, and with a copy of data that were filled once,
 * it starts in a fraction of the time.
 */
export default async function prepare() {
  const folder = mkdtempSync(join(tmpdir(), 'moravel-walks-'))
  const server = join(folder, 'main.js')
  await build({
    root,
    configFile: false,
    logLevel: 'error',
    plugins: [inPlace],
    build: {
      ssr: 'server/main.ts',
      outDir: folder,
      copyPublicDir: false,
      rolldownOptions: { output: { entryFileNames: 'main.js' } },
    },
  })
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'))
  process.env.WALK_SERVER = server

  const first = await openStand()
  await first.kill()
  new Database(join(first.dataDir, 'moravel.db')).close() // takes in what lies beside it
  process.env.WALK_DATA = first.dataDir
  return () => {
    for (const path of [folder, first.dataDir]) rmSync(path, { recursive: true, force: true })
  }
}
