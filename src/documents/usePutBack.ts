import { watch, type Ref } from 'vue'
import { answered, isClosed } from '@/backend/answers'
import { cmsArticleDetail, type Id } from '@/backend/operations'
import { confirmed } from '@/platform/dialogs'
import { handRests, tellAtRest } from '@/platform/dialogs/handRests'
import { isCaretSet } from '@/platform/system'
import { store } from '@/session/store'
import { findNode, keeping, type StepEdit, type StepNode, type StepTree } from './stepTree'

interface Steps {
  tree: Readonly<Ref<StepTree | undefined>>
  change: (...edits: StepEdit[]) => Promise<boolean>
}

/**
 * Another phone may delete the entry in whose document somebody is writing: it would be stored where nobody
 * finds it. They can put the entry back.
 */
export function usePutBack({ tree, change }: Steps, shownKey: () => string | undefined) {
  let key: string | undefined
  let around: StepEdit[] = []
  let id: Id | undefined

  async function ask(lost: StepEdit[], document?: Id) {
    // It closed to those who came by a link: what they put back would open for no friend.
    const answer = document && (await answered(cmsArticleDetail(document, store.token)))
    if (answer && isClosed(answer))
      return tellAtRest('你正在写的这一步刚刚被删除了。还要留着的文字，请先复制再离开。')
    await handRests()
    const content = '你正在写的这一步刚刚被删除了，离开后就找不到里面的文字。要放回去吗？'
    if (await confirmed({ content, cancelText: '不用了', confirmText: '放回去' }))
      void change(...lost)
  }

  // At once: the text that somebody writes in may go with the entry.
  watch(
    () => [tree.value, shownKey()] as const,
    ([, now]) => {
      const before = now === key ? around : []
      key = now
      around = now ? keeping(tree.value, now) : []
      if (!around.length && before.length && isCaretSet()) void ask(before, id)
      const entry = now && tree.value && findNode(tree.value, now)
      id = entry ? (entry.node as StepNode & { id?: Id }).id : undefined
    },
    { flush: 'sync', immediate: true },
  )
}
