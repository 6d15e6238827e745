// Everything that must hold before a change lands: check, build, and the walks in a real browser.
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buildApp, findBrowser, installPackages, run } from './setup.mjs'

installPackages()
buildApp()
const browser = findBrowser()
const reports = mkdtempSync(join(tmpdir(), 'moravel-tests-'))
// With CI, a walk that failed on a busy machine is tried once more.
const env = { BROWSER_PATH: browser, CI: '1' }
let passed = 0
let failed = 0

function tests(name, args) {
  const file = join(reports, `${name}.json`)
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${file}`]
  const status = run('npx', ['vitest', 'run', ...args, ...reporters], env)
  const report = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : undefined
  passed += report?.numPassedTests ?? 0
  failed += report?.numFailedTests ?? 0
  return status === 0
}

const good = [
  run('npm', ['run', '-s', 'types']) === 0,
  run('npm', ['run', '-s', 'lint']) === 0,
  tests('unit', []),
]
good.push(tests('walks', ['--config', 'e2e/vitest.config.ts']))
rmSync(reports, { recursive: true, force: true })

console.log(`\n${passed} passed, ${failed} failed`)
process.exit(good.every(Boolean) ? 0 : 1)
