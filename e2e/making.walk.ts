/*
 * Browser tests of works paid for with points, from the order to the finished picture, text, song
 * or film. They share one person, so a balance is compared with what it was at the start of the
 * test, or is first brought to a known number. Orders go through the page, the end of a longer
 * work is awaited with a generous timeout, and sounds and films are played to learn their length.
 * Interruptions are part of it: lost answers, reloads, double clicks and a restart of the server
 * must neither lose a work nor charge for it twice.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { shootFilm } from '../server/makers/demo/films'
import { purseOf, spendTo } from './parts/accounts'
import { people, untilKept } from './stand'
import { walk } from './walk'

/** Works take their time on a busy machine. */
const making = { timeout: 60_000 }

const pointsOf = async (page: Page) => (await purseOf(page)).score

/** Whether a sound or film on the page really plays, and how long it is. */
const lengthOf = (page: Page, tag: 'audio' | 'video') =>
  page
    .locator(tag)
    .first()
    .evaluate(async (media: HTMLMediaElement) => {
      // Browsers may refuse to start a sound that nobody clicked for, but let a muted one play.
      // The wait for play fails if the file can't be played, and once it has started the duration
      // is known.
      media.muted = true
      await media.play()
      media.pause()
      return media.duration
    })

/** The server does what it is asked, and its first answer gets lost on the way. */
async function loseAnswer(page: Page, path: string) {
  let isLost = false
  await page.route(`**${path}`, async (route) => {
    if (isLost) return route.continue()
    // Set before the request goes out, since another may arrive while the first is under way.
    // Later ones pass untouched, so a second try gets its answer.
    isLost = true
    // The request reaches the server and takes effect there; only then is the page told that the
    // connection failed.
    await route.fetch()
    await route.abort()
  })
}

walk('a described picture is paid once over a bad line, drawn and shown', async ({ phone }) => {
  const page = await phone(people.second, '/pages/ai/aidraw')
  // Each call has a flag of its own, so one answer is lost on each of the three paths.
  for (const path of ['/order/create', '/fluxAdd', '/fluxQuery']) await loseAnswer(page, path)
  const before = await pointsOf(page)
  await page.getByPlaceholder('输入描述词').fill('一只看书的猫')
  await page.getByRole('button', { name: '1:1' }).click()
  await page.getByRole('button', { name: '2K' }).click()
  // A second press comes too late.
  await page.getByRole('button', { name: '生成图片8积分' }).dblclick()
  await page.getByText('正在生成中').waitFor()
  await page.reload()
  await page.getByText('生成完成').waitFor(making)
  // Eight points once: neither the second press nor a repeated request may cost another eight.
  expect(await pointsOf(page)).toBe(before - 8)
  await page.getByRole('dialog').getByRole('button', { name: '查看图片' }).click()
  const sizes = () =>
    page
      .locator('img')
      .evaluateAll((all) => all.map((one) => (one as HTMLImageElement).naturalWidth))
  // A square picture in 2K is 2048 pixels wide. An image has a natural width of 0 until it is
  // loaded, hence the poll.
  await expect.poll(sizes).toContain(2048)
})

walk(
  'a work goes on without its page and over a restart of the server',
  async ({ phone, stand }) => {
    const page = await phone(people.second, '/pages/ai/aivideo')
    await untilKept(page) // else its missing parts are errors
    const before = await pointsOf(page)
    await page.getByPlaceholder('输入描述词').fill('夜里的海边，妈妈和孩子看星星')
    await page.getByRole('button', { name: '生成视频20积分' }).click()
    await page.getByText('视频生成中').waitFor()
    // The server goes down while the film is in the making, and the page is left right after. The
    // work can only be finished from what the server had stored.
    await stand.kill()
    await stand.start()
    await page.goto('/pages/ai/index')
    await page.getByRole('tab', { name: '视频' }).click()
    await page.getByText('完成', { exact: true }).waitFor(making)
    expect(await pointsOf(page)).toBe(before - 20)
    await page.getByRole('button', { name: '打开夜里的海边' }).click()
    await page.waitForURL('**/pages/digital/play*')
    expect(await lengthOf(page, 'video')).toBe(8)
    // The listener has to be there before the click, or a quick download would be missed.
    const saved = page.waitForEvent('download')
    await page.getByRole('button', { name: '下载' }).click()
    // The name is cut from the description: its first ten characters, the comma counted.
    expect((await saved).suggestedFilename()).toBe('夜里的海边，妈妈和孩.mp4')
  },
)

