/*
 * Walks through the list of documents: making folders, moving, deleting, restoring, dragging and
 * sharing. Helpers find a record by a part of its title and open its menu, and each walk then
 * checks the titles that a tab or the bin shows. The steps of a walk build on each other, as the
 * folder made at its start is the one that is later filled, thrown away and brought back. The list
 * fills late, so titles are polled, and where something must be absent the walk first waits for a
 * sign that loading is over.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { sharedDocument } from './parts/documents'
import { logIn, people } from './stand'
import { walk } from './walk'

/**
 * Matches any record that contains the text, so a part of a title is enough. It has to fit a
 * single record, because a tap on a locator with several matches fails.
 */
const record = (page: Page, title: string) => page.locator('.record', { hasText: title })
/**
 * Doesn't wait and returns an empty list while nothing is shown, so it is polled or read after a
 * record is known to be there.
 */
const titles = (page: Page) => page.locator('.record .title').allTextContents()

/**
 * The button is looked for inside the record, but the menu entry on the whole page, since the menu
 * needn't lie within the record. The exact name keeps a longer entry from matching.
 */
async function choose(page: Page, title: string, action: string) {
  await record(page, title).getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('menuitem', { name: action, exact: true }).tap()
}
const confirm = (page: Page) => page.getByRole('button', { name: '确定' }).tap()

/**
 * Stands in the account beforehand: the walks wait for it or use it without making it.
 */
const moving = '周末搬家怎么安排'

walk('a document goes into a folder, into the bin, and back into its folder', async ({ phone }) => {
  const page = await phone(people.first, '/pages/cloud-document/index')
  await page.setViewportSize({ width: 360, height: 740 })
  await record(page, moving).waitFor()
  await page.getByRole('button', { name: '新建' }).tap()
  await page.getByText('文件夹', { exact: true }).tap()
  await page.getByRole('textbox', { name: '新建文件夹' }).fill('2025计划')
  await page.getByRole('button', { name: '最外层' }).tap()
  await confirm(page)
  // The new folder is opened as soon as it is made, hence the empty message. The walk has to go
  // back to the outer tab to find the document.
  await page.getByText('这里还没有文件').waitFor()

  await page.getByRole('tab', { name: '思考' }).tap()
  await choose(page, moving, '移动')
  await page.getByRole('dialog').getByRole('button', { name: '2025计划' }).tap()
  await confirm(page)
  await page.getByText('移动成功').waitFor()
  // Outside the folder the record is still listed, now with the name of the folder on it.
  await record(page, moving).getByText('2025计划').waitFor()
  await page.getByRole('tab', { name: '2025计划' }).tap()
  await expect.poll(() => titles(page)).toEqual([moving])

  await choose(page, moving, '删除')
  await confirm(page)
  await page.getByText('已删除').waitFor()
  // After a reload the list is fetched again, so the empty folder isn't just the page's own memory
  // of the deletion.
  await page.reload()
  await page.getByRole('tab', { name: '2025计划' }).tap()
  await page.getByText('这里还没有文件').waitFor()
  await page.getByRole('button', { name: '回收站' }).tap()
  await choose(page, moving, '恢复')
  await confirm(page)
  await page.getByText('已恢复').waitFor()
  await page.getByRole('button', { name: '离开回收站' }).tap()
  await page.getByRole('tab', { name: '2025计划' }).tap()
  // The restored document is looked for in the folder and not in the outer list: restoring has to
  // remember where it lay.
  await expect.poll(() => titles(page)).toEqual([moving])

  // What is written in a folder lies there.
  await page.getByRole('button', { name: '新建' }).tap()
  await page.getByText('文件', { exact: true }).tap()
  await page.getByRole('textbox', { name: '输入主题' }).fill('新家缺什么')
  await page.getByRole('searchbox').last().fill('九步梳理')
  await page.getByRole('dialog').getByRole('button', { name: '九步梳理' }).tap()
  await page.waitForURL('**/pages/think/project*')
  // Waits until the new document has drawn its cells, so that going back doesn't interrupt its
  // making.
  await page.locator('[data-k]').first().waitFor()
  await page.goBack()
  // The newer document comes first. The order is part of the check.
  await expect.poll(() => titles(page)).toEqual(['新家缺什么', moving])

  // The folder itself goes into the bin with all that it holds, and comes back with it.
  const menu = page.getByRole('button', { name: '文件夹2025计划的菜单' })
  await menu.tap()
  await page.getByRole('menuitem', { name: '删除' }).tap()
  await confirm(page)
  await page.getByText('已删除').waitFor()
  expect(await page.getByRole('tab', { name: '2025计划' }).count()).toBe(0)
  await page.getByRole('button', { name: '回收站' }).tap()
  await menu.waitFor()
  // The loading sign has to be gone first. While it shows, the message for an empty bin would be
  // missing anyway and the next check would prove nothing.
  await expect.poll(() => page.locator('.page.shown [role="status"]').count()).toBe(0)
  expect(await page.getByText('暂无内容').count()).toBe(0) // a folder is something
  // The same locator serves here and in the outer list, since the menu button of the folder has
  // the same name in the bin.
  await menu.tap()
  await page.getByRole('menuitem', { name: '恢复' }).tap()
  await page.getByText('确定要恢复吗').waitFor()
  await page.keyboard.press('Enter') // answers the question only: the menu behind it stays closed
  await page.getByRole('button', { name: '离开回收站' }).tap()
  await page.getByRole('tab', { name: '2025计划' }).tap()
  await expect.poll(() => titles(page)).toEqual(['新家缺什么', moving])

  // An emptied bin keeps no folder; the documents that lay in it are still there.
  await menu.tap()
  await page.getByRole('menuitem', { name: '删除' }).tap()
  await confirm(page)
  await page.getByRole('button', { name: '回收站' }).tap()
  await page.getByRole('button', { name: '清空' }).tap()
  await confirm(page)
  await page.getByText('暂无内容').waitFor()
  await page.getByRole('button', { name: '离开回收站' }).tap()
  // The outer list holds other documents too, so this asks whether the title is among them and not
  // for the whole list.
  await expect.poll(() => titles(page)).toContain('新家缺什么')
})

