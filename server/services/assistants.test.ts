/*
 * Puts questions to the assistants through app.request and reads the streamed answers, then
 * compares them with the rows of assistantTurn. The tests share one server, one person and one
 * database, so turns pile up from test to test and need names of their own. Two tests replace
 * fetch and the AI variables to see what a model would be sent; they undo this at their end,
 * because other checks expect the server to answer without a model.
 */
import { rm } from 'node:fs/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { grantScore } from '../shop/money.ts'
import { testServer } from '../testing.ts'

const server = testServer()
const { token, uid } = server.person()
grantScore(server.db, uid, 10, '')
// Runs after each test, so no test can build on files of an earlier one, though server.db stays in
// use throughout.
afterEach(() => rm(server.dataDir, { recursive: true, force: true }))

/**
 * `headers` is spread last, so a caller can add to the defaults or replace them.
 */
const post = (path: string, body: object, headers: Record<string, string> = {}, bearer = token) =>
  server.app.request(path, {
    method: 'POST',
    body: JSON.stringify(body),
    headers: { Authorization: `Bearer ${bearer}`, ...headers },
  })

interface Event {
  event?: string
  type?: string
  answer?: string
  content?: string
  created_at?: number
  usage?: object
}
/**
 * Keeps only data lines that hold an object; event names, blank lines and a closing [DONE] would
 * break JSON.parse. The slice removes the six characters of "data: ".
 */
const eventsOf = (text: string) =>
  text
    .split('\n')
    .filter((line) => line.startsWith('data: {'))
    .map((line) => JSON.parse(line.slice(6)) as Event)
const wholeOf = (text: string) =>
  eventsOf(text)
    .map(({ answer }) => answer ?? '')
    .join('')
/**
 * The X-Turn header names the turn. Asking again under the same name is how a phone gets back to
 * an answer it lost.
 */
const ask = (turn: string, query: string, bearer?: string, conversation_id = 'c') =>
  post('/v1/chat-messages', { query, conversation_id }, { 'X-Turn': turn }, bearer)
const turns = () => server.db.prepare('SELECT id, answer FROM assistantTurn').all()

test('an answer that its phone left goes on, and is heard whole by who asks for it again', async () => {
  const first = await ask('a', '怎么开始早起？')
  const reader = first.body!.getReader()
  // One piece is read before the cancel, so the answer is under way when its listener leaves.
  await reader.read()
  await reader.cancel()
  const whole = wholeOf(await (await ask('a', '怎么开始早起？')).text())
  expect(whole).toContain('早起')
  // Even without a conversation id the turn is found by its name, and the answer reports the
  // conversation it began in.
  const later = await (await ask('a', '怎么开始早起？', token, '')).text()
  expect(wholeOf(later)).toBe(whole)
  expect(later).toContain('"conversation_id":"c"')
  // Three requests have left one row: asking again neither starts nor stores a second answer.
  expect(turns()).toEqual([{ id: 'a', answer: whole }])
  // Somebody else's turn of the same name is another one.
  const { token: other } = server.person()
  expect(wholeOf(await (await ask('a', '怎么学做饭？', other)).text())).toContain('做饭')
})

test('a stopped answer is kept as far as it went, a failed one is nowhere', async () => {
  const running = await ask('b', '怎么把房间收拾好？')
  const reader = running.body!.getReader()
  // Waiting for the first piece makes sure that there is something to stop and to keep.
  await reader.read()
  await post('/v1/chat-messages/stop', {}, { 'X-Turn': 'b' })
  // Reads the stream to its end, so that the stopped turn is looked up after the answer has
  // finished.
  while (!(await reader.read()).done);
  const [stopped] = turns().filter((row) => (row as { id: string }).id === 'b') as Event[]
  expect(stopped!.answer!.length).toBeGreaterThan(0)
  expect(stopped!.answer!.length).toBeLessThan(60)
  expect(await (await ask('c', 'otherError')).text()).toContain('服务器繁忙')
  expect(turns().some((row) => (row as { id: string }).id === 'c')).toBe(false)
})

