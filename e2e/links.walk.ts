/*
 * Browser tests of the ways from one document to another: from a cell, from an address somebody
 * sends, and from ids stored in a course. Several prepare their records by calling the server as
 * the person on the page, then open an address and compare document ids, titles, points or stored
 * text. An id is noted before a step that should lead elsewhere, since the page may look much the
 * same afterwards. The last two tests store one extreme cell each and check that its neighbour can
 * still be tapped.
 */
import { expect } from 'vitest'
import type { Locator } from 'playwright-core'
import { callAs, purseOf } from './parts/accounts'
import { choose, press, saved, write } from './parts/cells'
import {
  articleOf,
  documentId,
  newDocument,
  openWithLinked,
  storedText,
  textSaved,
} from './parts/documents'
import { people } from './stand'
import { walk } from './walk'

walk('a cell leads on to a document that was made from it', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '今年种什么')
  // Noted so that later polls can tell when the page has moved on: they wait for any id but this
  // one.
  const id = documentId(page)
  const cell = page.locator('[data-k*="_1_td1_200000_200000"]').first()
  // With the cell still empty this choice asks for a theme. Once a text is saved there, the same
  // choice opens the dialog with the models.
  await choose(page, cell, '新建/关联')
  await page.getByText('请输入新建主题').waitFor()

  await write(page, cell, '番茄')
  await saved(page, '番茄')
  await page.getByRole('heading').first().click()
  await choose(page, cell, '新建/关联')
  await page.getByPlaceholder('搜索模型').waitFor()
  await page.getByPlaceholder('搜索模型').fill('五问')
  await page.getByRole('dialog').getByRole('button', { name: '五问到底' }).click()
  await expect.poll(() => documentId(page)).not.toBe(id)
  // The text of the cell becomes the title of the new document.
  await expect.poll(() => page.getByLabel('标题').last().inputValue()).toBe('番茄')

  // The next cell is offered the same tool first.
  await page.goBack()
  const next = page.locator('[data-k*="_1_td1_200000_300000"]').first()
  await write(page, next, '土豆')
  await page.getByRole('heading').first().click()
  await choose(page, next, '新建/关联')
  const groups = page.getByRole('dialog').getByRole('navigation').getByRole('button')
  expect(await groups.first().textContent()).toContain('最近使用')
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()

  await page.getByLabel('打开关联的思考').click()
  await expect.poll(() => documentId(page)).not.toBe(id)
})

walk('what one wrote for oneself leads on to a document for oneself', async ({ phone }) => {
  const page = await phone(people.first, '/pages/private/index')
  await page.getByRole('tab', { name: '健康' }).tap()
  await page.getByRole('button', { name: '情绪日记' }).tap()
  await page.getByLabel('思考主题').fill('写给自己')
  await page.getByRole('button', { name: '流水说', exact: true }).tap()
  await page.waitForURL('**/pages/think/*')
  const id = documentId(page)
  const cell = page.locator('[data-k*="_td1_200000_200000"]').first()
  // Writes into a cell, waits until that is saved, and makes a linked document from it. It comes
  // back only when the id differs from that of the starting document, so whatever reads the
  // article next reads the new one. The page has to stand on the starting document when it is
  // called, hence the way back before the second call.
  async function leadOn(from: Locator, text: string) {
    await write(page, from, text)
    await saved(page, text)
    await page.getByRole('heading').first().click()
    await choose(page, from, '新建/关联')
    await page.getByRole('dialog').getByRole('button', { name: '心事流水' }).last().click()
    await expect.poll(() => documentId(page)).not.toBe(id)
  }
  await leadOn(cell, '不想说的事')
  expect((await articleOf(page)).info.isDraft).toBe(true)

  // Whoever is sent the document finds what it leads to from then on, and no colleague more than they.
  await page.goBack()
  // The address is asked for after going back, while the page stands on the starting document and
  // not on the one just made from it.
  const friend = await phone(people.second, await openWithLinked(page))
  await friend.getByLabel('打开关联的思考').tap()
  await expect.poll(() => friend.getByLabel('标题').last().inputValue()).toBe('不想说的事')
  await friend.goBack()
  const place = '[data-k*="_td1_200000_300000"]'
  await friend.locator(place).first().tap()
  await friend.getByText('请打开编辑').waitFor() // what they typed there would be stored nowhere
  await leadOn(page.locator(place).first(), '想给人看的事')
  // The same steps gave a draft before the friend had opened the document, and give none now. Only
  // these two fields of the info are compared.
  expect((await articleOf(page)).info).toMatchObject({ isDraft: false, organizeId: 0 })

  await page.goto('/pages/private/index')
  await page.getByRole('tab', { name: '文档' }).tap()
  await page.getByRole('link', { name: '情绪日记', exact: true }).first().tap()
  await page.getByText('只有你自己看得到').waitFor()
  // Begun from the tool's own page instead of from a cell, a document has to be a draft as well,
  // even after the sharing above.
  await page.getByRole('button', { name: '思考记录' }).tap()
  await page.getByRole('button', { name: '开始思考' }).tap()
  await page.waitForURL('**/pages/think/*')
  expect((await articleOf(page)).info.isDraft).toBe(true)
})

