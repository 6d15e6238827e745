/*
 * Answers chat calls in two wire formats, one under /v1/chat-messages and one under /v3/chat. Each
 * chat route turns its request into a Question, and the shared stream function opens a talk for it
 * and relays the talk's pieces as server-sent events, while the route supplies the wording of
 * those events. A conversation id comes from the client or is drawn at random; the turn names a
 * single answer, and the stop route finds it by user and turn. A request for the transcriber
 * leaves this path early and gets its text in one piece.
 */
import { randomUUID } from 'node:crypto'
import type { Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { streamSSE, type SSEStreamingApi } from 'hono/streaming'
import { follow, forgetWords, stopTalk, talkOf, type Question } from '../ai/assistants.ts'
import { transcribe, TRANSCRIBER } from '../ai/transcription.ts'
import type { Server } from '../db.ts'
import { refuse, Refusal } from '../operation.ts'
import { userOfToken } from '../people/access.ts'
import { fieldsOf, type Fields } from './fields.ts'
import { configuredModel } from './relay.ts'

/** The phone sends its login, or the agent token that it got for it; keys of real services stay here. */
export function needBearer({ db }: Server, c: Context): number {
  // The prefix is optional: a bare token passes unchanged, and a missing header becomes an empty
  // token.
  const token = c.req.header('Authorization')?.replace(/^Bearer /, '') ?? ''
  const user = userOfToken(db, token) ?? userOfToken(db, token, 'agent')
  if (!user) throw new Refusal(2000, '请先登录')
  return user.id
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')
/**
 * Anything but a string becomes empty, so callers can put their fallback after ||. A longer name
 * is cut, not refused.
 */
const nameIn = (value: unknown) => textOf(value).slice(0, 100)

/**
 * A malformed escape, also one split by the cut at 600, makes decodeURIComponent throw. The remark
 * is then empty and the question still goes through.
 */
function decoded(header = ''): string {
  try {
    return decodeURIComponent(header.slice(0, 600))
  } catch {
    return ''
  }
}

/** What the agent platform takes as a message: a text, or a list of a text and pictures. */
function readMessage(messages: unknown): Pick<Question, 'text' | 'pictures'> {
  // Only the first message counts. A missing or empty list ends as an empty object, and so as an
  // empty text.
  const { content, content_type: type } = ((messages as Fields[] | undefined)?.[0] ?? {}) as Fields
  if (type !== 'object_string') return { text: textOf(content), pictures: [] }
  let parts: unknown
  try {
    parts = JSON.parse(textOf(content))
  } catch {
    throw new Refusal(400, '消息格式不正确')
  }
  const list = (Array.isArray(parts) ? parts : []) as (Fields | null)[]
  // Parts without the field fall out, as flatMap drops empty lists: [{text: 'a'}, {file_url: 'u'}]
  // gives the text 'a' and the pictures ['u'].
  const all = (name: string) => list.flatMap((part) => textOf(part?.[name]) || [])
  return { text: all('text').join('\n'), pictures: all('file_url') }
}

/**
 * Two services that answer in the flow workspace, the workflow service and the agent platform, each in its
 * own words. Both ask one table of assistants, and the model that this server was given.
 */
export function mountAssistants(app: Hono, server: Server): void {
  const tooBig = bodyLimit({
    maxSize: 1024 * 1024,
    onError: (c) => c.json(refuse(413, '内容过大'), 413),
  })
  const questionOf = (c: Context, question: Omit<Question, 'uid' | 'turn' | 'remark'>) => ({
    ...question,
    uid: needBearer(server, c),
    turn: nameIn(c.req.header('X-Turn')) || randomUUID(),
    remark: decoded(c.req.header('X-Remark')).slice(0, 60),
  })

  function stream(
    c: Context,
    question: Question,
    wordsIn: (conversation_id: string) => {
      piece: (text: string) => object
      end: (whole: string, tokens: number, marks: { isShort: boolean; isCut?: boolean }) => object[]
      fail: (message: string) => object
    },
  ) {
    // Opened before the stream begins, so that an error thrown here can still become an ordinary
    // reply.
    const talk = talkOf(server.db, question, configuredModel())
    const tell = wordsIn(talk.conversation)
    return streamSSE(c, async (events: SSEStreamingApi) => {
      const send = (data: object) => events.writeSSE({ data: JSON.stringify(data) })
      const pieces = follow(talk)
      // The generator is stepped by hand because for await would throw away its return value,
      // which holds the tokens, the error and the marks.
      for (;;) {
        const next = await pieces.next()
        // The reader may have left during the wait. This ends the relaying only; it doesn't call
        // stopTalk.
        if (events.aborted) return
        if (!next.done) {
          await send(tell.piece(next.value))
          continue
        }
        const { tokens, error, ...marks } = next.value
        if (error) await send(tell.fail(error))
        else for (const event of tell.end(talk.text, tokens, marks)) await send(event)
        // Follows a failure as well as a complete answer, so a client can wait for it in both
        // cases.
        return void (await events.writeSSE({ data: '[DONE]' }))
      }
    })
  }

  app.post('/v1/chat-messages', tooBig, async (c) => {
    const { query, conversation_id: known, inputs } = await fieldsOf(c)
    const conversation = nameIn(known) || randomUUID()
    const assistant = nameIn(c.req.header('X-Service-Key')) || 'chat'
    if (assistant === TRANSCRIBER) {
      const { Files: file } = (inputs ?? {}) as { Files?: { upload_file_id?: unknown } }
      // Runs to its end before the stream opens, so a missing login or a failed transcription
      // isn't reported as an event.
      const text = await transcribe(server, needBearer(server, c), nameIn(file?.upload_file_id))
      return streamSSE(c, async (events) => {
        const end = { event: 'message_end', metadata: { usage: { total_tokens: 0 } } }
        await events.writeSSE({ data: JSON.stringify({ event: 'message', answer: text }) })
        await events.writeSSE({ data: JSON.stringify(end) })
      })
    }
    const question = questionOf(c, { conversation, assistant, text: textOf(query), pictures: [] })
    return stream(c, question, (conversation_id) => {
      // The turn doubles as message_id, so a client that sent no X-Turn learns the one drawn for
      // it, which the stop route takes.
      const ids = { conversation_id, message_id: question.turn }
      return {
        piece: (answer) => ({ event: 'message', ...ids, answer }),
        end: (answer, total_tokens, marks) => [
          { event: 'workflow_finished', ...ids, data: { outputs: { answer } } },
          { event: 'message_end', ...ids, metadata: { usage: { total_tokens, ...marks } } },
        ],
        fail: (message) => ({ event: 'error', ...ids, message }),
      }
    })
  })

  app.post('/v1/conversation/create', tooBig, (c) => {
    // Only the login matters here. The new id isn't stored; it counts once the client sends it to
    // /v3/chat.
    needBearer(server, c)
    return c.json({ code: 0, msg: '', data: { id: randomUUID() } })
  })

  app.post('/v3/chat', tooBig, async (c) => {
    const { bot_id: bot, additional_messages: messages } = await fieldsOf(c)
    const conversation = nameIn(c.req.query('conversation_id')) || randomUUID()
    const question = questionOf(c, {
      conversation,
      assistant: nameIn(bot),
      ...readMessage(messages),
    })
    return stream(c, question, (conversation_id) => ({
      piece: (content) => ({ type: 'answer', conversation_id, content }),
      // The closing answer repeats the whole text and differs from the pieces by its created_at,
      // in seconds.
      end: (content, token_count, marks) => [
        { type: 'answer', conversation_id, content, created_at: Math.trunc(Date.now() / 1000) },
        { status: 'completed', conversation_id, usage: { token_count, ...marks } },
      ],
      fail: (msg) => ({ status: 'failed', conversation_id, last_error: { msg } }),
    }))
  })

  app.post('/v1/chat-messages/forget', tooBig, async (c) => {
    const { conversation_id: conversation, words } = await fieldsOf(c)
    forgetWords(server.db, needBearer(server, c), nameIn(conversation), textOf(words))
    return c.json({ code: 0, msg: 'success' })
  })

  // One way to stop an answer of either.
  app.post('/v1/chat-messages/stop', (c) => {
    stopTalk({ uid: needBearer(server, c), turn: nameIn(c.req.header('X-Turn')) })
    return c.json({ code: 0, msg: 'success' })
  })
}
