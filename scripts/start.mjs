// Installs, builds and serves; a second start only serves.
import { existsSync } from 'node:fs'
import { buildApp, installPackages } from './setup.mjs'

installPackages()
buildApp()
// The build reads its settings from there too: the server must know the same services.
if (existsSync('.env')) process.loadEnvFile()
// In this very process, so that whoever ends it ends the server.
const { register } = await import('tsx/esm/api')
register()
await import('../server/main.ts')

// A stopped `npm start` ends its shell but not what runs in it: a forgotten server would hold the port.
if (process.env.npm_lifecycle_event === 'start') {
  const shell = process.ppid
  setInterval(() => process.ppid !== shell && process.exit(), 500).unref()
}
