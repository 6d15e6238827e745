/*
 * Walks through conversations in a browser as a person would: typing, tapping, reloading, and
 * comparing what the page shows with what the back end keeps. A walk typically opens `flow(...)`
 * on a phone, sends words with `type`, waits for paid answers with `answers` and looks up the
 * outcome with `records`. The store lags behind the page, so it is mostly polled, while counts on
 * the page are read at once after something else has been awaited. Several walks expect exactly
 * one stored conversation of the same person, so they count on that person having none at the
 * start.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { callAs, spendTo } from './parts/accounts'
import { handedOut } from './parts/documents'
import { loseAnswers, people } from './stand'
import { walk } from './walk'

const flow = (cateId: number) => `/pages/flow/flow?cateId=${cateId}`
/**
 * Where one may just read, nothing carries this label; a walk below takes a count of 0 as its
 * proof.
 */
const box = (page: Page) => page.getByLabel('想说的话')
/**
 * Of several buttons with the same name the last in the document is clicked, so one in an older
 * message further up doesn't get in the way. `exact` keeps a name like 分享 from matching a longer
 * one that contains it.
 */
const tap = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).last().click()

/**
 * `fill` replaces whatever stood in the box before. This returns after the click on the send
 * button, not when the answer has come, so callers wait with `answers` or for a text.
 */
async function type(page: Page, text: string) {
  await box(page).fill(text)
  await tap(page, '发送')
}

/**
 * The fields of a record that the walks look at. `content` is serialised text and is searched for
 * pieces such as `"points":` instead of being parsed.
 */
interface Stored {
  title: string
  content: string
  audio: string
}

/** The stored conversations of this person, newest first. */
async function records(page: Page) {
  const form = { categoryId: 106532, hasContent: 'true' }
  // A reply without `result` counts as no conversations at all.
  const data = await callAs<{ result?: Stored[] }>(page, '/10001/cms/news/list/v2', form)
  // Records of another kind are dropped by the prefix of `audio`; otherwise the walks that expect
  // a single conversation would count them too.
  return (data?.result ?? []).filter(({ audio }) => audio.startsWith('flow'))
}

/** Until so many answers are whole and paid for. */
async function answers(page: Page, count = 1) {
  const paid = page.getByText(/消耗 \d+(\.\d+)? 积分/)
  // This counts the prices on the whole page, not the new ones: after a second answer one has to
  // ask for 2. The number must match exactly, so an answer too many fails as well as one too few.
  await expect.poll(() => paid.count(), { timeout: 15_000 }).toBe(count)
  // A price alone doesn't prove that the page is done. The stop button has to be gone too, and if
  // it has left already, this passes at once.
  await page.getByRole('button', { name: '停止', exact: true }).waitFor({ state: 'detached' })
}

walk(
  'typed and dictated words stand in the columns of a table, also after a reload',
  async ({ phone }) => {
    const page = await phone(people.first, flow(300311))
    await type(page, '先写一句：换工作的事。')
    await page.getByText('先写一句：换工作的事。').first().waitFor()
    await tap(page, '折叠')
    await tap(page, '一键说')
    await box(page).fill('说'.repeat(200))
    await page.getByText('说'.repeat(150)).first().waitFor()
    // The 200 characters are replaced by 400 that begin alike, as if dictation had gone on. What
    // was already cut off into the table must not be taken a second time.
    await box(page).fill('说'.repeat(400))
    await tap(page, '说完了')
    await expect.poll(async () => (await records(page))[0]?.content).toContain('说'.repeat(100))
    await page.reload()
    await page.getByText('先写一句：换工作的事。').first().waitFor()
    // Full cells hold 150 characters, so 400 make two of them and a rest of 100. The rest doesn't
    // match exactly, which leaves 2.
    expect(await page.getByText('说'.repeat(150), { exact: true }).count()).toBe(2)
    // Typed and dictated words belong to the same record; switching between them must not begin
    // another.
    expect(await records(page)).toHaveLength(1)
  },
)

