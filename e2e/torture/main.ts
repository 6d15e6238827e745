// npm run torture: stories one after the other until the time is up, each with a seed of its own.
import { parseArgs } from 'node:util'
import { openBrowser, openStand, people } from '../stand'
import { kinds } from './kind'
import { tellStory } from './story'

const { values } = parseArgs({
  options: {
    seed: { type: 'string', default: '1' },
    minutes: { type: 'string', default: '5' },
    kind: { type: 'string', default: 'project' },
    /** Whose phones: by default one each; "first,second,first" gives the first person a second one. */
    phones: { type: 'string' },
    rounds: { type: 'string', default: '60' },
  },
})
const kind = kinds[values.kind]
if (!kind) throw new Error(`There is no kind "${values.kind}": ${Object.keys(kinds).join(', ')}`)
const phones = values.phones ?? kind.phones ?? 'first,second'
const mobiles = phones.split(',').map((name) => people[name as keyof typeof people])

const end = Date.now() + Number(values.minutes) * 60_000
const browser = await openBrowser()
let failed = 0
for (let seed = Number(values.seed); ; seed++) {
  const stand = await openStand()
  try {
    const rounds = Number(values.rounds)
    const { typed, ...fates } = await tellStory(stand, browser, {
      seed,
      kind,
      mobiles,
      rounds,
      seconds: 300,
    })
    const rest = Object.entries(fates).map(([name, count]) => `${count} ${name}`)
    console.log(`Story ${seed}: ${typed} words, none lost (${rest.join(', ')})`)
  } catch (error) {
    failed++
    console.error(error instanceof Error ? error.message : error)
  }
  await stand.stop()
  if (Date.now() > end) break
}
await browser.close()
console.log(failed ? `${failed} stories failed` : 'No word was lost.')
process.exit(failed ? 1 : 0)
