/*
 * Calls the chat, workflow and upload routes with a bearer token and reads the replies as text.
 * Streamed replies are split into their events, while the upload answers with plain JSON. Server
 * and person are shared by all tests, so what one test uses up of this person's allowance is
 * missing in the next.
 */
import { rm } from 'node:fs/promises'
import { afterEach, expect, test } from 'vitest'
import { writeAnswer } from '../ai/demo/model.ts'
import { testServer } from '../testing.ts'

const server = testServer()
const { token } = server.person()
// Removes the stored files after each test; `force` keeps this quiet when nothing was written.
afterEach(() => rm(server.dataDir, { recursive: true, force: true }))

async function run(path: string, body: BodyInit, bearer = token) {
  const headers = { Authorization: `Bearer ${bearer}` }
  return (await server.app.request(path, { method: 'POST', body, headers })).text()
}
/**
 * Keeps the lines that carry an object and cuts off the six characters of `data: `. The closing
 * `[DONE]` is no JSON and would make the parser throw.
 */
const eventsOf = (text: string) =>
  text
    .split('\n')
    .filter((line) => line.startsWith('data: {'))
    .map((line) => JSON.parse(line.slice(6)) as Record<string, unknown>)

test('a chat streams its answer as events that name the conversation', async () => {
  const body = JSON.stringify({ inputs: {}, query: '怎么早起？', conversation_id: 'c1' })
  const text = await run('/v1/chat-messages', body)
  const events = eventsOf(text)
  expect(events[0]).toMatchObject({ event: 'message', conversation_id: 'c1' })
  // The answer arrives in pieces, which make up the whole text only when joined in order.
  const pieces = events.filter(({ event }) => event === 'message').map(({ answer }) => answer)
  expect(pieces.join('')).toBe(writeAnswer('怎么早起？'))
  expect(events.at(-1)).toMatchObject({ event: 'message_end', metadata: { usage: {} } })
  expect(text).toContain('data: [DONE]')
})

test('a workflow ends with its files, also when it has none', async () => {
  const looked = await run('/v1/workflows/run', JSON.stringify({ inputs: { imageURL: '/a.png' } }))
  expect(eventsOf(looked)).toEqual([
    { event: 'workflow_finished', data: { outputs: { files: [] } } },
  ])
  const spoken = await run('/v1/workflows/run', JSON.stringify({ inputs: { input: '你好' } }))
  // Whether there is speech depends on the machine.
  expect(spoken).toMatch(/"files":\[(\{"url":"\/files\/\w{11}\.wav"\})?\]/)
  // Twenty may speak at once and the call above was the first, so these twenty make 21 and exactly
  // one is refused. The picture call doesn't count, having no text to speak.
  const more = Array.from({ length: 20 }, () =>
    run('/v1/workflows/run', JSON.stringify({ inputs: { input: '你好' } })),
  )
  const answers = await Promise.all(more)
  expect(answers.filter((answer) => answer.includes('"code":429'))).toHaveLength(1)
})

test('files go in for those who are logged in', async () => {
  // The field must be called `file`, the name under which the route looks for it; other files are
  // skipped.
  const body = new FormData()
  body.append('file', new File(['#!AMR\n0123'], 'a.amr'))
  const answer = JSON.parse(await run('/v1/files/upload', body)) as { id: string; data: object }
  expect(answer).toMatchObject({
    code: 0,
    source_url: `/files/${answer.id}`,
    data: { id: answer.id },
  })
  // The token is checked before the form is read.
  expect(await run('/v1/files/upload', body, 'stranger')).toContain('请先登录')
})
