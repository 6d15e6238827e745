import type { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { officialAccounts, versionCode } from '../../src/settings/settings.ts'
import { askProvider, configuredProvider } from '../ai/provider.ts'
import { topicTag } from '../ai/topicTag.ts'
import { bannedWords } from '../articles/moderation.ts'
import { keepPace } from '../bounds/attempts.ts'
import { inTurn } from '../bounds/limits.ts'
import { addressOf } from '../bounds/origin.ts'
import { insertRow, localTime, sql, type Server } from '../db.ts'
import { userOfToken } from '../people/access.ts'
import { fieldsOf } from './fields.ts'
import { adviseGame } from './gameAdvice.ts'
import { wordsOf } from './words.ts'

/** Ten at once, then one an hour. */
const PROPOSALS = { atOnce: 10, every: 3600_000 }
/** What strangers may ask the model for nothing: a check of five cards is twenty questions. */
const FREE = { atOnce: 40, every: 10_000 }

/** The makers' utility server. What it says is JSON text inside the field `result`. */
export function mountUtility(app: Hono, { db }: Server): void {
  const tooBig = bodyLimit({
    maxSize: 1024 * 1024,
    onError: (c) => c.json({ result: JSON.stringify({ error: '内容过大' }) }),
  })

  /** The newest edition is the one this server hands out. */
  app.post('/checkUpdate', tooBig, (c) => {
    const data = { edition_number: versionCode, edition_issue: 1, package_type: 0, edition_url: '' }
    return c.json({ result: JSON.stringify({ data: { ...data, edition_silence: 0 } }) })
  })

  /** Nobody counts uses here, and nothing of them is kept. */
  app.post('/addTongji', tooBig, (c) => c.json({ code: 0 }))
  app.post('/wenda/api/addAirecord', tooBig, (c) => c.json({ code: 0 }))

  const proposed = ['toolName', 'toolCate', 'type', 'helpContent', 'toolData'] as const

  /** Waits for somebody to look at it. Who hands it in isn't known here, only from where. */
  app.post('/wenda/api/addNewTool', tooBig, async (c) => {
    const fields = await fieldsOf(c)
    const texts = proposed.map((name) => [
      name,
      typeof fields[name] === 'string' ? fields[name] : '',
    ])
    if (!fields.toolData) return c.json({ code: 400, msg: '缺少内容' })
    try {
      keepPace(db, `tool:${addressOf(c)}`, PROPOSALS)
    } catch {
      return c.json({ code: 429, msg: '提交太频繁，请稍后再试' })
    }
    insertRow(db, 'toolProposal', { ...Object.fromEntries(texts), dateAdd: localTime() })
    return c.json({ code: 0, msg: 'success' })
  })

  /** The words of what people wrote for everybody, content words and the others, newest first. */
  app.post('/getUserDatas', tooBig, async (c) => {
    const { dateAddBegin, dateAddEnd, token } = await fieldsOf(c)
    const user = userOfToken(db, String(token ?? ''))
    if (!user || !(user.isAdmin || officialAccounts.includes(String(user.id))))
      return c.json({ code: 10000, msg: '没有管理权限' })
    const result = await inTurn(addressOf(c), () =>
      wordsOf(db, String(dateAddBegin), `${String(dateAddEnd)}~`),
    )
    return c.json({ code: 0, result: { data: { result } } })
  })

  /** Whether this user's order has taken its points or money. */
  app.post('/checkOrder', tooBig, async (c) => {
    const { uid, order_id: id } = await fieldsOf(c)
    const paid = sql(
      db,
      'SELECT 1 FROM shopOrder WHERE id = ? AND uid = ? AND status > 0 AND dateRefund IS NULL',
    )
    return c.json({ message: paid.get(Number(id), Number(uid)) ? 'SUCCESS' : 'FAIL' })
  })

  /** Whether a text may go out; other codes than 0 say no. */
  app.post('/checkTxtWeixin', tooBig, async (c) => {
    const { txt } = await fieldsOf(c)
    const errcode = bannedWords(db, String(txt ?? '')).length ? 87014 : 0
    return c.json({ code: 0, result: JSON.stringify({ errcode }) })
  })

  /** One free question to the AI. What needs a real model is refused where none is set. */
  app.post('/checkTxt', tooBig, async (c) => {
    const { txt, model } = await fieldsOf(c)
    const prompt = typeof txt === 'string' ? txt : ''
    const say = (content: string) =>
      c.json({ code: 0, result: JSON.stringify({ code: 0, choices: [{ message: { content } }] }) })
    const fail = (message: string) =>
      c.json({ code: 500, message, result: JSON.stringify({ error: { message } }) })

    const provider = configuredProvider()
    async function askModel() {
      keepPace(db, `free:${addressOf(c)}`, FREE)
      let answer = ''
      for await (const piece of askProvider(
        provider!,
        [{ role: 'user', content: prompt.slice(0, 20_000) }],
        c.req.raw.signal,
      )) {
        if (piece === 'otherError' || piece === 'ReachMaxLen') return fail('模型没有回答')
        answer += piece
      }
      return say(answer)
    }

    return inTurn(addressOf(c), () => {
      const game = !provider && adviseGame(prompt)
      if (game) return say(game)

      const judged = prompt.lastIndexOf('。请判断上面的话是否')
      if (judged >= 0) {
        const typed = prompt.slice(0, judged)
        if (bannedWords(db, typed).length) return say('是')
        if (provider) return askModel()
        return say(prompt.includes('英文翻译', judged) ? typed : '否')
      }
      if (model) return provider ? askModel() : fail('还没有设置AI模型，暂时不能核验')
      // The question quotes the topic and lists the tags after it; only the topic counts.
      const start = prompt.indexOf("主题是'") + 4
      const end = prompt.indexOf("'，你从以下", start)
      const topic = start > 3 && end > 0 ? prompt.slice(start, end) : prompt
      return say(topicTag(topic))
    })
  })
}
