import { expect, test } from 'vitest'
import * as api from '@/backend/operations'
import { signedIn } from '@/session/signedIn.fixture'
import { openTalk } from './openTalk'

test('a link can’t call a new conversation by the number of a stored one, which would go', async () => {
  const { token, db } = signedIn()
  const cateId = 300311
  const mode = 'INSERT INTO category (id, tenant, name, type, remark) VALUES (?, ?, ?, ?, ?)'
  db.prepare(mode).run(cateId, 'tamrix', '对话', 'flow', '{}')
  const talkOf = async (link: Parameters<typeof openTalk>[0], words: string) => {
    const talk = await openTalk(link)
    talk.began()
    talk.say(words)
    await talk.save()
    return talk.place.id
  }
  const first = await talkOf({ cateId }, '说了很久的话')
  await talkOf({ cateId, id: first }, '还有')
  await talkOf({ cateId, talk: String(first) }, '新的')
  const { content } = (await api.cmsArticleDetail(first, token)).data.info
  expect(content).toContain('说了很久的话')
})
