import { ref, watch, type Ref } from 'vue'
import { answered, isOk } from '@/backend/answers'
import { cmsArticleDetail, type Id } from '@/backend/operations'
import { readParts } from '@/documents/parts'
import { idIn, type LinkedDocument } from '@/games/linkedDocument'
import type { Play } from '@/games/playRecord'
import { changesSaved } from '@/records/rewrite'
import { store } from '@/session/store'
import { isGrid } from '@/sheets/core/cells'
import { readContentSheet } from '@/sheets/core/contentLayout'
import { extractTextFromHTML } from '@/text/html'

/** What a document of flow sheets comes to: a summary, else what was written first; "" while there is nothing. */
async function firstWords(id: Id): Promise<string> {
  const answer = await answered(cmsArticleDetail(id, store.token))
  if (!isOk(answer)) return ''
  for (const part of readParts(answer.data.info.content)) {
    const stored = 'value' in part && Array.isArray(part.value) ? part.value : []
    for (const sheet of stored.map((one) => readContentSheet(one))) {
      if (!sheet || isGrid(sheet)) continue
      const cells = [
        sheet.summary,
        ...sheet.columns.flatMap(({ flow, summary }) => [flow, summary]),
      ]
      const words = cells.map(({ html }) => extractTextFromHTML(html).trim()).find(Boolean)
      if (words) return words
    }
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