walk('who has too few points pays nothing, buys some, and goes on', async ({ phone }) => {
  const page = await phone(people.second, '/pages/ai/aimusic')
  // Three points are fewer than the 20 the song costs, so the order has to be turned down.
  await spendTo(page, 3)
  await page.getByPlaceholder('描述你想表达的含义').fill('回家')
  await page.getByRole('button', { name: '生成音乐20积分' }).click()
  await page.getByText('当前可用积分不足。是否充值？').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('余额转积分').waitFor()
  expect(await pointsOf(page)).toBe(3)
  await page.getByRole('button', { name: /^2200积分/ }).click()
  await page.getByRole('button', { name: '确认' }).click()
  const opened = page.waitForEvent('popup')
  await page.getByRole('link', { name: '在这部手机上支付' }).click()
  const payment = await opened
  await payment.getByRole('button', { name: '确认支付' }).click()
  await page.getByText('购买成功，现有2203积分').waitFor()
  await page.getByText('余额转积分').waitFor({ state: 'hidden' }) // it closes by itself
  await page.getByRole('button', { name: '生成音乐20积分' }).click()
  await page.getByText('音乐已经生成').waitFor(making)
  // The 3 points left and the 2200 bought made 2203, and the song took 20 of them.
  expect(await pointsOf(page)).toBe(2183)
})