walk('a summary is asked for once', async ({ phone }) => {
  const page = await phone(people.first, flow(300311))
  for (const words of ['今天开会吵起来了。', '其实我也有不对。', '明天想去道个歉。']) {
    await type(page, words)
    await page.getByRole('button', { name: '来个总结' }).waitFor()
  }
  await tap(page, '来个总结')
  await page.getByText('AI生成').waitFor()
  // Nothing was said since the first summary, so this tap has to end in a notice.
  await tap(page, '来个总结')
  await page.getByText('没有可总结的内容').waitFor()
  // What is taken back names the conversation no longer.
  await page.getByRole('button', { name: '删除', exact: true }).first().click()
  await tap(page, '确定')
  // With its words deleted, the conversation falls back to this general title. The store hears of
  // it after the page does, hence the poll.
  await expect.poll(async () => (await records(page))[0]?.title).toBe('新的边说边理')
})

const history = (page: Page) => tap(page, '历史记录')
/**
 * Looks inside the dialog, so that nothing with the same words on the page behind it can match.
 */
const listed = (page: Page, title: string) =>
  page.getByRole('dialog').getByRole('button', { name: title, exact: true })

walk(
  'an answer is finished in its own conversation, whatever is opened meanwhile',
  async ({ phone }) => {
    const page = await phone(people.first, flow(300312))
    await type(page, '怎么把房间收拾好？')
    // Nothing waits for the answer here: the first conversation is left while its question is
    // still open.
    await tap(page, '新对话')
    await page.getByText('我在听。今天过得怎么样？').waitFor()
    expect(await page.getByText('房间').count()).toBe(0)
    await type(page, '怎么开始早起？')
    await tap(page, '菜单') // it makes way for the list
    await history(page)
    await listed(page, '怎么把房间收拾好？').click()
    await page.getByText(/消耗 0\.\d+ 积分/).waitFor()
    expect(await page.getByText('早起').count()).toBe(0)
    await page.reload()
    await page.getByText(/消耗 0\.\d+ 积分/).waitFor()
    // Sorted, because the order of the two records doesn't matter here. `sort` goes by character
    // code, and 开 comes before 把, so the expected list has to stand in that order.
    await expect
      .poll(async () => (await records(page)).map(({ title }) => title).sort())
      .toEqual(['怎么开始早起？', '怎么把房间收拾好？'])
    for (const { title, content } of await records(page)) {
      // Both questions were left right after they were sent. Points in both records show that each
      // answer was still finished and stored, and the next check that neither went into the wrong
      // one.
      expect(content).toContain('"points":')
      expect(content.includes('房间')).toBe(title.includes('房间'))
    }

    // The reload closed the list, so it is opened again; both the renaming and the deletion are
    // then done from it.
    await history(page)
    const more = (title: string) => page.getByRole('button', { name: `${title}的更多操作` }).click()
    await more('怎么开始早起？')
    await page.getByText('重命名', { exact: true }).click()
    await page.getByPlaceholder('请输入主题').fill('早起这件事')
    await tap(page, '确定')
    await listed(page, '早起这件事').waitFor()
    await more('怎么把房间收拾好？')
    await page.getByText('删除会话', { exact: true }).click()
    await tap(page, '确定')
    await page.getByText('已删除').waitFor()
    await expect
      .poll(async () => (await records(page)).map(({ title }) => title))
      .toContain('早起这件事')
  },
)

