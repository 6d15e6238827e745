import { answered, isOk } from '@/backend/answers'
import { cmsArticleDetail, goodsDetail, type Id } from '@/backend/operations'
import { getTempStorageData, saveTempStorageData } from '@/platform/cache'
import { readContents, type Section } from './catalogue'

export interface Ebook {
  name: string
  cover: string
  sections: Section[]
}

export const ebookText = (id: Id) => `ebook-${id}`

/** An e-book with its contents; the phone keeps what it read last, for when nobody answers. */
export async function readEbook(id: Id): Promise<Ebook | null> {
  const key = ebookText(id)
  const goods = await answered(goodsDetail(id))
  if (!isOk(goods)) return getTempStorageData<Ebook>(key)
  const { basicInfo, pics = [] } = goods.data
  const contents = await answered(cmsArticleDetail(basicInfo.purchaseNotes))
  if (!isOk(contents)) return getTempStorageData<Ebook>(key)
  const book = {
    name: basicInfo.name,
    cover: pics[2]?.pic ?? basicInfo.pic,
    sections: readContents(contents.data.info.content),
  }
  saveTempStorageData(key, book, { stays: true })
  return book
}
