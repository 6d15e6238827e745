import { messageText } from '@/records/messages'

const places: Readonly<Record<string, (title: string) => string>> = {
  '20': (title) => ` 在项目【${title}】的「 全景洞察 」`,
  '30': (title) => ` 在项目【${title}】的「 常态工作表 」`,
  '40': (title) => ` 在项目【${title}】的「 项目决策 」`,
  沟通: (title) => ` 在沟通 【${title}】`,
  客户管理: (title) => ` 在客户管理 【${title}】`,
  其他: (title) => ` 【${title}】`,
}

export interface Mention {
  /** Who mentions somebody. */
  nick: string
  /** The page with the document, as it was opened. */
  path: string
  /** The document's title and its kind, with "-" between them. */
  income: string
  /** The cell, as the document's page finds it. */
  loc: string
}

/** What a mentioned member gets to read; its link opens the document at the cell. */
export function mentionMessage({ nick, path, income, loc }: Mention): string {
  const split = income.lastIndexOf('-')
  const place = places[income.slice(split + 1)]?.(income.slice(0, split)) ?? ''
  const [address = '', query = ''] = path.split('?')
  const kept = query
    .replaceAll('＆', '&')
    .split('&')
    .filter((part) => part && !/^(loc|income)=/.test(part))
  const name = encodeURIComponent(income.replaceAll('&', '＆'))
  const link = `${address}?${[...kept, `income=${name}`, `loc=${encodeURIComponent(loc)}`].join('&')}`
  return messageText('@', '', `${nick}${place}中@了你。`, link)
}

/** What was typed of a member's name after the "@"; undefined where nobody is being mentioned. */
export const mentionedIn = (before: string): string | undefined =>
  /(?:^|[^\w@])@([^\s@]{0,12})$/.exec(before)?.[1]
