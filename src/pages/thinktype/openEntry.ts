import { asAnswer, dataOf, isOk, showRefusal } from '@/backend/answers'
import { getMycert, type Category, type Id } from '@/backend/operations'
import { toast, whileHere } from '@/platform/dialogs'
import { openPage } from '@/platform/pages'
import { launchTool } from '@/records/launchTool'
import { requireLogin } from '@/session/session'
import { store } from '@/session/store'
import { officialAccounts } from '@/settings/settings'

/** Entries that ask for problems: those who look after the site read there what others wrote. */
const readerPages: Readonly<Record<number, string>> = {
  133499: 'pages/help/feedbacks',
  300972: 'pages/help/wenti',
}

async function openCertificate(typeName: string) {
  if (!(await requireLogin())) return
  const answer = await whileHere(() => asAnswer(dataOf(getMycert(store.token), [])))
  if (!isOk(answer)) return showRefusal(answer)
  const mine = answer.data.find(({ certName }) => certName.includes(typeName))
  if (!mine) return toast('未查到相关证书', { icon: 'fail' })
  openPage('pages/cert/search', { certNo: mine.certNo, name: mine.name })
}

/** What a tap on an entry of a kind of thinking does; `type` is the kind and `tenant` keeps its entries. */
export function openEntry(entry: Category, type: { id: Id; name: string; tenant: string }) {
  if (entry.name === '我的认证') return openCertificate(type.name)
  const readerPage = readerPages[entry.id]
  if (readerPage && officialAccounts.includes(store.uid)) return openPage(readerPage)
  if (entry.type === 'coflow')
    return openPage('pages/modeIndex/homechat', { modeId: entry.id, cateId: type.id })
  if (entry.type === 'mini') return toast('请在微信里打开')
  return launchTool({
    title: entry.name,
    type: entry.type,
    subMain: type.tenant,
    modeId: entry.id,
    cateId: type.id,
    key: entry.key,
    link: entry.linkUrl,
  })
}
