/*
 * Has a founder and a guest act side by side, each on a phone of their own, to see how people
 * enter, leave and switch companies. What connects the two is the clipboard: the founder copies a
 * code or a message with a link, the walk reads it from that page, and the guest uses it. The
 * company somebody is in shows in the member list and in the `groupId` of their session. A page
 * learns what the other person did only after a reload here, which is why the reloads stand
 * between the steps.
 */
import { expect } from 'vitest'
import { people, sessionOf } from './stand'
import { plainWalk, walk } from './walk'

plainWalk(
  'a company is founded, joined by code, gets an administrator and is left',
  async ({ phone }) => {
    const founder = await phone(people.first, '/pages/home/index')
    await founder.getByRole('button', { name: '创建公司' }).click()
    await founder.getByPlaceholder('请输入公司名称').fill('晨光公司')
    await founder.getByRole('button', { name: '确认' }).click()
    await founder.getByText('同事有链接就能打开').waitFor()
    await founder.getByText('知道了').click()
    await founder.getByText('晨光公司 的成员').waitFor()
    await founder.locator('.members').getByRole('button', { name: '邀请加入' }).click()
    await founder.getByText('确认', { exact: true }).click()
    await founder.getByRole('button', { name: '邀请码邀请' }).click()
    await founder.getByText('邀请码已复制').waitFor()
    // Read after the message that confirms the copying; before it, the clipboard may still hold
    // something else.
    const code = await founder.evaluate(() => navigator.clipboard.readText())
    await founder.goBack()

    const guest = await phone(people.second, '/pages/home/index')
    // The group the guest starts in, noted before joining, as the session is changed by it.
    const { groupId: own } = await sessionOf(guest)
    await guest.getByRole('button', { name: '加入公司（邀请码）' }).click()
    await guest.getByPlaceholder('请输入公司邀请码').fill(code)
    await guest.getByText('确定', { exact: true }).click()
    await guest.getByText('成功加入公司').waitFor()
    await guest.getByText('同事有链接就能打开').waitFor()
    await guest.getByText('知道了').click()
    await guest.getByText('晨光公司 的成员').waitFor()
    // The heading above shows the new company already, so the session is compared only after the
    // change is through.
    expect((await sessionOf(guest)).groupId).not.toBe(own)

    // This page was loaded before the guest joined and has to be fetched again to offer a button
    // for them.
    await founder.reload()
    await founder.getByRole('button', { name: '设为管理员' }).click()
    await founder.getByRole('button', { name: '取消管理员' }).waitFor()
    // The second of two quick taps doesn't take it back.
    await founder.mouse.down({ clickCount: 2 })
    await founder.mouse.up({ clickCount: 2 })
    // A reload shows what was stored and not just what the button says at the moment.
    await founder.reload()
    await founder.getByRole('button', { name: '取消管理员' }).waitFor()

    // Somebody who works for themselves again stays there, also after a restart.
    await guest.locator('.companies li', { hasText: '我自己' }).getByText('切换').click()
    await guest.getByText('晨光公司 的成员').waitFor({ state: 'hidden' })
    await guest.reload()
    await guest.locator('.companies li', { hasText: '我自己' }).getByText('当前').waitFor()
    await guest.locator('.companies li', { hasText: '晨光公司' }).getByText('切换').click()
    // Leaving applies to the company one is in, so the switch back has to be finished first.
    await guest.locator('.members').getByRole('button', { name: '邀请加入' }).waitFor()
    await guest.getByRole('button', { name: '退出公司' }).click()
    await guest.getByText('确定', { exact: true }).click()
    await guest.locator('.companies li', { hasText: '晨光公司' }).waitFor({ state: 'hidden' })
    // Another company comes next; what is written there is for its people, too.
    await guest.getByText('您现在在【晨光读书会】').waitFor()

    // Who writes about a person hears who reads it, also on a phone that has just started there.
    await founder.goto('/pages/largedata/index')
    await founder.getByRole('button', { name: '创建人群数据' }).click()
    await founder.getByText('“晨光公司”的同事也能看到').waitFor()
  },
)

walk('an invitation’s link leads through the login and asks once', async ({ phone }) => {
  const founder = await phone(people.first, '/pages/home/index')
  await founder.getByRole('button', { name: '创建公司' }).click()
  // A percent sign followed by such a character is no valid escape: decoding the name without
  // having encoded it throws an error. The question and the heading below must show it unchanged.
  await founder.getByPlaceholder('请输入公司名称').fill('100%甜公司')
  await founder.getByRole('button', { name: '确认' }).click()
  await founder.getByText('知道了').click()
  await founder.locator('.members').getByRole('button', { name: '邀请加入' }).click()
  await founder.getByText('确认', { exact: true }).click()
  await founder.getByRole('button', { name: '链接邀请' }).click()
  await founder.getByText('链接已复制').waitFor()
  const message = await founder.evaluate(() => navigator.clipboard.readText())

  // The copied message holds words around the link; this takes the first run without spaces from
  // http on. Nobody is logged in on this phone, so the link leads to the login first.
  const guest = await phone(undefined, /https?:\S+/.exec(message)![0])
  await guest.getByPlaceholder('输入手机号码').fill(people.second)
  await guest.getByPlaceholder('输入密码').fill('walk-through-1')
  await guest.getByPlaceholder('输入密码').press('Enter')
  await guest.getByText('是否加入到【100%甜公司】公司').waitFor()
  await guest.getByText('确认', { exact: true }).click()
  await guest.getByText('知道了').click()
  await guest.getByText('100%甜公司 的成员').waitFor()
  await guest.reload()
  await guest.getByText('100%甜公司 的成员').waitFor()
  // Counted once the members are shown, so the question is really absent after the reload and not
  // merely late.
  expect(await guest.getByText('是否加入到').count()).toBe(0)
})
