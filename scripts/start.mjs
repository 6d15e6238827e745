// Installs, builds and serves; a second start only serves.
import { buildApp, installPackages, run } from './setup.mjs'

installPackages()
buildApp()
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => {})
process.exit(run(process.execPath, ['--import', 'tsx', 'server/main.ts']))
