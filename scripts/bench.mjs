// npm run bench [part ...]: how quick the app is, each figure beside its limit or a plain baseline.
import { buildApp, findBrowser, installPackages, run } from './setup.mjs'

installPackages()
buildApp()
const args = ['--import', 'tsx', 'scripts/bench/index.ts', ...process.argv.slice(2)]
process.exit(run(process.execPath, args, { BROWSER_PATH: findBrowser() }))
