import type { Id } from '@/backend/operations'
import { modeIds } from '@/settings/catalogue'
import { globalData } from '@/settings/globalData'
import { writeAudio } from './audioLink'
import { documentRoute, type Route } from './documentKinds'
import { isPlayedAsDocument, lineOf, type Game } from './gameCatalogue'
import { getDefaultData, getWuJiegouData, roundTitle } from './gameUtils'
import { addDocument } from './newDocument'
import type { Host, NewRecord, Readers } from './newRecord'

/** The record with which a play begins. Its title and keywords are the game's name unless they are said. */
interface Beginning extends NewRecord {
  readers?: Readers
  /** The play is a document itself, of that kind and in the game's way of thinking. */
  kind?: string
  stored?: (game: Game) => unknown
  /** Documents that are made before the play, whose `audio` and `tags` name them. */
  flows?: (game: Game) => { title: string; modeId: Id }[]
}

// Fields of the mascot, which a play begins without, and of the newest drawing.
const picture = { pic: '', video: '' }
const person = { ...picture, author: '' }
const steps = { audio: '', tags: '', video: '', status2: 0 }
const menu = ({ child, name }: Game) => getWuJiegouData(child, name)
const together: Beginning = { kind: 'project', readers: 'organisation', ...person }

/** By the keys of the games; the first line that fits counts. */
const beginnings: [games: string, Beginning][] = [
  [
    'energy',
    {
      readers: 'organisation',
      categoryId: globalData.gameCID.monopolyRecords,
      title: '大富翁游戏',
      income: '',
      keywords: ',',
      audio: '0',
      tags: '0',
      status2: 0,
      ...person,
    },
  ],
  ['relax', { title: '心理松弛', keywords: ',', audio: '0', tags: '0', author: '0', ...picture }],
  ['hope', { keywords: undefined, tags: '0', author: '0', ...picture }],
  ['scratch manifest', { keywords: undefined, audio: '', ...person }],
  ['evolution', together],
  ['forward jiegou', { ...together, status2: 0 }],
  ['radar', { stored: () => ({ items: [] }), keywords: 'radar', tags: '', ...picture }],
  ['imagine', { kind: 'hetu', title: '新的创新想象', keywords: '思考圈:创新想象', status2: 0 }],
  ['pocket', { kind: 'zuhe', title: '新的zevo', keywords: '思考圈:zevo', status2: 0 }],
  ['periodsitcom', { kind: 'zuhe', keywords: '思考圈:时光情景剧', status2: 0 }],
  ['acco', { kind: 'zuhe', ...picture }],
  ['spacetime wanxiang fields life', { stored: ({ en }) => getDefaultData(en), ...steps }],
  ['wjg-* stairs findway kehufields', { stored: menu, ...steps }],
  [
    'kaixin*',
    {
      flows: ({ name, cateid }) => [{ title: `${name}流水`, modeId: cateid }],
      tags: '',
      status2: 0,
      ...picture,
    },
  ],
  [
    'mycreate',
    {
      flows: () => [
        { title: '继往', modeId: modeIds.story.past },
        { title: '开来', modeId: modeIds.story.future },
      ],
      status2: 0,
      ...picture,
    },
  ],
  [
    'myfilm',
    {
      flows: () => [
        { title: ' ', modeId: modeIds.film.known },
        { title: ' ', modeId: modeIds.film.future },
      ],
      status2: 0,
      ...picture,
    },
  ],
  [
    'newenergy',
    {
      flows: () => [{ title: '大富翁Moravel', modeId: modeIds.boardGame }],
      stored: menu,
      title: roundTitle,
      tags: '-1,-1,-1,-1',
      status2: 0,
      ...picture,
    },
  ],
  ['*', { kind: 'zuhe', tags: '0,0,0,0', status2: 0, ...person }],
]

/** The page of a new play that is a document; undefined for those that the games' own page plays. */
export function documentOfPlay({ en, cateid, pid }: Game, id: Id): Route | undefined {
  if (!isPlayedAsDocument(en)) return undefined
  return documentRoute({ kind: lineOf(beginnings, en)!.kind!, id, modeId: cateid, parentId: pid })
}

/** Gives the new record's id; a refusal is told and gives nothing. */
const create = async (readers: Readers, record: NewRecord): Promise<Id | undefined> =>
  (await addDocument(readers, { descript: ' ', ...record }))?.id

/**
 * Whose a play is that is begun in a document: whoever reads that reads the play, and only its player writes. What
 * people play together is for the document's organisation in any case.
 */
function readersIn(host: Host, usual: Readers): Readers {
  if (usual === 'organisation') return host.organizeId ? { ...host, isDraft: false } : usual
  return host.isDraft ? usual : { ...host, organizeEditable: false }
}

/** Starts a new play of a game; gives its record's id, or nothing when it couldn't be made. */
export async function handleStartGame(
  start: Game | { en: 'energy' },
  within?: Readers,
): Promise<Id | undefined> {
  const game: Game = { name: '', cateid: 0, pid: 0, ...start }
  const { en, name: title, cateid: modeId, pid } = game
  const { readers: usual = 'author', kind, stored, flows, ...fields } = lineOf(beginnings, en)!
  const readers = typeof within === 'object' ? readersIn(within, usual) : usual
  const made: Id[] = []
  for (const flow of flows?.(game) ?? []) {
    const parentId = globalData.thinkCateId_tamrix
    const audio = writeAudio({ kind: 'zuhe', modeId: flow.modeId, parentId })
    const id = await create(readers, { categoryId: globalData.itemcate, title: flow.title, audio })
    if (!id) return undefined
    made.push(id)
  }
  const [audio, tags] = made.map(String)
  return create(readers, {
    categoryId: globalData.gameCID.energyChainRecords,
    income: en,
    title,
    keywords: title,
    ...(kind && { audio: writeAudio({ kind, modeId, parentId: pid }) }),
    ...(stored && { content: JSON.stringify(stored(game)) }),
    ...fields,
    ...(audio && { audio }),
    ...(tags && { tags }),
  })
}
