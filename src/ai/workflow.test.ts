/*
 * Runs image2Audio against a faked fetch that answers by the key in the Authorization header, so
 * each case decides what the look-up and the making workflow return. The same run checks the
 * resulting address, the order of the keys used and the inputs sent with them.
 */
import { expect, it, vi } from 'vitest'

vi.stubEnv('VITE_WORKFLOW_BASE_URL', 'https://flows.test')
vi.stubEnv('VITE_QUERY_IMAGE_AUDIO_KEY', 'look-up')
vi.stubEnv('VITE_IMAGE_AUDIO_KEY', 'make')
/**
 * A static import would be hoisted above the stubs, and whatever the modules read from the
 * environment while loading would miss them.
 */
const { image2Audio } = await import('./workflow')

const picture = 'https://files.test/card.png'
const finished = (files: unknown) =>
  `event: ping\n\ndata: {"event":"node_started"}\n\ndata: ${JSON.stringify({
    event: 'workflow_finished',
    data: { outputs: { files } },
  })}\n\n`

// In the last case null files and a data line of broken JSON both count as no files, so the result
// is undefined.
it.each([
  {
    name: 'a stored description is found, and none is made',
    flows: { 'look-up': finished([{ audio_url: '/stored.mp3' }]) },
    sound: 'https://flows.test/stored.mp3',
    asked: ['look-up'],
  },
  {
    name: 'without one it is made',
    flows: { 'look-up': finished([]), make: finished([{ url: 'https://cdn.test/new.mp3' }]) },
    sound: 'https://cdn.test/new.mp3',
    asked: ['look-up', 'make'],
  },
  {
    name: 'a look-up that fails finds nothing',
    flows: { make: finished([{ url: '/new.mp3' }]) },
    sound: 'https://flows.test/new.mp3',
    asked: ['look-up', 'make'],
  },
  {
    name: 'nobody looks at pictures',
    flows: { 'look-up': finished(null), make: 'data: {"event":"error"\n' },
    sound: undefined,
    asked: ['look-up', 'make'],
  },
])('$name', async ({ flows, sound, asked }) => {
  const requests: { key: string; inputs: object }[] = []
  vi.stubGlobal('fetch', (url: string, { headers, body }: RequestInit) => {
    expect(url).toBe('https://flows.test/v1/workflows/run')
    const key = new Headers(headers).get('Authorization')!.replace('Bearer ', '')
    requests.push({ key, ...(JSON.parse(String(body)) as { inputs: object }) })
    // A key without a flow rejects like a lost connection; image2Audio turns that into an empty
    // list.
    const text = (flows as Record<string, string>)[key]
    return text === undefined
      ? Promise.reject(new TypeError('offline'))
      : Promise.resolve(new Response(text, { headers: { 'Content-Type': 'text/event-stream' } }))
  })
  expect(await image2Audio(picture)).toBe(sound)
  expect(requests.map(({ key }) => key)).toEqual(asked)
  const imageURLFile = { type: 'image', transfer_method: 'remote_url', url: picture }
  const inputs = [{ imageURL: picture }, { imageURL: picture, imageURLFile }]
  // With one key asked, only the look-up inputs are compared.
  expect(requests.map((one) => one.inputs)).toEqual(inputs.slice(0, asked.length))
})
