import type { Page } from 'playwright-core'
import type { ArticleDetail } from '@/backend/operations'
import { callAs } from './accounts'

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** The play that a page shows. */
export const playOf = (page: Page) => new URL(page.url()).searchParams.get('gameId')!

/** A record as the server keeps it now. */
export const stored = async (page: Page, id: string) =>
  (await callAs<ArticleDetail>(page, '/10001/cms/news/detail/v2', { id })).info
