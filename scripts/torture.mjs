// npm run torture [-- --seed 7 --minutes 5]: people write one document over bad lines; no word may be lost.
import { buildApp, findBrowser, installPackages, run } from './setup.mjs'

installPackages()
buildApp()
const args = ['--import', 'tsx', 'e2e/torture/main.ts', ...process.argv.slice(2)]
process.exit(run(process.execPath, args, { BROWSER_PATH: findBrowser() }))
