/*
 * Times the server without a browser: a simple read, a list page, and its own start, the last two
 * with few articles and again with 100,000. The order matters: the short list and the quick start
 * are measured before the store is filled, because they set the limits for the full one.
 */
import { callServer, logIn, openStand, people } from '../../e2e/stand'
import { fillRecords } from './fillRecords'
import { median, timed, type Figure } from './report'

const manyArticles = 100_000

/** Calls one after another, then many at once; gives the median time and the calls per second. */
async function load(url: string, path: string, fields: Record<string, string | number>) {
  const call = () => callServer(url, path, fields)
  // These first calls aren't counted, so that the warming up of the server stays out of the
  // figures.
  for (let round = 0; round < 50; round++) await call()
  const single: number[] = []
  for (let round = 0; round < 200; round++) single.push(await timed(call))
  const calls = 4000
  // Sixteen lines of 250 calls each, every line waiting for its own answer before it asks again,
  // so at most 16 calls are open at once.
  const lines = Array.from({ length: 16 }, async () => {
    for (let round = 0; round < calls / 16; round++) await call()
  })
  const all = await timed(() => Promise.all(lines))
  // 4,000 calls in 800 ms make 5,000 a second.
  return { time: median(single), perSecond: (calls / all) * 1000 }
}

export async function measure(): Promise<Figure[]> {
  const stand = await openStand({ REQUESTS_A_SECOND: '1000000' })
  try {
    const { token, uid } = await logIn(stand.url, people.first)
    const read = await load(stand.url, '/kestweb/user/detail', { token })
    const listForm = { token, uid, page: 1, pageSize: 20, orderBy: 'newer' }
    const listPath = '/kestweb/cms/news/list/v2'
    const shortList = await load(stand.url, listPath, listForm)

    await stand.kill()
    const emptyStart = await timed(() => stand.start())
    // The store is filled while the server is down, and the filling stays outside the timed start.
    await stand.kill()
    fillRecords(stand.dataDir, uid, manyArticles)
    const fullStart = await timed(() => stand.start())
    const longList = await load(stand.url, listPath, listForm)

    // Limits follow the small store: a start of 500 ms allows 500 × 1.2 + 50 = 650 ms with the
    // full one.
    return [
      { what: 'a simple read', value: read.time, unit: 'ms', limit: 5 },
      { what: '1,000 simple reads', value: 1e6 / read.perSecond, unit: 'ms', limit: 500 },
      { what: 'start with a fresh store', value: emptyStart, unit: 'ms' },
      {
        what: 'start with 100,000 articles',
        value: fullStart,
        unit: 'ms',
        limit: emptyStart * 1.2 + 50,
      },
      { what: 'a list page of a few articles', value: shortList.time, unit: 'ms' },
      {
        what: 'a list page of 100,000 articles',
        value: longList.time,
        unit: 'ms',
        limit: shortList.time + 5,
      },
    ]
  } finally {
    await stand.stop()
  }
}
