/*
 * Joins the user's text and a filled template into one question, asks the paid AI, and streams the
 * cleaned answer into the output. The question counts as asked once it is ordered; from then on
 * the host hears a start, a save for each piece of text, and a finish. Typing by hand goes through
 * the same output and is saved too.
 */
import { ref, type Ref } from 'vue'
import type { RelayMessage } from '@/ai/relay'
import { usePaidAnswer } from '@/ai/paidAnswer'
import { useRewriting } from '@/ai/useRewriting'
import { copyText } from '@/platform/clipboard'
import { toast } from '@/platform/dialogs'
import { cleanOutput, fillTemplate, type WriteTemplate } from './writeTemplates'

const BUSY = 15_000

export interface WriteHost {
  start(): void
  save(output: string): void
  finish(): void
}

/** Writes a text from a template and what the user puts in. The host hears of every change. */
export function useAiWrite(output: string, originCon: Ref<string>, host: WriteHost) {
  const outputCon = ref(output)
  const showCopy = ref(false)
  const isWriting = ref(false)
  const { ask, stop } = usePaidAnswer()
  const { wrote, mayRewrite } = useRewriting(() => outputCon.value)
  /** Everything asked here; the AI is told all of it each time. */
  let asked: RelayMessage[] = []

  async function create(template?: WriteTemplate) {
    const parts = [
      originCon.value,
      fillTemplate(template?.contentData ?? []),
      template?.prompt ?? '',
    ]
    // Checked before mayRewrite, so an empty request asks the user nothing further.
    if (parts.every((part) => !part.trim())) return toast('请输入内容')
    if (!(await mayRewrite())) return
    // Empty parts keep their separator: "信" with no template becomes "信。。". The list is a copy, so
    // an attempt without an order leaves the earlier questions as they were.
    const messages = [...asked, { role: 'user' as const, content: parts.join('。') }]
    let isOrdered = false
    const { text } = await ask({
      messages,
      busyTime: BUSY,
      isPriceShown: true,
      onOrdered() {
        isOrdered = true
        isWriting.value = true
        showCopy.value = false
        host.start()
      },
      // The first piece equals the whole so far and replaces the old text; later pieces are added
      // to what is shown.
      onText(added, whole) {
        // The text before stays until the new one comes.
        outputCon.value = wrote(
          whole === added ? cleanOutput(added) : outputCon.value + cleanOutput(added),
        )
        host.save(outputCon.value)
      },
    })
    if (!isOrdered) return
    asked = messages
    isWriting.value = false
    showCopy.value = !!text
    host.finish()
  }

  function edit(typed: string) {
    outputCon.value = typed
    host.save(typed)
  }

  async function copy() {
    if (await copyText(outputCon.value)) toast('已复制')
  }

  return { outputCon, originCon, showCopy, isWriting, create, stop, edit, copy }
}