walk('a thought goes on step by step, and where it was after a reload', async ({ phone }) => {
  const page = await phone(people.first, flow(300313))
  const step = (name: string) =>
    page.getByLabel('步骤').first().getByText(name, { exact: true }).waitFor()
  await step('说问题')
  await type(page, '想换工作，又怕新地方不适应。')
  await tap(page, '下一环节')
  await step('拆一拆')
  await type(page, '最怕新同事不好相处。')
  // Two things have been said by now, yet one price is expected, and further below two prices for
  // three things: not everything one says here is answered for points.
  await answers(page)
  await page.getByText('看清现状').waitFor()
  await tap(page, '下一环节')
  await step('抽张牌')
  // The reload below must find the card in the store, so it has to wait for this.
  await expect.poll(async () => (await records(page))[0]?.content).toContain('onecardgame')
  await page.reload()
  await step('抽张牌')
  await page.getByText('看清现状').waitFor()
  await page.getByRole('button', { name: '点一下，翻开这张牌' }).last().click()
  await page.getByRole('button', { name: '朗读', exact: true }).waitFor()
  await tap(page, '关闭')
  await type(page, '看到它就想起外婆')
  await answers(page, 2)
  await page.getByRole('button', { name: '下一环节' }).last().waitFor()
})

// Name, kind, number of steps, and the round that needs no words. Rounds count from 1, so a 0
// there means that something is typed in every round; with 3 of 3, rounds 1 and 2 are typed and
// the third is just awaited.
walk.for([
  ['七步深谈', 1206062, 7, 0],
  // Its last step puts together by itself what was said before.
  ['三步拆解', 1208027, 3, 3],
] as const)('%s leads to its end', async ([, mode, steps, ownRound], { phone }) => {
  const page = await phone(people.first, flow(mode))
  for (let round = 1; round <= steps; round++) {
    if (round !== ownRound) await type(page, `第${round}轮：孩子不写作业，我很着急。`)
    // The prices add up over the rounds, so round 3 waits for three of them. The next step is
    // tapped after that, never during an answer.
    await answers(page, round)
    if (round < steps) await tap(page, '下一环节')
  }
  await page.getByRole('button', { name: '再玩一局' }).last().waitFor()
  // Later rounds were asked with what the earlier ones have found.
  const [{ content } = { content: '' }] = await records(page)
  // An empty list, `"aiOutputs":[]`, doesn't match because of the quote at the end. Seven steps
  // therefore need at least seven lists with something in them; with none at all `match` gives
  // null and the walk fails here.
  expect(content.match(/"aiOutputs":\["/g)!.length).toBeGreaterThanOrEqual(steps)
  // An older move begins the last step again, and what one says there is heard.
  await tap(page, '下一环节')
  if (ownRound !== steps) await type(page, '明天早上就开始。')
  // One more than there are steps, since the last step was done twice: 8 for seven steps, 4 for
  // three.
  await answers(page, steps + 1)
  // Played again, all of it is about something else.
  await tap(page, '再玩一局')
  // Inputs that are still there may be empty lists, but none may begin with a text. Waiting for
  // this also keeps the next words from being sent into the old game.
  await expect.poll(async () => (await records(page))[0]?.content).not.toContain('"myInputs":["')
  await type(page, '厨房总是很乱')
  // The prices of the finished game stay on the page and are counted along.
  await answers(page, steps + 2)
})

/**
 * Shares the conversation that is open and returns what `handedOut` gives, to be opened on another
 * phone. Without `isOpen` the switch is left alone and the reader finds no box to write in; with
 * it the reader can type too. Both taps look for the same name: the second has to hit the button
 * that came up after the first.
 */
async function share(page: Page, isOpen = false) {
  await history(page)
  await tap(page, '分享')
  if (isOpen) await page.getByRole('switch').click()
  await tap(page, '分享')
  return handedOut(page)
}

walk('who reads an open conversation turns its cards for oneself', async ({ phone }) => {
  const page = await phone(people.first, flow(1207143))
  await page.getByPlaceholder('请输入问题').fill('要不要搬回老家')
  await tap(page, '翻三张牌')
  await tap(page, '开始')
  // The address gets its id once the conversation is stored, and there is nothing to share before
  // that.
  await expect.poll(() => page.url()).toContain('id=')
  const reader = await phone(people.second, await share(page, true))
  // Neither `first` nor `last` is used: Playwright refuses to click if more than one card lies
  // face down.
  const card = (of: Page) => of.getByRole('button', { name: '点一下，翻开这张牌' })
  await card(reader).click()
  await reader.getByRole('button', { name: '朗读', exact: true }).waitFor()
  // The reader's card was turned on the other phone; after a reload the author's must still lie
  // face down.
  await page.reload()
  await card(page).waitFor()
})

walk(
  'others read a conversation for a day, or for good, and write nothing into it',
  async ({ phone }) => {
    const page = await phone(people.first, flow(300312))
    await type(page, '今天有点累')
    await page.getByText(/消耗/).waitFor()
    await expect.poll(() => page.url()).toContain('id=')
    const copy = await phone(people.second, await share(page))
    await copy.getByText('今天有点累').last().waitFor()
    expect(await box(copy).count()).toBe(0)

    const reader = await phone(people.second, await share(page, true))
    await reader.getByText('这是别人公开的对话，你说的话不会保存。').waitFor()
    await type(reader, '我也是')
    // One answer came with the conversation, the other is the reader's own.
    await answers(reader, 2)
    expect((await records(page))[0]!.content).not.toContain('我也是')

    // What may not be published stays its author's.
    await type(page, '测试违禁词')
    await page.getByText('违禁词', { exact: true }).waitFor()
    await tap(page, '确定')
    // The quotes belong to what is searched: the words have to stand as a whole string of their
    // own, not inside a longer one such as an answer that repeats them.
    await expect.poll(async () => (await records(page))[0]!.content).toContain('"测试违禁词"')
    await answers(page, 2)
    await page.getByRole('article').getByText('测试违禁词', { exact: true }).click()
    // The pattern covers the whole text of the article, so an answer that quotes the words isn't
    // deleted in place of the message.
    await page
      .getByRole('article')
      .filter({ hasText: /^测试违禁词$/ })
      .getByLabel('删除')
      .click()
    await tap(page, '确定')
    await expect.poll(async () => (await records(page))[0]!.content).not.toContain('"测试违禁词"')
  },
)

walk('no word is missing after a reload at any moment', async ({ phone }) => {
  const page = await phone(people.first, flow(300311))
  const said: string[] = []
  // Milliseconds between sending and reloading, from at once to a whole second, so that the reload
  // falls into different stages of storing and answering.
  for (const moment of [0, 5, 20, 60, 150, 400, 700, 1000]) {
    const words = `第${said.length + 1}句话，${moment}毫秒以后重来。`
    await box(page).fill(words)
    said.push(words)
    // The first times the words are still in the box.
    if (moment) await tap(page, '发送')
    await page.waitForTimeout(moment)
    await page.reload()
    await box(page).waitFor()
    // Every sentence so far is looked for again, not just the newest, since a later reload could
    // also lose an earlier one. Either place will do: still in the box, or shown on the page.
    for (const one of said) {
      const isInBox = async () => (await box(page).inputValue()).includes(one)
      const isShown = async () => (await page.getByText(one).count()) > 0
      await expect
        .poll(async () => (await isInBox()) || (await isShown()), { message: one })
        .toBe(true)
    }
    // Words that came back into the box are sent now, because the next `fill` would overwrite
    // them.
    if (await box(page).inputValue()) await tap(page, '发送')
  }
  await expect.poll(async () => (await records(page))[0]?.content).toContain(said.at(-1))
  const [record, ...more] = await records(page)
  expect(more).toEqual([])
  // Three pieces mean that the words occur twice. Fewer would be a loss, more a sentence sent
  // again after a reload.
  for (const words of said) expect(record!.content.split(words)).toHaveLength(3) // its cell and its message
})

walk('without points the words stay in the box', async ({ phone }) => {
  const page = await phone(people.second, flow(300312))
  await type(page, '今天有点累')
  await page.getByText(/消耗/).waitFor()
  // The first answer has to be paid before the points are taken away, or it would be refused as
  // well.
  await spendTo(page, 0)
  await page.reload()
  await type(page, '还想说一句')
  await page.getByText('积分余额不足，请充值后使用！').waitFor()
  await tap(page, '取消')
  await page.reload()
  await expect.poll(() => box(page).inputValue()).toBe('还想说一句')
})

walk(
  'a card game sums up what its cards brought, and a game elsewhere leads back with one',
  async ({ phone }) => {
    const page = await phone(people.first, flow(300313))
    await tap(page, '一步一步')
    await page
      .getByRole('button', { name: /人生游戏/ })
      .last()
      .click()
    await type(page, '总是拖延，越急越不想动。')
    await page.getByText('给您推荐的人生游戏为').waitFor()
    await type(page, '我觉得是怕做不好。')
    for (const words of ['第一张让我想到外婆。', '第二张让我想到时间。']) {
      await page
        .getByRole('button', { name: /抽下一张牌/ })
        .last()
        .click()
      await page.getByRole('button', { name: '点一下，翻开这张牌' }).last().click()
      await page.getByRole('button', { name: '朗读', exact: true }).waitFor()
      // The next card waits until this one has flown back.
      await page.getByText('点一下，翻开这张牌').waitFor({ state: 'detached' })
      await tap(page, '关闭')
      await type(page, words)
    }
    await tap(page, '有思路了，结束抽牌')
    await page.getByText('请您总结思考').waitFor()
    await type(page, '先做五分钟就好。')
    await page.getByRole('button', { name: '再玩一局' }).waitFor()
    expect(await page.locator('section.table').count()).toBeGreaterThan(0)

    await tap(page, '下一环节')
    // The game belongs to a step that has been left, so changing it is refused with a hint.
    await page.getByRole('button', { name: '随机换游戏' }).first().click()
    await page.getByText('请先从步骤里回到这个游戏').waitFor()

    await expect.poll(() => page.url()).toContain('id=')
    // Puts into the storage what a game elsewhere would leave behind. The value is JSON, which is
    // why the address has quotes of its own inside the string.
    await page.evaluate(() => localStorage.setItem('game_mascot_image', '"/static/cards/deng.svg"'))
    // The first reload brings the card into the conversation, the second must not bring it again:
    // the count stays 1.
    for (const _ of [1, 2]) {
      await page.reload()
      await page.getByText('一旦有触动，请抓住触点').waitFor()
      expect(await page.getByText('一旦有触动，请抓住触点').count()).toBe(1)
    }
  },
)

walk('a step that nobody paid for is still the next one', async ({ phone }) => {
  const page = await phone(people.first, flow(172434))
  const table = (name: string) => page.locator('section.table', { hasText: name })
  await type(page, '老房子要不要卖？')
  await page.getByText('AI每回答一次使用1积分。').waitFor()
  await tap(page, '取消')
  // The refused round must take its table along. If it stayed, the count at the end would be 2.
  await table('全面学习').waitFor({ state: 'detached' })
  await type(page, '我弟想卖，我不想。')
  await tap(page, '开始')
  await page.getByText('AI写好了').waitFor()
  expect(await table('全面学习').count()).toBe(1)
})

walk('a conversation whose answer comes to two phones stays one', async ({ phone }) => {
  const first = await phone(people.first, flow(300312))
  let hear = () => {}
  // The function given to a promise runs at once, so `hear` is the real one before anybody can
  // call it.
  const isHeard = new Promise<void>((done) => (hear = done))
  // Holds back the chat requests of the first phone until `hear` is called; the second phone is
  // not affected.
  await first.route('**/v3/chat*', (route) => isHeard.then(() => route.continue()))
  await type(first, '怎么开始早起？')
  await expect.poll(() => first.url()).toContain('id=')
  const second = await phone(people.first, first.url())
  // The second phone gets the answer while the first still waits for it. After `hear` the first
  // gets it too, and it must count once on both.
  await answers(second)
  hear()
  await answers(first)
  await type(second, '晚上睡不着呢？')
  await answers(second, 2)
  await expect.poll(async () => (await records(first))[0]?.content).toContain('睡不着')
  expect(await records(first)).toHaveLength(1)
})

walk('a question is kept while one chooses where to begin with it', async ({ phone }) => {
  const page = await phone(people.first, flow(1207143))
  await page.getByLabel('问题').fill('孩子不想上学怎么办？')
  await page.reload()
  await expect.poll(() => page.getByLabel('问题').inputValue()).toBe('孩子不想上学怎么办？')
  await tap(page, '直接聊')
  await page.getByLabel('问题').press('Enter')
  await answers(page)
  await page.getByLabel('步骤').first().getByText('直接聊').waitFor()
  expect(await box(page).inputValue()).toBe('')
})

walk('a picture goes out with the words or alone', async ({ phone }) => {
  const page = await phone(people.first, flow(300312))
  // Listening has to begin before the taps that open the chooser, or the event could pass unheard.
  // The same goes for the request further below.
  const chooser = page.waitForEvent('filechooser')
  await tap(page, '上传文件')
  await page.getByText('从相册选择').click()
  await (await chooser).setFiles('public/static/seed/banner-tea.png')
  await tap(page, '上传')
  await page.getByAltText('要发的图片').waitFor()
  await page.reload()
  await page.getByAltText('要发的图片').waitFor()
  const sent = page.waitForRequest((request) => request.url().includes('/v3/chat'))
  await tap(page, '发送')
  // Between the name and the address stand three characters, `":"`, or five if the quotes are
  // escaped, so both forms match. No comma may come in between, which keeps the match within one
  // field.
  expect((await sent).postData()).toMatch(/file_url.{3,6}http:[^,]*\/files\//)
  await page.getByAltText('图片', { exact: true }).waitFor()
  await page.getByText(/消耗/).waitFor()
})

walk(
  'what is typed in a new conversation stays in its box once that is stored',
  async ({ phone }) => {
    const page = await phone(people.first, flow(300311))
    await loseAnswers(page, '**/cms/news/put', async () => {
      await type(page, '先写一句。')
      await expect.poll(() => records(page)).toHaveLength(1)
    })
    await box(page).fill('还没说完')
    await page.reload()
    await expect.poll(() => box(page).inputValue()).toBe('还没说完')
    // This function is sent to the browser as text, so it may use nothing from outside itself.
    const isStored = () => Object.keys(localStorage).some((key) => key.startsWith('flowArticle-'))
    await expect.poll(() => page.evaluate(isStored), { timeout: 20_000 }).toBe(true)
    // Reloaded before and after the conversation has its entry in the storage: unsent words must
    // be found again in both cases.
    await page.reload()
    await expect.poll(() => box(page).inputValue()).toBe('还没说完')
  },
)

walk(
  'a conversation goes on elsewhere, and whoever only leaves it writes nothing',
  async ({ phone }) => {
    const first = await phone(people.first, flow(300312))
    await type(first, '怎么开始早起？')
    await answers(first)
    await expect.poll(() => first.url()).toContain('id=')
    const second = await phone(
      people.first,
      new URL(first.url()).pathname + new URL(first.url()).search,
    )
    await type(second, '晚上睡不着呢？')
    await answers(second, 2)
    await expect.poll(async () => (await records(second))[0]?.content).toContain('睡不着')

    // The first phone still knows one question, while the store has two. Leaving must not write
    // the older state over the newer one, which the last line checks.
    await tap(first, '新对话')
    await expect.poll(() => first.url()).not.toContain('id=')
    await first.reload()
    await first.getByText('我在听。今天过得怎么样？').waitFor()
    expect(await first.getByText('怎么开始早起？').count()).toBe(0)
    const stored = await records(first)
    expect(stored).toHaveLength(1)
    expect(stored[0]!.content).toContain('睡不着')
  },
)
