/*
 * Runs openTalk against a signed-in test back end and reads the stored article to see what
 * survived a save.
 */
import { expect, test } from 'vitest'
import * as api from '@/backend/operations'
import { signedIn } from '@/session/signedIn.fixture'
import { openTalk } from './openTalk'

const cateId = 300311

function withMode() {
  const { token, db } = signedIn()
  const mode =
    'INSERT OR IGNORE INTO category (id, tenant, name, type, remark) VALUES (?, ?, ?, ?, ?)'
  db.prepare(mode).run(cateId, 'tamrix', '对话', 'flow', '{}')
  return async (id: api.Id) => (await api.cmsArticleDetail(id, token)).data.info.content
}

async function talkOf(link: Parameters<typeof openTalk>[0], words: string) {
  const talk = await openTalk(link)
  talk.began()
  talk.say(words)
  await talk.save()
  return talk.place.id
}

test('a link can’t call a new conversation by the number of a stored one, which would go', async () => {
  const contentOf = withMode()
  const first = await talkOf({ cateId }, '说了很久的话')
  // Nobody has called open() on the first talk, so unless it is busy it isn't reused and its
  // article is read again.
  await talkOf({ cateId, id: first }, '还有')
  // A numeric talk name is ignored, so this begins a new conversation under a random key.
  await talkOf({ cateId, talk: String(first) }, '新的')
  expect(await contentOf(first)).toContain('说了很久的话')
})

test('an opened conversation keeps what is only written in a table', async () => {
  const contentOf = withMode()
  const id = await talkOf({ cateId }, '昨天的话')
  const { tables, save } = await openTalk({ cateId, id })
  const table = tables.add({ sheettype: 'liushui', title: '流水' })
  // No began() here: writing in the table has to be enough for the save to happen.
  tables.writeFrom(table, () => '').write('补一句')
  await save()
  expect(await contentOf(id)).toContain('补一句')
})
