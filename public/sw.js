// Keeps the app's shell and its pictures for times without a network. It never touches what the server answers.
const LIST = 'builds'
const isPart = (path) => path.startsWith('/assets/') || path.startsWith('/icons/')
const isPicture = (path) => /^\/static\/.+\.(svg|png|jpg|webp)$/.test(path)

self.addEventListener('install', (event) => {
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
  await list.put('/', Response.json(kept))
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

async function freshPage(event) {
  try {
    const answer = await fetch(event.request)
    if (answer.ok) event.waitUntil(keepPage(answer.clone())) // the app doesn't wait for it
    return answer
  } catch (error) {
    const kept = await (await newestCache())?.match('/')
    if (kept) return kept
    throw error
  }
}

// Parts carry their content's hash in their name, so a kept one is never out of date.
async function keptPart(request) {
  const kept = await caches.match(request)
  if (kept) return kept
  const answer = await fetch(request)
  if (answer.ok) await (await newestCache())?.put(request, answer.clone())
  return answer
}

// Pictures may change under their name: a kept one only stands in.
async function picture(request) {
  const cache = await newestCache()
  try {
    const answer = await fetch(request)
    if (answer.status === 200) await cache?.put(request, answer.clone())
    return answer
  } catch (error) {
    const kept = await cache?.match(request)
    if (kept) return kept
    throw error
  }
}

self.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (request.method !== 'GET' || origin !== self.location.origin) return
  if (request.mode === 'navigate' && (pathname === '/' || pathname.startsWith('/pages/'))) {
    event.respondWith(freshPage(event))
  } else if (isPart(pathname)) {
    event.respondWith(keptPart(request))
  } else if (isPicture(pathname)) {
    event.respondWith(picture(request))
  }
})
