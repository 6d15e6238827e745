import { computed, ref, shallowRef } from 'vue'
import type { Article } from '@/backend/operations'
import type { CatalogueNode } from '@/library/catalogue'
import { addBookNote, getQualityNoteList } from '@/library/notes'
import { askText } from '@/platform/dialogs'
import { requireLogin } from '@/session/session'
import { formatTitle } from '@/text/html'

/** The notes beside a book: all of the person's, whatever they read them in. */
export function useNotes() {
  const found = shallowRef<Article[]>([])
  const noteId = ref<number>()
  const notes = computed(() =>
    found.value.map(({ id, title }): CatalogueNode => {
      const name = formatTitle(title)
      return { id, name, pid: 0, isShow: true, children: [] }
    }),
  )
  const loadNotes = async () => void (found.value = await getQualityNoteList())

  /** Asks for a name and makes the note; its id, once it is there. */
  async function addNote(): Promise<number | undefined> {
    if (!(await requireLogin())) return undefined
    let id: number | undefined
    await askText({
      title: '新建笔记',
      placeholder: '请输入笔记名称',
      ifEmpty: '输入读书笔记',
      save: async (title) => !!(id = (await addBookNote(title.trim()))?.id),
    })
    void loadNotes()
    return id
  }

  return {
    notes,
    noteId,
    loadNotes,
    addNote,
    openNote: (id: number) => (noteId.value = id),
    closeNote: () => (noteId.value = undefined),
  }
}
