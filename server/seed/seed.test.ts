/*
 * Seeds new servers from testServer and judges the outcome through the API calls that clients
 * make, not by looking into the tables. The first and last tests write a small content folder of
 * their own with contentOf, while the middle one loads the default folder and walks through it as
 * a demo account. The last adds faulty files to the sound ones and expects an error that lists the
 * faults, with nothing left in the database.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { seed } from './seed.ts'
import { testServer } from '../testing.ts'

/**
 * Names may contain a folder, so the parent is made before the file; `recursive` also lets a
 * second file go into a folder that is already there. mkdtempSync adds a random ending, so two
 * calls don't share a directory.
 */
function contentOf(files: Record<string, string>): string {
  const dir = mkdtempSync(join(tmpdir(), 'content-'))
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(dirname(join(dir, name)), { recursive: true })
    writeFileSync(join(dir, name), text)
  }
  return dir
}

/**
 * The number that begins a file name is the id of its row: 108-join.txt is served as page 108.
 */
const sound = {
  'pages/108-join.txt': 'abc123\n',
  'pages/14-rules.html': '<!-- title: 说明 -->\n<p>一</p>\n',
  'categories.json': '[{ "id": 122322, "pid": 0, "name": "思考", "type": "tamrix" }]',
  'modes/300001-flow.json':
    '{ "id": 300001, "pid": 122322, "name": "流水说", "type": "liushui", "template": { "switch": [] } }',
  'articles/900101-help.md':
    '---\ntitle: 怎样开始: 三步\ncategoryId: 122322\nextJson: {"link":"/a.svg"}\n---\n# 一\n\n<b>二</b>\n三\n',
}

test('an empty database is filled, and its content is served', async () => {
  const { db, call } = testServer()
  await seed(db, contentOf(sound))
  const page = (key: number) => call('/kestweb/cms/page/info/v2', { key })
  expect(await page(108)).toMatchObject({ code: 0, data: { info: { content: 'abc123' } } })
  // loadPages takes the title from the leading comment and cuts that comment off, so it must not
  // turn up in the content.
  expect(await page(14)).toMatchObject({ data: { info: { title: '说明', content: '<p>一</p>' } } })
  expect((await page(1)).code).toBe(700)
  // The template comes back as a string inside extJson, because loadCategories stringifies each
  // template before it stringifies the object around them.
  expect(await call('/tamrix/cms/category/info', { id: 300001 })).toMatchObject({
    data: { info: { pid: 122322, type: 'liushui' }, extJson: { data: '{"switch":[]}' } },
  })
  expect(await call('/kestweb/cms/category/list')).toMatchObject({
    data: [
      { id: 122322, pids: '' },
      { id: 300001, pids: ',122322,' },
    ],
  })
  // The title has a colon of its own: the head is split at the first one only. In the text, `<b>`
  // passes through and a single line break becomes `<br>`, as the markdown options of seed ask.
  expect(await call('/kestweb/cms/news/detail/v2', { id: 900101 })).toMatchObject({
    data: {
      info: {
        title: '怎样开始: 三步',
        content: '<h1>一</h1>\n<p><b>二</b><br>\n三</p>\n',
        isDraft: false,
      },
      extJson: { link: '/a.svg' },
    },
  })
})

test('the content of a fresh install loads, and its demo accounts sign in', async () => {
  const { db, call } = testServer()
  vi.stubEnv('DEMO_PASSWORD', 'walk-through-1')
  const said = vi.spyOn(console, 'log').mockReturnValue()
  await seed(db)
  // A password that was set is announced as "as set"; only a drawn one is printed.
  expect(said.mock.calls.join()).not.toContain('walk-through-1')
  const { data } = await call<{ token: string; uid: number }>('/kestweb/user/m/login', {
    mobile: '13800138001',
    pwd: 'walk-through-1',
  })
  const { token, uid } = data
  expect(await call('/kestweb/user/amount', { token })).toMatchObject({
    data: { balance: 20, score: 200 },
  })
  expect(await call('/7/cms/news/list/v2', { token, uid, numberExt2: 1 })).toMatchObject({
    data: { totalRow: 1 },
  })
  const answer = JSON.stringify([{ goodsId: 1402864, number: 1 }])
  const order = { token, goodsJsonStr: answer, autoDeliver: true }
  expect((await call('/kestweb/order/create', order)).code).toBe(0)
  // The join key is read from the served page, so this also proves that page 108 and the
  // organization agree on it.
  const key = await call<{ info: { content: string } }>('/kestweb/cms/page/info/v2', { key: 108 })
  const joined = { token, joinKey: key.data.info.content }
  expect(await call('/kestweb/organizeInfo/join', joined)).toMatchObject({
    data: { organizeId: 885 },
  })
})

test('faults in the files are named together and leave the database empty', async () => {
  const { db, call } = testServer()
  // 300002-lost.json carries three faults at once: an id that differs from its name, one that
  // 300001-flow.json already has, and a parent 7 that doesn't exist.
  const broken = {
    ...sound,
    'pages/108-again.txt': '',
    'modes/300002-lost.json': '{ "id": 300001, "pid": 7, "name": "x", "template": {} }',
    'modes/300003-cut.json': '{',
    'articles/900102-lost.md': '---\ncategoryId: 8\ntitel: x\n---\n',
  }
  // If seed succeeded, `failure` would be undefined and the checks below would fail.
  const failure = await seed(db, contentOf(broken)).catch((error: Error) => error.message)
  for (const fault of [
    'pages/108-join.txt: pages/108-again.txt has the same id',
    'modes/300002-lost.json: holds the id 300001',
    'modes/300002-lost.json: category 300001 is also in modes/300001-flow.json',
    'modes/300002-lost.json: category 300001 lies in 7, which is missing',
    'modes/300003-cut.json: ',
    'articles/900102-lost.md: unknown line "titel: x"',
    'articles/900102-lost.md: category 8 is missing',
  ]) {
    expect(failure).toContain(fault)
  }
  // Page 108 has a sound file too, so code 700 shows that the rollback took back good rows along
  // with bad ones.
  expect((await call('/kestweb/cms/page/info/v2', { key: 108 })).code).toBe(700)
})
