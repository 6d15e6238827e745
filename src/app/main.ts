import './theme.css'
import './olderPhones'
import { createApp } from 'vue'
import { Cancelled } from '@/platform/dialogs'
import { ignoreSecondTaps } from '@/platform/dialogs/doubleTap'
import { currentPath, definePages, findPage, startPages } from '@/platform/pages'
import { startStorage } from '@/platform/storage'
import { takeOverOlderTexts } from '@/session/olderTexts'
import { followOtherWindows } from '@/session/session'
import App from './App.vue'
import { keepFields } from './keptFields'
import { launch } from './launch'
import { tellMissingParts } from './missingParts'
import { mindOpenWords } from './openWords'
import { pageTable } from './pageTable'
import { startServiceWorker } from './serviceWorker'
import { turnAwayStrayFiles } from './strayFiles'

// A dialog that was closed is an answer, not a fault, for callers that only wait for "yes".
window.addEventListener('unhandledrejection', (event) => {
  if (event.reason instanceof Cancelled) event.preventDefault()
})

ignoreSecondTaps()
mindOpenWords() // before any page listens
keepFields()
tellMissingParts()
turnAwayStrayFiles()
definePages(pageTable)
startPages()
const front = findPage(currentPath())
front?.load().catch(() => {}) // comes while the storage is read; who draws it tells a failure
await startStorage()
takeOverOlderTexts()
const app = createApp(App)
// Pages hear their own faults, but not once they are closed.
app.config.errorHandler = (error) => void (error instanceof Cancelled || console.error(error))
app.mount('#app')
launch()
followOtherWindows()
setTimeout(startServiceWorker, 3000) // it asks for every part once more: first comes the page
