import { ref, watch, type Ref } from 'vue'
import { isOk } from '@/backend/answers'
import type { Id } from '@/backend/operations'
import { sheetsIn } from '@/documents/sheetContent'
import { idIn, type LinkedDocument } from '@/games/linkedDocument'
import type { Play } from '@/games/playRecord'
import { changesSaved, readRecord } from '@/records/rewrite'
import { isGrid } from '@/sheets/core/cells'
import { extractTextFromHTML } from '@/text/html'

/** What a document of flow sheets comes to: a summary, else what was written first; "" while there is nothing. */
async function firstWords(id: Id): Promise<string> {
  const answer = await readRecord(id)
  if (!isOk(answer)) return ''
  for (const sheet of sheetsIn(answer.data.info.content).flat()) {
    if (isGrid(sheet)) continue
    const cells = [sheet.summary, ...sheet.columns.flatMap(({ flow, summary }) => [flow, summary])]
    const words = cells.map(({ html }) => extractTextFromHTML(html).trim()).find(Boolean)
    if (words) return words
  }
  return ''
}

/** What was written in the documents of a play, read again whenever one was closed. */
export function useFirstWords<Name extends string>(
  play: Play,
  links: Record<Name, LinkedDocument>,
  opened: Ref<LinkedDocument | undefined>,
) {
  const words = ref<Partial<Record<string, string>>>({})
  async function read() {
    await changesSaved()
    const all = Object.entries<LinkedDocument>(links).map(async ([name, { field }]) => {
      const id = idIn(play.info?.[field])
      return [name, id ? await firstWords(id) : '']
    })
    words.value = Object.fromEntries(await Promise.all(all))
  }
  watch(opened, (now) => now || void read(), { immediate: true })
  return words as Ref<Partial<Record<Name, string>>>
}