walk('ten headlines are written, edited and copied for one answer', async ({ phone }) => {
  const page = await phone(people.second, '/pages/ai/aiwen?title=爆款标题')
  const before = await pointsOf(page)
  await page.getByPlaceholder('请输入内容').fill('周末整理冰箱')
  await page.getByRole('button', { name: '创作' }).dblclick()
  await page.getByText('10. 周末整理冰箱').waitFor()
  // One point for all ten headlines, although the button was clicked twice.
  expect(await pointsOf(page)).toBe(before - 1)
  await page.getByText('10. 周末整理冰箱').click()
  await page.getByLabel('结果').fill('就用这一个')
  await page.getByRole('button', { name: '复制内容' }).click()
  await page.getByText('已复制').waitFor()
  // The clipboard has to hold the line as it was edited, not as it was written by the AI.
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('就用这一个')
  await page.getByRole('button', { name: '创作' }).click()
  await page.getByText('现在的文字会被换掉').waitFor()
  // Refusing must leave the edited line in place, which the next wait confirms.
  await page.getByRole('button', { name: '取消' }).click()
  await page.getByRole('button', { name: '就用这一个' }).waitFor()

  await page.getByPlaceholder('请输入内容').fill('KeepSilent')
  await page.getByRole('button', { name: '创作' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // The answer must still be outstanding at this point, as the warning on the way back is given
  // for a work under way.
  await page.getByText('AI创作中').waitFor()
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByText('AI还在生成中').waitFor()
})

walk('a song gets its words, goes on, and is joined into one', async ({ phone }) => {
  const page = await phone(people.second, '/pages/ai/aimusic')
  const before = await pointsOf(page)
  await page.getByRole('tab', { name: '自定义模式' }).click()
  await page.getByPlaceholder('请输入歌曲标题').fill('搬家那天')
  await page.getByLabel('歌词', { exact: true }).fill('纸箱堆到了门口，妈妈还在擦窗台')
  await page.getByRole('button', { name: 'AI作词' }).click()
  await expect.poll(() => page.getByLabel('AI写的歌词').inputValue()).toContain('[Ending]')
  await page.getByRole('button', { name: '选择', exact: true }).click()
  await page.getByRole('button', { name: '民谣' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.reload() // what was typed, chosen and written stays until it is ordered
  await expect.poll(() => page.getByLabel('AI写的歌词').inputValue()).toContain('[Ending]')
  // A style picked from the buttons is put into the field with a comma behind it, ready for
  // another.
  expect(await page.getByPlaceholder('请选择或直接输入').inputValue()).toBe('民谣，')
  await page.getByRole('button', { name: '生成音乐20积分' }).click()
  await page.getByText('音乐已经生成').waitFor(making)
  // One order brings two recordings. The length of the first is kept for the sum at the end.
  expect(await page.locator('audio').count()).toBe(2)
  const first = await lengthOf(page, 'audio')

  await page.goto('/pages/ai/index')
  await page.getByRole('tab', { name: '音乐' }).click()
  await page.getByRole('button', { name: '打开搬家那天' }).first().click()
  await page.getByRole('button', { name: '歌词' }).click()
  await page.getByText('[Verse]').waitFor()
  await page.getByRole('button', { name: '延长' }).click()
  await page.getByPlaceholder('从歌曲的哪一秒开始延续').fill('20')
  await page.getByRole('button', { name: '生成音乐20积分' }).click()
  await page.getByText('音乐已经生成').waitFor(making)

  await page.goto('/pages/ai/index')
  await page.getByRole('tab', { name: '音乐' }).click()
  // By now several works bear this title; the first in the list has to be the continuation, since
  // that is what can be joined.
  await page.getByRole('button', { name: '打开搬家那天' }).first().click()
  await page.getByRole('button', { name: '拼接' }).click()
  await page.getByRole('button', { name: '开始拼接免费' }).click()
  await page.getByText('音乐已经生成').waitFor(making)
  // Twenty seconds of the first, and all of the second.
  expect(await lengthOf(page, 'audio')).toBeCloseTo(20 + first, 1)
  // The words cost 1 point, the song 20 and its continuation another 20, which makes 41; joining
  // is free.
  expect(await pointsOf(page)).toBe(before - 41)
})

/** A microphone that hears one tone. */
const hum = () => {
  // This function is handed to the browser, so it may use nothing from this module. The tone goes
  // into a stream instead of the speakers, and the recorder gets that stream as if it came from a
  // microphone.
  navigator.mediaDevices.getUserMedia = () => {
    const context = new AudioContext()
    const tone = context.createOscillator()
    const ear = context.createMediaStreamDestination()
    tone.connect(ear)
    tone.start()
    return Promise.resolve(ear.stream)
  }
}

walk('one’s own face and voice speak a new text', async ({ phone }) => {
  const page = await phone(people.second, '/pages/digital/index')
  await page.addInitScript(hum)
  // A script added like this runs only in pages loaded afterwards, so without the reload the real
  // microphone would be asked for.
  await page.reload()
  const before = await pointsOf(page)
  await page.getByRole('button', { name: '形象克隆' }).click()
  await page.getByRole('button', { name: '我已阅读并同意' }).click()
  await page.getByPlaceholder('请输入形象名称').fill('我自己')
  const clip = shootFilm({ text: '妈妈', width: 368, height: 640, seconds: 24 })
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '上传视频' }).click()
  const file = { name: 'me.mp4', mimeType: 'video/mp4', buffer: Buffer.from(clip) }
  await (await chooser).setFiles(file)
  await page.getByRole('button', { name: '标准训练10积分' }).click()
  await page.getByText('已提交').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('完成', { exact: true }).waitFor(making)

  await page.getByRole('button', { name: '声音克隆' }).click()
  await page.getByPlaceholder('请输入声音名称').fill('我的声音')
  await page.getByRole('button', { name: '开始录音' }).click()
  // The recording is stopped only after a full second, so that there is something to listen to.
  await page.getByText('00:00:01').waitFor()
  await page.getByRole('button', { name: '录音中' }).click()
  await page.getByRole('button', { name: '试听' }).waitFor()
  await page.goBack() // what was recorded waits until it is handed in
  await page.getByRole('button', { name: '声音克隆' }).click()
  await page.getByRole('button', { name: '试听' }).waitFor()
  await page.getByRole('button', { name: '标准训练20积分' }).click()
  await page.getByText('已提交').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('完成', { exact: true }).waitFor(making)

  await page.getByRole('tab', { name: '形象' }).click()
  await page.getByRole('button', { name: '打开我自己' }).click()
  await page.getByPlaceholder('请输入视频标题').fill('周一早上')
  await page.getByRole('button', { name: '选择声音' }).click()
  await page.getByText('我的声音', { exact: true }).last().click()
  // Has a text spoken and returns the length of the sound in seconds. A voice must have been
  // chosen before. It closes the sample again, as the next call needs the form behind it, and
  // leaves its text in the field.
  const speak = async (text: string) => {
    await page.getByPlaceholder('请输入文本内容').fill(text)
    await page.getByRole('button', { name: '试听' }).click()
    await page.getByText('音频时长').waitFor(making)
    const seconds = await lengthOf(page, 'audio')
    await page.getByRole('button', { name: '关闭' }).click()
    return seconds
  }
  const short = await speak('早上好。')
  const long = await speak('早上好，今天只做一件事：把桌子收拾干净。')
  // A sample of fixed length, or one that ignored the new text, would fail here.
  expect(long).toBeGreaterThan(short)
  await page.getByRole('button', { name: '生成视频20积分/分钟' }).click()
  await page.getByText('已提交').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('完成', { exact: true }).waitFor(making)
  // The figure took 10 points, the voice 20 and the film 20, as for one minute. The two samples
  // cost nothing.
  expect(await pointsOf(page)).toBe(before - 50)
  await page.getByRole('button', { name: '打开周一早上' }).click()
  await page.waitForURL('**/pages/digital/play*')
  // The film speaks the text filled in last, so it has to be as long as that sample, to within
  // half a second.
  expect(await lengthOf(page, 'video')).toBeCloseTo(long, 0)
})
