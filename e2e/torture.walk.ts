import { kinds } from './torture/kind'
import { tellStory } from './torture/story'
import { people } from './stand'
import { walk } from './walk'

// A longer one: npm run torture -- --seed 7 --minutes 5
walk('two people on bad lines lose no word', async ({ stand, browser }) => {
  const mobiles = [people.first, people.second]
  await tellStory(stand, browser, {
    seed: 1,
    kind: kinds.project!,
    mobiles,
    rounds: 30,
    seconds: 25,
  })
})
