import type { Page } from 'playwright-core'
import type { ArticleDetail } from '@/backend/operations'
import { sessionOf } from '../stand'

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** The play that a page shows. */
export const playOf = (page: Page) => new URL(page.url()).searchParams.get('gameId')!

/** A record as the server keeps it now. */
export async function stored(page: Page, id: string): Promise<ArticleDetail['info']> {
  const { token = '' } = await sessionOf(page)
  const path = `/10001/cms/news/detail/v2?id=${id}&token=${token}`
  const answer = await page.evaluate((url) => fetch(url).then((found) => found.json()), path)
  return (answer as { data: ArticleDetail }).data.info
}
