/*
 * Opens a document for a page and hands back its state together with `change`, through which the
 * page edits it. `useOpening` supplies the opened record and is given `begin`, which passes the
 * stored text on to `useWhole`. From there the content is read back, both for the page and for the
 * fields stored beside the text. The opened record also decides the kind and whether a reader is
 * told that nothing will be saved.
 */
import { computed } from 'vue'
import { jsonContent, type JsonContent } from '@/documents/jsonContent'
import type { OpenedDocument } from '@/documents/openDocument'
import { isDocument, noDocument } from '@/documents/parts'
import { useKeptCopy } from '@/documents/useKeptCopy'
import { useOpening } from '@/documents/useOpening'
import { useWhole } from '@/documents/useWhole'
import { toast } from '@/platform/dialogs'
import { templateOf } from '@/records/modeTemplate'
import type { ArticleDetail } from '@/backend/operations'
import { isBlankHtml } from '@/text/html'
import {
  hetuFields,
  isHetu,
  newHetu,
  readHetu,
  type HetuContent,
  type HetuKind,
} from '@/documents/hetuContent'

const kinds: readonly HetuKind[] = ['hetu', 'guorizi', 'energy']

/** A document of diagrams and free words, which is kept whole in its article's text. */
export function useHetu(page: { isEmbedded: boolean }) {
  const { opened, record, state, renew, open } = useOpening(page, {
    // `whole` is declared further down, because it needs `keepCopy`, which needs `opened` from
    // here. That works as long as these functions read it only when they are called, not during
    // setup.
    close: () => whole.close(),
    prepare: async ({ article }) => isHetu(article.content) || isDocument(article) || noDocument,
    begin,
    learn: (article) => whole.whole.value?.learn(article),
  })
  const keepCopy = useKeptCopy(opened)
  const whole = useWhole<JsonContent<HetuContent>>({ reloaded, saved: keepCopy })
  const template = computed(() => opened.value && templateOf(opened.value.mode))
  // Falls back to 'hetu' while nothing is opened and for a template of any other type, so it is
  // never undefined.
  const kind = computed(() => kinds.find((one) => one === template.value?.type) ?? 'hetu')
  const content = computed(() => whole.content.value?.value.value)

  // A function declaration, so it can be handed to `useWhole` above.
  function reloaded(article: ArticleDetail) {
    renew(article)
    keepCopy()
  }

  function begin(found: OpenedDocument) {
    const { article: info, extJson, isMine } = found
    const first = () => newHetu(kind.value, template.value?.picture)
    whole.open(
      { info, extJson },
      (text, changed) => jsonContent(text, (stored) => readHetu(stored, first), changed),
      {
        isMine,
        hasSnapshots: false,
        // There is no content until the document has been read; until then no fields are given.
        fields: (stored) => (content.value ? hetuFields(content.value, stored) : {}),
      },
    )
    // People only look at it: what nobody stored would go with the empty documents.
    if (isMine && kind.value === 'energy' && isBlankHtml(info.content))
      change((value) => ({ ...value }))
  }

  // One notice for each call of `useHetu`, not for each edit.
  let isTold = false
  function change(edit: (value: HetuContent) => HetuContent) {
    // Readers may try out words of their own, and know that these stay here.
    if (!opened.value?.isMine && !isTold) {
      isTold = true
      toast('这是别人的文档，你写的不会保存')
    }
    // Readers' edits go through here too, so they see their words; before there is content,
    // nothing happens.
    whole.content.value?.change(edit)
  }

  return {
    opened,
    state,
    record,
    whole,
    kind,
    content,
    open,
    change,
  }
}

export type Hetu = ReturnType<typeof useHetu>