walk('a circle leads to what its parts have in common', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 127699, '今天')
  await page.getByRole('button', { name: '螺旋线' }).first().click()
  const centre = page.locator('.fc-sht .theme .cell').first()
  await press(page, centre, '合一')
  // The id is read only after this wait, or it could still be that of the document with the
  // circle.
  await page.waitForURL('**cateId=177654*')

  // Where that was deleted for good, another can be begun.
  const first = documentId(page)
  // Deleted by a call past the page, so the page goes on offering the link and learns of the loss
  // only when it is opened.
  await callAs(page, '/10001/cms/news/del', { id: first })
  await page.goBack()
  await page.getByLabel('打开关联的思考').click()
  await page.getByText('内容不存在或已删除').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await page.goBack()
  await press(page, centre, '合一')
  await page.waitForURL('**cateId=177654*')
  // The address has the same cateId as before and can't tell the new document from the deleted
  // one, so the ids have to differ.
  await expect.poll(() => documentId(page)).not.toBe(first)
})

/** What somebody might send: an address, and what shows in place of what it asks for. */
const traps = (
  diary: number,
  course: number,
  empty: number,
  play: number,
  evening: number,
): [address: string, shown: string][] => [
  ['/pages/aichat/chat?zhuti=今天吃什么', '每次回答使用1积分'],
  [`/pages/class/column?id=${course}`, '20积分'],
  [`/pages/think/zuhe?id=${empty}&cateId=137515&pid=122322`, '远想'],
  [`/pages/aichat/chat?hisId=${diary}`, '对话没有打开'],
  [`/pages/flow/flow?cateId=300311&id=${diary}`, '它没有被改动'],
  [`/pages/energy/index?step=selcolor&gameId=${diary}`, '它不在游戏记录里'],
  [`/pages/largedata/record?id=${diary}`, '这不是一份人群数据'],
  [`/pages/largedata/fenxi?id=${diary}`, '这不是一份人群大数据分析'],
  [`/pages/game/index?name=fields&gameId=${play}&at=energygame-${diary}-1`, '这不是一份思考文档'],
  [`/pages/game/index?name=fields&gameId=${play}&at=hope-${play - 1}-1`, '这不是一次游戏'],
  [`/pages/game/index?name=kaixin&gameId=${evening}`, '这不是一次游戏'],
]

walk('a link spends nothing by itself, and opens a diary as nothing else', async ({ phone }) => {
  const page = await phone(people.first)
  // What the form brings wins over the category here, as it is spread last: the diary and the
  // course stay in 102500, while the games and the evening set their own.
  const put = (form: Record<string, string>) =>
    callAs<{ id: number }>(page, '/10001/cms/news/put', { categoryId: 102500, ...form })
  const diary = await put({ audio: 'project,300111,122322,0', content: ' ', isDraft: 'true' })
  // Everybody can publish something that calls itself a free course, and name goods that cost points.
  const course = await put({ title: '免费课', author: '0', income: '1402912' })
  const empty = await put({ audio: 'zuhe,300113,122322,0', content: ' ', isDraft: 'true' })
  const games = { categoryId: '184611', content: '{"items":[]}' }
  // Stored directly before the next one, so that play - 1 in the addresses above means this
  // record, as long as ids go up by one.
  await put({ ...games, income: 'relax' })
  const play = await put({ ...games, income: 'fields' })
  const evening = await put({ categoryId: '181657', audio: '0', keywords: ',', income: '#ffc000' })
  // Who has asked the AI before isn't told the price of each answer.
  await page.evaluate(() => localStorage.setItem('aiToldPrice', '1'))
  // Read after the records are made and before the first address is opened, so the comparison at
  // the end covers nothing but the opening of links.
  const { score } = await purseOf(page)
  for (const [address, shown] of traps(diary.id, course.id, empty.id, play.id, evening.id)) {
    await page.goto(address)
    // Waiting for each text makes sure that a page has got as far as its answer before the next
    // address replaces it.
    await page.getByText(shown).first().waitFor()
  }
  expect((await purseOf(page)).score).toBe(score)
})

