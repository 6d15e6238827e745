/*
 * Prepares packages and build, then hands its arguments to shot.ts and exits with its status.
 */
import { buildApp, findBrowser, installPackages, run } from './setup.mjs'

installPackages()
buildApp()
const args = ['--import', 'tsx', 'scripts/shot.ts', ...process.argv.slice(2)]
process.exit(run(process.execPath, args, { BROWSER_PATH: findBrowser() }))
