import { readPageList, readPageText } from '@/backend/pageText'
import { isOk } from '@/backend/answers'
import { tenantCategory } from '@/backend/tenants'
import type { Id } from '@/backend/operations'
import { keptMode } from '@/records/modeTemplate'
import { tenantOfModes } from '@/records/modes'
import { rewrite } from '@/records/rewrite'
import { categoryIds, modeIds } from '@/settings/catalogue'
import { mixAndMatch, withHeads } from './cards'
import type { LinkedDocument } from './linkedDocument'

/** What lies around the heart of a card game: pictures in groups, and the words that come up. */
export interface CardScene {
  title: string
  textKey?: number
  data: { name?: string; child: string[] }[]
  defaultIndex?: number
  /** Into how many parts its picture is divided: two, if nothing is said. */
  sectors?: number
}

/** Which of its groups a tap on a game's picture shows; `turn` is counted with the clock from the top. */
export function groupAt(turn: number, sectors = 2): number {
  if (sectors === 2) return turn < 0.25 || turn >= 0.75 ? 1 : 0
  // Of three parts one lies on top; all others begin there.
  const start = sectors === 3 ? 1 / 6 : 0
  return Math.floor(((turn + start) % 1) * sectors)
}

export async function readCardScene(game: string): Promise<CardScene | undefined> {
  const scenes = await readPageList<CardScene>(87)
  return scenes.find(({ title }) => title === game)
}

/** What is written beside the cards: one thinks there, goes on from there, and reads there. */
export const cardDocuments = (modeId: Id, isStep: boolean) =>
  ({
    thinking: { field: 'audio', modeId, title: '看着牌想一想', descript: ' ' },
    model: { field: 'tags', modeId: modeIds.eightSteps, title: '看着牌深想' },
    reading: {
      field: 'video',
      modeId: isStep ? modeIds.knowledge : modeIds.studyWithLesson,
      title: '看着牌读一读',
    },
  }) satisfies Record<string, LinkedDocument>

/** A document that nobody wrote in yet has words around the theme as its heads, whichever is chosen last. */
export async function nameHeads(id: Id, modeId: Id, theme: string, scene?: CardScene) {
  const text = scene?.textKey ? await readPageText(scene.textKey).catch(() => '') : ''
  const tenant = await tenantOfModes(categoryIds.thinking).catch(() => '')
  const mode = await tenantCategory(tenant, modeId).catch(() => undefined)
  if (!text || !isOk(mode)) return
  const modeData = keptMode(withHeads(mode.data, mixAndMatch(text, theme)))
  await rewrite(id, ({ info, extJson }) =>
    info.content.trim() || info.title === theme
      ? undefined
      : { title: theme, postJsonString: JSON.stringify({ ...extJson, modeData }) },
  )
}
