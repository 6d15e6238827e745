// The sources run as they are, in a worker too.
import { register } from 'tsx/esm/api'

register()
await import('./worker.ts')
