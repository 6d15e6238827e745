import { readGroups, sheetsOf, type StoredGroups } from '@/sheets/core/contentGroups'
import { textsOf } from '@/sheets/core/mergeSheets'
import type { Cell, Sheet } from '@/sheets/core/model'
import {
  createContentStore,
  type ContentStore,
  type ContentStoreOptions,
  type LeftSheets,
} from '@/sheets/store/contentStore'
import {
  isNewText,
  readAlbum,
  readPanorama,
  readParts,
  writePart,
  writeParts,
  type Part,
} from './parts'
import type { WholeContent } from './wholeDocument'

export interface SheetContent extends WholeContent {
  readonly store: ContentStore
}

interface Kept extends LeftSheets {
  readonly text: string
}

type Group = { readonly value: readonly unknown[] }
const isGroup = (part: Part): part is Group => 'value' in part && Array.isArray(part.value)
const groupsOf = (parts: readonly Part[]): StoredGroups =>
  parts.filter(isGroup).map(({ value }) => value)

/** The sheets that stand in a document's text, by its parts; only to be read. */
export const sheetsIn = (text: string): Sheet[][] =>
  sheetsOf(readGroups(readParts(text).map((part) => (isGroup(part) ? part.value : []))))

/** The texts of what was kept that nobody has stored, however the document is read. */
export function leftTexts(kept: unknown): string[] {
  const { text, earlier } = kept as Kept
  const cells = [readParts, readAlbum, readPanorama].flatMap((read) =>
    sheetsOf(readGroups(groupsOf(read(text))))
      .flat()
      .flatMap(textsOf),
  )
  const isLeft = ({ key, html }: Cell) => key in earlier && earlier[key]![0] !== html
  return [...new Set(cells.filter(isLeft).map(({ html }) => html))]
}

const written = new WeakMap<object, string>()

/** The store gives the same record until its sheet changes: only then it is put into words again. */
function writeRecord(record: unknown): string {
  if (!record || typeof record !== 'object') return writePart(record)
  const text = written.get(record) ?? writePart(record)
  written.set(record, text)
  return text
}

/** The sheets of a document whose text has a part for each group of them; other parts stay as they are. */
export function sheetContent(
  first: readonly Part[],
  options: ContentStoreOptions,
  readText = readParts,
): SheetContent {
  let parts = first
  const store = createContentStore(groupsOf(parts), options)
  const write = () => {
    const groups = store.records()[Symbol.iterator]()
    return writeParts(
      parts.map((part) =>
        isGroup(part) ? { text: `[${groups.next().value?.map(writeRecord).join()}]` } : part,
      ),
    )
  }
  return {
    store,
    get unsaved() {
      return store.unsaved
    },
    write,
    sending: store.sending,
    take(text) {
      // An emptied document doesn't take the sheets from the other phone.
      if (isNewText(text)) return
      parts = readText(text)
      store.reset(groupsOf(parts))
    },
    backup: store.records,
    bringBack: (state) => store.bringBack(state as StoredGroups),
    keep: (): Kept => ({ text: write(), ...store.left() }),
    restore(kept, isSame) {
      const { text, ...left } = kept as Kept
      const own = readText(text)
      if (isSame) parts = own // what is stored may be no document yet
      store.restore(groupsOf(own), left, isSame)
    },
  }
}
