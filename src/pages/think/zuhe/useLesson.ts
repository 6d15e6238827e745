/*
 * Fills html with a lesson's text, or turns a refusal into an offer to buy. read and buy call each
 * other: a refused read can lead to buy, and a finished purchase leads back to read.
 */
import { shallowRef } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { virtualTraderList } from '@/backend/operations'
import { lessonHtml } from '@/library/readingHtml'
import { openText } from '@/library/texts'
import { confirmed } from '@/platform/dialogs'
import { goBack } from '@/platform/pages'
import { store } from '@/session/store'
import { usePurchase } from '@/shop/usePurchase'

/** The lesson that a document was made for. Who hasn't bought its course is asked to; show `code` in a `<PayPanel>`. */
export function useLesson(id?: string) {
  const html = shallowRef('')
  const { code, isBuy, look, buyOnce } = usePurchase('购买课程', '课程')

  async function buy(lesson: string) {
    const item = await answered(virtualTraderList({ token: store.token, id: lesson }))
    if (!isOk(item)) return showRefusal(item)
    // A truthy answer from look skips the payment, so only the reading is tried again.
    if (!(await look(item.data.result[0]!.goodsId))) await buyOnce(false)
    // While isBuy is false html stays empty, and the question isn't put a second time.
    if (isBuy.value) await read(lesson)
  }

  async function read(lesson: string): Promise<void> {
    const found = await openText(`lesson-${lesson}`, lesson)
    if ('html' in found) return void (html.value = lessonHtml(found.html))
    // Negative codes are shown as they are; other refusals count as a course not yet bought.
    if (found.refusal.code < 0) return showRefusal(found.refusal)
    const content = '购买课程后才能查看，是否购买？'
    if (await confirmed({ title: '提示', content, confirmText: '购买' })) await buy(lesson)
    else goBack()
  }
  if (id) void read(id)

  return { html, code }
}
