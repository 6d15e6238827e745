import { isNone, isOk, type ApiResponse } from '@/backend/answers'
import { unsentTexts } from '@/documents/unsentTexts'
import type { useCellDocument } from '@/documents/useCellDocument'
import { copyText } from '@/platform/clipboard'
import { confirmed, toast } from '@/platform/dialogs'
import { closeOpenCell } from '@/sheets/ui/useOpenCell'

/** What the back end answers about articles that only their author reads. */
const CLOSED = 50000

/**
 * Notices when the author keeps a document to themselves while others write in it: these are told once
 * and go on reading what they see, until it is open again.
 */
export function useClosing({ opened }: Pick<ReturnType<typeof useCellDocument>, 'opened'>) {
  async function tell(id: number) {
    closeOpenCell()
    const texts = unsentTexts(id)
    const content = '创建者关闭了协同，现在只能看'
    if (!texts.length) return void confirmed({ content, showCancel: false })
    const question = `${content}。你写的文字还有${texts.length}段没有存上`
    const answer = { confirmText: '复制这些文字', cancelText: '先留着' }
    if (!(await confirmed({ content: question, ...answer }))) return
    toast((await copyText(texts.join('\n\n'))) ? '已复制' : '复制失败')
  }

  /** Takes the answers to the questions for what others wrote. */
  return (answer: ApiResponse) => {
    const { value: found } = opened
    const isOpen = isOk(answer) || isNone(answer)
    if (!found || found.isMine || isOpen === found.isOpen) return
    if (!isOpen && answer.code !== CLOSED) return
    opened.value = { ...found, isOpen }
    if (isOpen) toast('协同已开启')
    else void tell(found.article.id)
  }
}
