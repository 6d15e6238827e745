/*
 * Lets signed-in users search reading items, read one and take a free one. Whether a user may read
 * is settled in readItem and takeItem; the handlers pass on the user's id and shape the answer.
 */
import { listRows } from '../bounds/paging.ts'
import { ok, refuse, type Operations } from '../operation.ts'
import { readItem, takeItem, type ReadingItem } from '../shop/readItem.ts'

const infoOf = ({ id, name, goodsId, isFree }: Omit<ReadingItem, 'content'>) => ({
  id,
  name,
  goodsId,
  isFree: isFree === 1,
})

/** The texts that goods of the shop open: chapters of books, lessons of courses. */
export const libraryOperations: Operations = {
  '/virtualTrader/info'({ db, form, needUser }) {
    const reading = readItem(db, needUser().id, form.number('id'))
    // readItem returns either a price or an item, so this branch must come before reading.item is
    // used.
    if ('price' in reading) return refuse(20030, '这一节需要购买后阅读', reading.price)
    const { content, ...item } = reading.item
    // The text goes to one place only: props.beike for a lesson, content for anything else.
    const isLesson = item.kind === 'lesson'
    return ok({
      basicInfo: infoOf(item),
      content: isLesson ? '' : content,
      props: isLesson ? { beike: content } : {},
    })
  },

  '/virtualTrader/buy'({ db, form, needUser }) {
    takeItem(db, needUser().id, form.number('id'))
    return ok()
  },

  /** Finds items by their name; `categoryIds` names the goods that open them. */
  '/virtualTrader/list'(call) {
    const { form, needUser } = call
    needUser()
    // '2,3' becomes [2, 3]; an empty field gives length 0, which switches the goods condition off.
    const goods = form.text('categoryIds').split(',').filter(Boolean).map(Number)
    // Searching needs no purchase, so the text itself is not selected.
    return listRows<Omit<ReadingItem, 'content'>>(
      call,
      {
        columns: 'id, name, goodsId, isFree',
        from: `readingItem WHERE instr(name, ?) > 0
          AND (? = 0 OR goodsId IN (SELECT value FROM json_each(?)))`,
        values: [form.text('nameLike'), goods.length, JSON.stringify(goods)],
        order: 'id',
      },
      infoOf,
    )
  },
}
