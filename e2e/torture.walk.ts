/*
 * Plays two short seeded stories; each fails when tellStory throws over lost or doubled words or
 * differing phones.
 */
import { people } from './stand'
import { kinds } from './torture/kind'
import { tellStory } from './torture/story'
import { walk } from './walk'

// Longer ones: npm run torture -- --seed 7 --minutes 5
walk('two people on bad lines lose no word', { timeout: 150_000 }, async ({ stand, browser }) => {
  const kind = kinds.project!
  const mobiles = [people.first, people.second]
  // No round begins after 25 seconds; the rest of the timeout is for settling and judging.
  await tellStory(stand, browser, { seed: 1, kind, mobiles, rounds: 30, seconds: 25 })
})

walk('nor do three friends in one talk', { timeout: 150_000 }, async ({ stand, browser }) => {
  // The first one's phone makes the talk, the others open its address.
  const mobiles = [people.first, people.second, people.admin]
  const kind = kinds.together!
  await tellStory(stand, browser, { seed: 2, kind, mobiles, rounds: 30, seconds: 25 })
})