test('what was taken back is in no later question, and only its owner takes it back', async () => {
  const heard: string[] = []
  // Stands in for the model: it records the body of each request, which shows what the model gets
  // to hear, and answers with a single piece. The address is ignored, so one value does for the
  // three variables.
  vi.stubGlobal('fetch', (_: string, { body }: { body: string }) => {
    heard.push(body)
    const answer = 'data: {"choices":[{"delta":{"content":"好的"}}]}\n\ndata: [DONE]\n\n'
    return Promise.resolve(new Response(answer))
  })
  for (const name of ['AI_BASE_URL', 'AI_API_KEY', 'AI_MODEL']) vi.stubEnv(name, 'http://model')
  // Reading the whole text lets a turn finish before the next question, whose request should
  // contain it.
  const say = async (turn: string, words: string) =>
    void (await (await ask(turn, words, token, 'talk')).text())
  await say('d1', '欠了老周二十万。')
  await say('d2', '我的情况：欠了老周二十万。怎么办？')
  const body = { conversation_id: 'talk', words: '欠了老周二十万。' }
  // Another person names the same conversation and words; d3 still carries them to the model, so
  // nothing was taken back.
  await post('/v1/chat-messages/forget', body, {}, server.person().token)
  await say('d3', '然后呢？')
  expect(heard.at(-1)).toContain('老周')
  await post('/v1/chat-messages/forget', body)
  await say('d4', '再然后呢？')
  // d1 was nothing but the words taken back, while d2 had them inside a longer question. The rest
  // of d2 must survive, so the phrase is cut out and the turn stays.
  expect(heard.at(-1)).toContain('怎么办？')
  expect(heard.at(-1)).not.toContain('老周')
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

test('the agent platform answers in its own words and sees pictures', async () => {
  const created = (await (await post('/v1/conversation/create', { bot_id: 'chat' })).json()) as {
    data: { id: string }
  }
  // With the type object_string the content is itself JSON text, hence stringified here and once
  // more with the body.
  const content = JSON.stringify([{ type: 'image', file_url: '/files/a.png' }])
  const additional_messages = [{ content, content_type: 'object_string' }]
  const path = `/v3/chat?conversation_id=${created.data.id}`
  const events = eventsOf(await (await post(path, { bot_id: 'chat', additional_messages })).text())
  // The answer arrives twice, in pieces without created_at and then whole with it; both must say
  // the same.
  const pieces = events.filter(({ type, created_at }) => type === 'answer' && !created_at)
  const whole = events.find(({ created_at }) => created_at)!
  expect(pieces.map((event) => event.content).join('')).toBe(whole.content)
  expect(events.at(-1)).toMatchObject({ status: 'completed', usage: { isShort: false } })
  const asked = server.db.prepare('SELECT question FROM assistantTurn WHERE conversation = ?')
  expect(asked.pluck().get(created.data.id)).toContain('/files/a.png')
  expect(await (await post('/v3/chat', { bot_id: 'nobody' })).json()).toMatchObject({ code: 404 })
})

test('a recording is written down by the service for speech, and kept by nobody', async () => {
  const send = async () => {
    const body = new FormData()
    body.append('file', new File(['#!AMR\n0123'], 'a.amr'))
    // No Content-Type is given: the multipart boundary is derived from the FormData. That is also
    // why `post`, which sends JSON, can't do the upload.
    const headers = { Authorization: `Bearer ${token}` }
    const sent = await server.app.request('/v1/files/upload', { method: 'POST', headers, body })
    const { id } = (await sent.json()) as { id: string }
    const inputs = { Files: { type: 'audio', upload_file_id: id } }
    const key = { 'X-Service-Key': 'transcribe' }
    return (await post('/v1/chat-messages', { inputs, query: '1' }, key)).text()
  }
  const files = () => server.db.prepare('SELECT count(*) FROM storedFile').pluck().get()
  expect(await send()).toContain('这里没有语音识别服务')
  // The recording is gone even though nothing could be made of it, and the same is checked after a
  // success below.
  expect(files()).toBe(0)

  const listened = vi.fn((_: string, init: { body: FormData }) => {
    // "#!AMR" with its line break is six bytes and "0123" four, so 10 means that the recording
    // arrived uncut.
    expect((init.body.get('file') as File).size).toBe(10)
    return Promise.resolve(Response.json({ text: '明天下雨' }))
  })
  vi.stubGlobal('fetch', listened)
  for (const name of ['AI_BASE_URL', 'AI_API_KEY', 'AI_MODEL']) vi.stubEnv(name, 'http://speech')
  expect(wholeOf(await send())).toBe('明天下雨')
  // The path for speech is appended to AI_BASE_URL.
  expect(listened.mock.calls[0]![0]).toBe('http://speech/audio/transcriptions')
  expect(files()).toBe(0)
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})
