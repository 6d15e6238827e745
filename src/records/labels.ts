/** A label of one list of records. Records carry `originName`; people see and rename `newName`. */
export interface RecordLabel {
  originName: string
  newName: string
}

/** Always first; it stands for no label and can't be changed. */
export const everything: RecordLabel = { originName: '全部', newName: '全部' }

const isLabel = (entry: unknown): entry is RecordLabel =>
  typeof (entry as RecordLabel | null)?.originName === 'string' &&
  typeof (entry as RecordLabel).newName === 'string'

/** Labels to choose from. */
export const labelChoices = (labels: readonly RecordLabel[]) =>
  labels.map(({ originName, newName }) => ({ value: originName, text: newName }))

/** What is stored for a list; anything that is no list of labels counts as none. */
export function readLabels(stored: unknown): RecordLabel[] {
  const entries = Array.isArray(stored) ? stored.filter(isLabel) : []
  return [everything, ...entries.filter(({ originName }) => originName !== everything.originName)]
}

export type LabelChange = (labels: RecordLabel[]) => RecordLabel[]

/** A second label of the same name gets a mark of its own, so that their records stay apart. */
export const addLabel =
  (name: string, now = Date.now()): LabelChange =>
  (labels) => {
    const isTaken = labels.some(({ originName }) => originName === name)
    const originName = isTaken ? name + Math.trunc(now / 1000) * 1000 : name
    return [...labels, { originName, newName: name }]
  }

export const deleteLabel =
  (key: string): LabelChange =>
  (labels) =>
    labels.filter(({ originName }) => originName !== key || key === everything.originName)

/** Records stay under a renamed label; without a name it goes. */
export const renameLabel = (key: string, newName: string): LabelChange =>
  newName
    ? (labels) => labels.map((entry) => (entry.originName === key ? { ...entry, newName } : entry))
    : deleteLabel(key)

/** Changes places with the neighbour; "全部" stays first. */
export const moveLabel =
  (key: string, step: 1 | -1): LabelChange =>
  (labels) => {
    const from = labels.findIndex(({ originName }) => originName === key)
    const to = from + step
    if (from < 1 || to < 1 || to >= labels.length) return labels
    return labels.with(from, labels[to]!).with(to, labels[from]!)
  }

export type LabelAction = '编辑' | '删除' | '前移' | '后移'

/** What can be done with the label at a place. */
export function labelActions(place: number, count: number): LabelAction[] {
  if (place < 1) return []
  if (place === 1) return ['编辑', '删除', '后移']
  return place === count - 1 ? ['编辑', '删除', '前移'] : ['编辑', '删除', '前移', '后移']
}

/**
 * What the tags of a record say: its label, and before that the ids of those who take part, or of the document
 * that goes on from it.
 */
interface Tags {
  readonly ids: readonly string[]
  readonly label: string
}

export function readTags(tags = ''): Tags {
  const named = /^(?:\d{7}(?:,|$))*/.exec(tags)![0]
  return { ids: named.split(',').filter(Boolean), label: tags.slice(named.length) }
}

/** The tags of a record after a change of one part; the other stays. */
export function changeTags(tags: string | undefined, change: Partial<Tags>): string {
  const { ids, label } = { ...readTags(tags), ...change }
  return [...ids, label].filter(Boolean).join()
}
