import { isOk } from '@/backend/answers'
import type { ArticleDetail, Id } from '@/backend/operations'
import { isNewText } from '@/documents/parts'
import { sheetsIn } from '@/documents/sheetContent'
import { contentOf } from '@/games/playRecord'
import { isMade, type Steps } from '@/games/steps'
import { readRecord } from '@/records/rewrite'
import { store } from '@/session/store'
import type { Sheet } from '@/sheets/core/model'
import { linesOf } from '@/text/html'
import { withoutPrivate } from '@/text/privateText'
import { linkOf } from './circleWays'

const read = async (id: Id): Promise<ArticleDetail | undefined> => {
  const answer = await readRecord(id)
  return isOk(answer) ? answer.data : undefined
}

/** What a circle came to. Whoever may read the play reads the text that this becomes. */
export const summaryOf = (circle?: Sheet) => linesOf(withoutPrivate(circle?.summary.html ?? ''))

/** What one chain came to: its own view, and the objective one with what that was about. */
async function chainText({ info }: ArticleDetail, place: number): Promise<string> {
  const [own, objective] = sheetsIn(info.content)[0]?.[0]?.circles ?? []
  const thought = objective && linkOf(objective) ? await read(linkOf(objective)) : undefined
  const parts = {
    主题描述: thought?.extJson?.thinkIntro,
    主观看法: summaryOf(own),
    客观认知: summaryOf(objective),
  }
  const said = Object.entries(parts).filter(([, text]) => text)
  return [
    `${place}. ${info.title}`,
    ...said.map(([name, text]) => `${name}：${String(text)}`),
  ].join('\n')
}

/**
 * What the other chains of a structure came to, for the one that brings them together. Links and other people's
 * structures name any chains: private ones would be told in a public one.
 */
export async function unionText(structure: Id, union: Id): Promise<string> {
  const stored = await read(structure)
  const steps = (stored && contentOf<Steps>(stored)?.items) ?? []
  const isPart = steps.some(({ id }) => Number(id) === Number(union))
  if (!isPart || String(stored!.info.uid) !== store.uid) return ''
  const chains = await Promise.all(
    steps
      .slice(0, -1)
      .filter(isMade)
      .map(async (step, at) => {
        const chain = await read(step.id)
        return chain && !isNewText(chain.info.content) ? chainText(chain, at + 1) : ''
      }),
  )
  return chains.filter(Boolean).join('\n\n')
}
