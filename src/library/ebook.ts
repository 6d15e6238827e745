/*
 * Builds an e-book from two answers in turn: the goods, then the article that their purchaseNotes
 * points to. A success replaces the kept copy, and a failure falls back on it.
 */
import { asAnswer, dataOf, isOk, Refusal } from '@/backend/answers'
import { cmsArticleDetail, goodsDetail, type Id } from '@/backend/operations'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { readContents, type Section } from './catalogue'

export interface Ebook {
  name: string
  cover: string
  sections: Section[]
}

export const ebookText = (id: Id) => `ebook-${id}`

async function askEbook(id: Id): Promise<Ebook> {
  const { basicInfo, pics = [] } = await dataOf(goodsDetail(id))
  const { info } = await dataOf(cmsArticleDetail(basicInfo.purchaseNotes))
  // The third picture is the cover; with fewer than three, the goods' own pic stands in.
  const cover = pics[2]?.pic ?? basicInfo.pic
  return { name: basicInfo.name, cover, sections: readContents(info.content) }
}

/**
 * An e-book with its contents; the phone keeps what it read last, for when nobody answers. Throws when it
 * never did.
 */
export async function readEbook(id: Id): Promise<Ebook> {
  const key = ebookText(id)
  const answer = await asAnswer(askEbook(id))
  if (isOk(answer)) saveTempStorageData(key, answer.data, { stays: true })
  const book = isOk(answer) ? answer.data : getTempStorageData<Ebook>(key)
  // Only a failed answer gets here without a book, so the Refusal is made from that answer.
  if (!book) throw new Refusal(answer)
  return book
}
