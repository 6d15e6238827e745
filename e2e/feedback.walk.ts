/*
 * Sends a problem without signing in, then reads the list of problems as the administrator and as
 * an ordinary person.
 */
import { people } from './stand'
import { walk } from './walk'

walk(
  'a visitor tells a problem, the administrator reads it, others see nothing',
  async ({ phone }) => {
    const visitor = await phone(undefined, '/pages/help/userFeedback')
    await visitor.getByPlaceholder('请输入你的联系方式').fill('阿树')
    await visitor.getByPlaceholder('请输入', { exact: true }).fill('书里的字太小')
    await visitor.getByRole('button', { name: '提交' }).click()
    await visitor.getByText('问题已提交').waitFor()

    const reader = await phone(people.admin, '/pages/help/feedbacks')
    await reader.getByText('书里的字太小').waitFor()
    const other = await phone(people.first, '/pages/help/feedbacks')
    // The empty list has to be drawn first: `count()` does not wait and would find nothing on a
    // page that is still loading.
    await other.locator('.page.shown .empty').waitFor()
    if (await other.getByText('书里的字太小').count()) throw new Error('a stranger reads it')
  },
)
