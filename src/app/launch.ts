import { watch } from 'vue'
import { isOk } from '@/backend/answers'
import { queryConfigBatch as fetchConfig } from '@/backend/operations'
import { loadKeptCalls } from '@/backend/keptCall'
import { newestEdition } from '@/backend/utility'
import { handRests } from '@/platform/dialogs/handRests'
import { openPage } from '@/platform/pages'
import { storageKeys } from '@/platform/storage'
import { deviceName, network } from '@/platform/system'
import { deliverMessages } from '@/records/messages'
import { autoLogin } from '@/session/session'
import { setStoreValue, store } from '@/session/store'
import { globalData } from '@/settings/globalData'
import { versionCode } from '@/settings/settings'
import { isUnsent } from '@/text/ids'
import { later } from '@/text/later'

loadKeptCalls(() => import('./keptCalls'))

let isWatching = false

/** Starts over each time the network returns; set up once, after the first failure. */
function launchOnReconnection() {
  if (isWatching) return
  isWatching = true
  watch(network, (online) => {
    if (online) launch()
  })
}

/** Shows the update page when a newer edition is out. Nothing is downloaded or run. */
async function checkUpdate() {
  const edition = await newestEdition(deviceName(), versionCode)
  if (
    edition &&
    Number(edition.edition_number) > versionCode &&
    Number(edition.edition_issue) === 1
  ) {
    await handRests()
    openPage('/pages/update/index')
  }
}

/** Takes the system settings into the store; after a refusal the stored ones stay. */
async function queryConfigBatch() {
  if (!globalData.sysconfigkeys) return
  const answer = await fetchConfig(globalData.sysconfigkeys)
  if (isOk(answer)) {
    const settings = answer.data.map(({ key, value }) => [key, value])
    setStoreValue('sysconfigMap', Object.fromEntries(settings))
  }
}

const beforeLeft = later(3000) // first come the page, and what it sends by itself
const sendLeft = () =>
  beforeLeft(async () => {
    if (!storageKeys().some(isUnsent)) return
    const sender = await import('@/documents/sendLeftTexts').catch(() => undefined)
    await sender?.sendLeftTexts()
  })
watch(network, (isOnline) => isOnline && sendLeft())

let signingIn: Promise<void> | undefined

/**
 * Tries less and less often until the back end, which may be away at the start, has said who this is;
 * afresh when the network returns.
 */
async function signIn() {
  let wait = 2000
  while (!(await autoLogin().catch(() => false))) {
    let stop = () => {}
    const isNew = await new Promise<boolean>((done) => {
      setTimeout(done, wait, false)
      stop = watch(network, () => done(true))
    })
    stop()
    wait = isNew ? 1000 : Math.min(wait * 2, 60_000)
  }
  sendLeft()
  await deliverMessages()
}

// What colleagues wrote lies in their company's inbox, which is read once somebody works there.
watch(() => store.groupId, deliverMessages)

/** What happens beside the first page at every start; nothing here holds it up. */
export function launch() {
  signingIn ??= signIn()
    .catch(() => {})
    .finally(() => (signingIn = undefined))
  if (location.search.includes('code='))
    import('@/shop/wechatPay').then(({ returnFromWechat }) => returnFromWechat()).catch(() => {})
  checkUpdate().catch(launchOnReconnection)
  queryConfigBatch().catch(() => {})
}
