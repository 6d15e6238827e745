// What a fresh clone needs before anything can run: packages, the built app, a browser for tests.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, lstatSync, readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs'
import { delimiter, join, resolve } from 'node:path'

export const root = resolve(import.meta.dirname, '..')

export function run(command, args, env = {}) {
  const { status } = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  })
  return status ?? 1
}

function stop(message) {
  console.error(message)
  process.exit(1)
}

/** Installs the packages of the lock file unless exactly these are there already. */
export function installPackages() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) {
    stop(`Moravel needs Node.js 20.19 or newer; this is ${process.version}.`)
  }
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .update(process.version)
    .digest('hex')
  // Linked packages belong to another checkout: installing here would empty its folder.
  const packages = join(root, 'node_modules')
  if (lstatSync(packages, { throwIfNoEntry: false })?.isSymbolicLink()) return
  const mark = join(packages, '.installed')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return
  console.log('Installing packages ...')
  if (run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error']) !== 0) {
    stop('Installing the packages failed; the lines above say why.')
  }
  writeFileSync(mark, wanted)
}

function newest(path) {
  const stat = statSync(path)
  if (!stat.isDirectory()) return stat.mtimeMs
  return Math.max(stat.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))))
}

/** Builds the app when a source is newer than the last build. */
export function buildApp() {
  const built = join(root, 'dist', 'index.html')
  const sources = ['src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json', '.env']
  const changed = sources
    .map((name) => join(root, name))
    .filter(existsSync)
    .map(newest)
  if (existsSync(built) && statSync(built).mtimeMs > Math.max(...changed)) return
  console.log('Building the app ...')
  if (run('npx', ['vite', 'build', '--logLevel', 'warn']) !== 0) stop('The build failed.')
}

// The one without windows does the same in half the time.
const browserNames = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
]

function browserOnPath() {
  if (process.env.BROWSER_PATH) return process.env.BROWSER_PATH
  for (const directory of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of browserNames) {
      if (existsSync(join(directory, name))) return join(directory, name)
    }
  }
}

/** Without a Chinese font, letters are boxes of another width, and taps miss them. */
function hasFont() {
  if (process.platform !== 'linux') return true
  return Boolean(spawnSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).stdout?.trim())
}

/** Installs packages of the system where that is possible; waits while another installation is under way. */
function installFromSystem(names) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return
  console.log(`Installing ${names.join(', ')} ...`)
  const apt = (...args) =>
    run('apt-get', ['-qq', '-o', 'DPkg::Lock::Timeout=600', ...args], {
      DEBIAN_FRONTEND: 'noninteractive',
    })
  apt('update')
  apt('install', '-y', '--no-install-recommends', ...names)
}

/** The Chromium to drive, with a Chinese font; both are installed where that is possible. */
export function findBrowser() {
  const missing = [
    ...(browserOnPath() ? [] : ['chromium-headless-shell']),
    ...(hasFont() ? [] : ['fontconfig', 'fonts-noto-cjk']),
  ]
  if (missing.length) installFromSystem(missing)
  if (!hasFont()) {
    console.warn('No Chinese font found: install one (Debian: apt-get install fonts-noto-cjk).')
  }
  return (
    browserOnPath() ??
    stop(
      'The walks need Chromium: install it (Debian: apt-get install chromium-headless-shell) or set BROWSER_PATH.',
    )
  )
}
