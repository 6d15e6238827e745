import { watch, type Ref } from 'vue'
import { confirmed } from '@/platform/dialogs'
import { handRests } from '@/platform/dialogs/handRests'
import { isCaretSet } from '@/platform/system'
import { keeping, type StepEdit, type StepTree } from './stepTree'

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

  async function ask(lost: StepEdit[]) {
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
      if (!around.length && before.length && isCaretSet()) void ask(before)
    },
    { flush: 'sync', immediate: true },
  )
}
