// Keeps the app's shell and its pictures for times without a network. It never touches what the server answers.
const LIST = 'builds'
const isPart = (path) => path.startsWith('/assets/') || path.startsWith('/icons/')
const isPicture = (path) => /^\/static\/.+\.(svg|png|jpg|webp)$/.test(path)

self.addEventListener('install', (event) => {
  // What a page sends while it closes would wait for this worker to wake up, and be gone with the page.
  event.addRoutes?.({ condition: { requestMethod: 'POST' }, source: 'network' })
  event.waitUntil(
    fetch('/')
      .then(keepPage)
      .then(() => self.skipWaiting()),
  )
})
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))

/** Each build has a cache of its own, named by the main part that its page starts. */
async function cacheOf(page) {
  const name = /\/assets\/[^"']+\.js/.exec(page)?.[0]
  if (!name) return undefined
  // The build before stays for pages that are still open with it; older ones go.
  const list = await caches.open(LIST)
  const known = (await (await list.match('/'))?.json()) ?? []
  const kept = [name, ...known.filter((other) => other !== name)].slice(0, 2)
  await list.put('/', new Response(JSON.stringify(kept)))
  const names = await caches.keys()
  await Promise.all(
    names.filter((key) => key !== LIST && !kept.includes(key)).map((key) => caches.delete(key)),
  )
  return caches.open(name)
}

async function newestCache() {
  const known = (await (await caches.match('/', { cacheName: LIST }))?.json()) ?? []
  return known[0] && caches.open(known[0])
}

async function keepPage(answer) {
  const cache = await cacheOf(await answer.clone().text())
  await cache?.put('/', answer)
}

/** How long the network may take before what is kept stands in: some lines connect and never answer. */
const PATIENCE = 2500

/** The answer of the network; what is kept where none comes, or none in time. */
async function answerOrKept(asked, request) {
  const kept = await (await newestCache())?.match(request)
  if (!kept) return asked
  const late = new Promise((done) => setTimeout(done, PATIENCE, kept))
  return Promise.race([asked.catch(() => kept), late])
}

function freshPage(event) {
  // Read as a whole: a line may also break off in the middle.
  const asked = fetch(event.request).then(async (answer) => {
    return answer.ok ? new Response(await answer.blob(), answer) : answer
  })
  // The app doesn't wait for the keeping, and what comes late is there at the next start.
  event.waitUntil(asked.then((answer) => answer.ok && keepPage(answer.clone())).catch(() => {}))
  return answerOrKept(asked, '/')
}

// Parts carry their content's hash in their name, so a kept one is never out of date.
async function keptPart(request) {
  const kept = await caches.match(request)
  if (kept) return kept
  const answer = await fetch(request)
  // On a phone without any room the part isn't kept, but it opens.
  const keep = async () => (await newestCache())?.put(request, answer.clone())
  if (answer.ok) await keep().catch(() => {})
  return answer
}

/** Fetches the parts that nobody has opened yet: a button whose part is missing does nothing without a network. */
async function keepAllParts() {
  const cache = await newestCache()
  const kept = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname))
  const parts = await (await fetch('/parts.json')).json()
  const missing = parts.filter((part) => !kept.has(part))
  const keepNext = async () => {
    while (missing.length) await cache.add(missing.pop())
  }
  // Few at a time: the person's own questions come first.
  await Promise.all([keepNext(), keepNext(), keepNext()])
}

// Pictures may change under their name: a kept one only stands in.
function picture(event) {
  const asked = fetch(event.request)
  const keep = async (answer) => {
    if (answer.status === 200) await (await newestCache())?.put(event.request, answer)
  }
  event.waitUntil(asked.then((answer) => keep(answer.clone())).catch(() => {}))
  return answerOrKept(asked, event.request)
}

const wishes = { takeMe: () => self.clients.claim(), keepAllParts }
self.addEventListener('message', (event) => event.waitUntil(wishes[event.data]().catch(() => {})))
self.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (request.method !== 'GET' || origin !== self.location.origin) return
  if (request.mode === 'navigate' && (pathname === '/' || pathname.startsWith('/pages/'))) {
    event.respondWith(freshPage(event))
  } else if (isPart(pathname)) {
    event.respondWith(keptPart(request))
  } else if (isPicture(pathname)) {
    event.respondWith(picture(event))
  }
})
