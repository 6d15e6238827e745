/*
 * Cuts the JSON answers of the back end down to a smaller set of fields before a page sees them.
 * One route is set up for each path in the table; it fetches the real answer, passes its data
 * through the cut of that path and hands it on. The cuts are put together from small functions
 * that build new objects and leave their input as it is. Routes catch requests made after they are
 * set, so this has to run before the calls that it should change.
 */
import type { BrowserContext } from 'playwright-core'

type Fields = Record<string, unknown>
interface Answer {
  code: number
  data: Fields
}

/**
 * A name that the data lacks stays out and doesn't become undefined: only('id', 'pid') makes { id:
 * 1 } of { id: 1, uid: 2 }.
 */
const only =
  (...names: string[]) =>
  (data: Fields): Fields =>
    Object.fromEntries(Object.entries(data).filter(([name]) => names.includes(name)))
/**
 * Here a field that nobody has named passes through, while the function above drops it.
 */
const without =
  (...names: string[]) =>
  (data: Fields): Fields =>
    Object.fromEntries(Object.entries(data).filter(([name]) => !names.includes(name)))
/**
 * Keeps what stands beside the rows. The result has to be an array, or map throws.
 */
const rows =
  (cut: (row: Fields) => Fields) =>
  (data: Fields): Fields => ({ ...data, result: (data.result as Fields[]).map(cut) })
/** Most lists don't say how many rows there are. */
const bare =
  (cut = (row: Fields) => row) =>
  (data: Fields): Fields => ({ result: (data.result as Fields[]).map(cut) })

/** What any back end answers to these calls; this repository's own says more. */
const plain: Record<string, (data: Fields) => Fields | null> = {
  '/cms/news/detail/v2': (data) => ({ ...data, info: without('revision')(data.info as Fields) }),
  '/cms/news/list/v2': rows(without('revision')),
  '/cms/news/put': only('id'),
  '/cms/news/useful': () => null,
  '/login/token': only('token'),
  '/organizeInfo/join': () => null,
  '/newsExtField/setField': only('content', 'version', 'uidLast'),
  '/json/list': bare(only('id', 'type', 'refId', 'content')),
  '/json/set': () => null,
  '/user/detail': only('base', 'ext'),
  '/comment/add': () => null,
  '/comment/list': bare(only('id', 'pid', 'uid', 'content', 'dateAdd', 'commentUserInfo')),
  '/user/friend/list': bare(only('uids')),
  '/userIm/list': bare(only('uidReceive', 'txt', 'dateAdd')),
  '/user/attention/attention-me': bare(),
  '/user/attention/my-attention': bare(),
  '/organizeInfo/myOrganizeInfo': bare(only('id', 'name', 'remark', 'pic')),
  '/cms/category/info': (data) => ({
    extJson: data.extJson,
    info: without('pid', 'link', 'paixu')(data.info as Fields),
  }),
  '/score/sign': () => null,
  '/score/logs': bare(),
  '/user/cashLog/v2': bare(),
  '/shop/goods/list/v2': bare(),
  '/order/list': only('orderList', 'goodsMap'),
  '/virtualTrader/list': bare(),
  '/virtualTrader/info': only('basicInfo', 'content', 'props'),
}

/** From now on the phone hears no more than it would from any back end. */
export async function hearPlainAnswers(context: BrowserContext): Promise<void> {
  for (const [path, cut] of Object.entries(plain)) {
    // The table holds the ends of paths, so /10001/json/set is caught by /json/set. No entry is
    // the end of another, so one handler takes each request.
    await context.route(
      (url) => url.pathname.endsWith(path),
      async (route) => {
        // The request does reach the server, so what it stores is stored as usual. A failed fetch
        // and a body that isn't JSON both become undefined and end in the abort below.
        const response = await route.fetch().catch(() => undefined)
        const answer = (await response?.json().catch(() => undefined)) as Answer | undefined
        if (!answer) return void (await route.abort().catch(() => {})) // its page has closed
        // Errors and empty data pass uncut, as the cuts read fields and would throw on null. With
        // /json/set, { code: 0, data: { id: 5 } } becomes { code: 0, data: null }.
        const json =
          answer.code === 0 && answer.data ? { ...answer, data: cut(answer.data) } : answer
        // Status and headers come from the real response, the body from json.
        await route.fulfill({ response, json }).catch(() => {})
      },
    )
  }
}