// Makes its own browser context with a wide window, because the phone of the other walks is driven
// by touch and dragging needs a mouse.
walk('with a mouse, documents and folders are dragged into folders', async ({ stand, browser }) => {
  const { token, uid } = await logIn(stand.url, people.first)
  const window = { baseURL: stand.url, viewport: { width: 1000, height: 800 } }
  const context = await browser.newContext(window)
  // Runs before the scripts of each page in this context, so the app finds the session at its very
  // first start and no login form comes up.
  await context.addInitScript(
    (session) => localStorage.setItem('lifeData', session),
    JSON.stringify({ token, uid: String(uid) }),
  )
  const page = await context.newPage()
  await page.goto('/pages/cloud-document/index')
  for (const name of ['家里', '装箱']) {
    // Making a folder leads into it. Without going back to the outer tab each time, 装箱 would be
    // made inside 家里, and there would be nothing to drag.
    await page.getByRole('tab', { name: '思考' }).click()
    await page.getByRole('button', { name: '新建' }).click()
    await page.getByText('文件夹', { exact: true }).click()
    await page.getByRole('textbox', { name: '新建文件夹' }).fill(name)
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByRole('navigation', { name: '位置' }).getByText(name).waitFor()
  }
  await page.getByRole('tab', { name: '思考' }).click()
  const folder = (name: string) => page.locator('.folders li', { hasText: name })
  await record(page, moving).dragTo(folder('装箱'))
  await record(page, moving).getByText('装箱').waitFor()
  await folder('装箱').dragTo(folder('家里'))
  // Two folders stood here. Once one lies inside the other, a single one is left on this level.
  await expect.poll(() => page.locator('.folders li').count()).toBe(1)
  await folder('家里').click()
  // Who taps twice on a folder doesn't open what comes up below the finger.
  await folder('装箱').click()
  await expect.poll(() => titles(page)).toEqual([moving])
  // The pointer hasn't moved since the click on the folder, and the document has come up beneath
  // it. A press with a click count of 2 is the second half of a double click, and it must not open
  // that document.
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  await record(page, moving).getByRole('button', { name: '菜单' }).click()
  await page.getByRole('menuitem', { name: '移动' }).waitFor()
  await context.close()
})

walk('what others share and what was drawn have folders of their own', async ({ phone }) => {
  const { mine, theirs } = await sharedDocument(phone)
  // Kept now, while the shared document is open. The walk comes back by it after the document has
  // been thrown away.
  const link = theirs.url()
  await mine.getByRole('button', { name: '表格操作' }).first().click()
  await mine.getByRole('menuitem', { name: '保存图片' }).click()
  await mine.getByRole('dialog').locator('img').waitFor()
  await mine.goto('/pages/cloud-document/index')
  await mine.getByRole('tab', { name: '游戏' }).waitFor()
  await mine.getByRole('tab', { name: '图片' }).tap()
  await record(mine, '一起想').getByRole('img').waitFor()

  await theirs.goto('/pages/cloud-document/index')
  // Waits for a record that is known to be there. In a list that is still empty the shared title
  // would be missing too, and the check below would pass for nothing.
  await record(theirs, '读书会下半年选书').waitFor()
  expect((await titles(theirs)).join()).not.toContain('一起想')
  await theirs.getByRole('tab', { name: '共享' }).tap()
  await record(theirs, '一起想').getByText('林小满').waitFor()
  // The mark 【参与】 belongs to the title as the list shows it, not to the name that is edited: it is
  // still there after the renaming, as the last check shows.
  await choose(theirs, '一起想【参与】', '重命名')
  await theirs.getByRole('textbox', { name: '名称' }).fill('和小满一起')
  await confirm(theirs)
  const open = async () => {
    await record(theirs, '和小满一起').locator('.open').tap()
    await theirs.locator('[data-k]').first().waitFor()
    // Lets the requests of the visit end before the walk leaves the page, which could otherwise
    // cut them off.
    await theirs.waitForLoadState('networkidle')
  }
  await open()
  await theirs.goBack()

  // Who threw it away may look at it in the bin; coming again by the link brings that one back.
  await choose(theirs, '和小满一起', '删除')
  await confirm(theirs)
  await theirs.goto('/pages/cycle/index')
  await open()
  await theirs.goBack()
  await record(theirs, '和小满一起').waitFor()
  await theirs.goto(link)
  await theirs.locator('[data-k]').first().waitFor()
  await theirs.waitForLoadState('networkidle')
  await theirs.goto('/pages/cloud-document/index')
  await theirs.getByRole('tab', { name: '共享' }).tap()
  // Exactly one entry, under the name given before the deletion. Coming by the link neither adds a
  // second entry nor brings the old name back.
  await expect.poll(() => titles(theirs)).toEqual(['和小满一起【参与】'])
})
