// Installs, builds and serves; a second start only serves.
import { buildApp, installPackages } from './setup.mjs'

installPackages()
buildApp()
// In this very process, so that whoever ends it ends the server.
const { register } = await import('tsx/esm/api')
register()
await import('../server/main.ts')
