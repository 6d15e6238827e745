import { Refusal } from '../operation.ts'

const MILLION = 1_000_000

/** The most characters of a field; a field that isn't named here is a short one. */
const lengths: Record<string, number> = {
  nick: 100,
  // What an article is found by stands in every list, so it is no place for long texts.
  title: 5000,
  descript: 20_000,
  keywords: 20_000,
  tags: 20_000,
  audio: 20_000,
  video: 20_000,
  pic: 20_000,
  author: 20_000,
  address: 20_000,
  income: 20_000,
  pics: 200_000,
  goodsJsonStr: 20_000,
  // Conversations hold pictures as text.
  content: 15 * MILLION,
  postJsonString: 15 * MILLION,
  extJsonStr: 2 * MILLION,
  versions: 2 * MILLION, // of the same cells
}
const SHORT = 2000

/** Operations whose field is shorter than its name says elsewhere. */
const shorter: Record<string, Record<string, number>> = {
  // A search reads all texts of a list, and takes the longer, the longer its words are.
  '/cms/news/list/v2': { k: 100, titleLike: 100, keywordsLike: 100, tagsLike: 100 },
  '/comment/add': { content: 5000 },
  '/userIm/sendmessage': { content: 20_000 },
  '/organizeNotice/save': { content: 20_000 },
  '/yuyue/join': { extJsonStr: 200_000 },
}

/** Refuses a call with a text that is longer than anybody means to write there. */
export function needLengths(operation: string, fields: ReadonlyMap<string, string>): void {
  for (const [name, { length }] of fields) {
    const longest = shorter[operation]?.[name] ?? lengths[name] ?? SHORT
    if (length > longest) throw new Refusal(413, `内容过长，这里最多${longest}个字`, name)
  }
}

/** More than any call has. */
const MOST_FIELDS = 200

/** Takes a form apart, unless it has fields without end: millions of empty ones would hold everybody. */
export function formFields(text: string): URLSearchParams {
  let count = 0
  for (let at = text.indexOf('&'); at >= 0; at = text.indexOf('&', at + 1)) {
    if (++count > MOST_FIELDS) throw new Refusal(413, '参数过多')
  }
  return new URLSearchParams(text)
}
