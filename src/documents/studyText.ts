import { answered, isOk } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { tenantArticle } from '@/backend/tenants'

/** What a document studies: the text, and what is said about it. */
export interface StudyText {
  readonly text: string
  readonly comment: string
}

/** A line across the article parts the two; what follows a second one isn't shown. */
function splitStudy(html: string): StudyText {
  const [, text = html, comment = ''] = /^(.+?)<hr \/>(.*?)(?:<hr \/>|$)/s.exec(html) ?? []
  return { text, comment }
}

export async function readStudyText(tenant: string, id: Id): Promise<StudyText | undefined> {
  const answer = await answered(tenantArticle(tenant, id))
  return isOk(answer) ? splitStudy(answer.data.info.content) : undefined
}