walk('cells of a course lead to lessons, each with one text of its own', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300201, '慢慢学')
  const cell = page.locator('[data-k="s1-0_td11-1"]')
  await write(page, cell, '第一课')
  const id = documentId(page)
  // Has to be stored before it is read back, else the pattern below finds no such cell and the
  // content returns unchanged.
  await textSaved(page, '第一课')
  // Whoever writes a course puts the ids of its lessons into the cells.
  const content = (await storedText(page)).replace(/(第一课.*?"lsid":)0/, '$13900301')
  await callAs(page, '/10001/cms/news/put', { id, content })

  // A friend's document, opened before, calls itself by the number of the lesson.
  await callAs(page, '/10001/cms/news/put', {
    categoryId: 179246,
    title: '朋友的文档【参与】',
    keywords: `3900301,${id}`,
    audio: `project,300111,122322,0||/pages/think/project?id%3D${id}`,
  })

  // Opens the course by its address, starts the lesson from its cell and returns the id of the
  // document that comes up. It can be called from wherever the page stands. The same id twice
  // means that the lesson was gone on with, another id that a new one was begun.
  const study = async () => {
    await page.goto(`/pages/think/zuhe?id=${id}&cateId=300201&pid=122322&from=edu`)
    await press(page, page.getByText('第一课').last(), '开始学习')
    await page.waitForURL('**lsid=3900301**')
    // The friend's record names the same lesson and course in its keywords, so the title has to
    // show that the lesson's own document was opened and not that one.
    await expect.poll(() => page.getByLabel('标题').last().inputValue()).toBe('第一课学习')
    return new URL(page.url()).searchParams.get('id')
  }
  const first = await study()
  expect(await study()).toBe(first)
  // One that was thrown away isn't gone on with.
  await page.goto('/pages/myAllThinks/index')
  await page.getByRole('button', { name: '第一课学习的菜单' }).click()
  await page.getByText('删除', { exact: true }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // The entry has to be gone from the list before the course is opened again, or the deletion
  // might still be on its way.
  await page.getByRole('button', { name: '第一课学习的菜单' }).waitFor({ state: 'detached' })
  expect(await study()).not.toBe(first)
})

walk(
  'no link opens a text as another kind of document, which would take its place',
  async ({ phone }) => {
    const page = await phone(people.first)
    const note = { title: '日记', content: '只写给自己', isDraft: 'true', categoryId: 100 }
    const { id } = await callAs<{ id: number }>(page, '/10001/cms/news/put', note)
    for (const [kind, mode] of [
      ['tuopu', 199051],
      ['zuhe', 300113],
      ['hetu', 300111],
      ['project', 300111],
    ]) {
      await page.goto(`/pages/think/${kind}?id=${id}&cateId=${mode}&pid=122322`)
      await page.getByText('这不是一份思考文档').waitFor()
    }
    // Four openings, each under another kind, must leave the text exactly as it was put.
    expect(await storedText(page, String(id))).toBe(note.content)

    // Nor the step of a game as another game: it opens as what it is.
    const step = { income: 'energylian1', categoryId: 188019, content: '[["写了很久的话"]]' }
    const made = await callAs<{ id: number }>(page, '/10001/cms/news/put', step)
    // The address asks for one game with the id of a step of another. It has to correct its name
    // by itself, and the stored step must stay as it was.
    await page.goto(`/pages/game/index?name=mycreate&gameId=${made.id}`)
    await page.waitForURL('**name=energylian**')
    await page.getByText('能量链').first().waitFor()
    expect(await storedText(page, String(made.id))).toBe(step.content)
  },
)

walk('thousands of marks in a row hold no phone', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '一格')
  const [k, data] = ['100000_0_td1_2', `<p>${'）'.repeat(190_000)}</p>`]
  const content = JSON.stringify({ isuse: true, tabid: 100000, y: 200000, data })
  const form = { newsId: documentId(page), k, version: 1, content }
  // The cell is stored by a call instead of being typed, so the page shows it only after the
  // reload.
  await callAs(page, '/10001/newsExtField/setField', form)
  await page.reload()
  await page.locator(`[data-k="${k}"]`, { hasText: '）' }).waitFor()
  // This tap is the check itself: it runs into its timeout if the page is still busy with the
  // 190,000 marks.
  await page.locator('[data-k="100000_0_td1_1"]').tap()
})

walk('a text covers no other cell, whatever its styles', async ({ phone }) => {
  const page = await phone(people.first)
  await newDocument(page, 300111, '一格')
  const [k, next] = ['100000_0_td1_2', '100000_0_td1_1']
  // If these styles had their way, the link would begin 900 pixels above its place and reach over
  // the cells around it.
  const data = '<a href="/" style="display: block; margin: -900px; height: 3000px"> </a>'
  const content = JSON.stringify({ isuse: true, tabid: 100000, y: 200000, data })
  const form = { newsId: documentId(page), k, version: 1, content }
  await callAs(page, '/10001/newsExtField/setField', form)
  await page.reload()
  // Being attached is enough to ask for, as a link with nothing but a space in it may have no size
  // to be seen by.
  await page.locator(`[data-k="${k}"] a`).waitFor({ state: 'attached' })
  // A tap waits until nothing else lies over its target, so a link spread over this cell would let
  // it time out. The class below then shows that the cell itself took the tap.
  await page.locator(`[data-k="${next}"]`).tap()
  await page.locator(`[data-k="${next}"].open`).waitFor()
})
