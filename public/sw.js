// Keeps the app's shell for times without a network. It never touches what the server answers.
const SHELL = 'shell'
const isPart = (path) => path.startsWith('/assets/') || path.startsWith('/icons/')

self.addEventListener('install', () => self.skipWaiting())
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))

// The newest page names the newest parts; what it no longer names belongs to an older build.
async function freshPage(request) {
  const cache = await caches.open(SHELL)
  try {
    const answer = await fetch(request)
    if (answer.ok) await cache.put('/', answer.clone())
    return answer
  } catch (error) {
    const kept = await cache.match('/')
    if (kept) return kept
    throw error
  }
}

// Parts carry their content's hash in their name, so a kept one is never out of date.
async function keptPart(request) {
  const cache = await caches.open(SHELL)
  const kept = await cache.match(request)
  if (kept) return kept
  const answer = await fetch(request)
  if (answer.ok) await cache.put(request, answer.clone())
  return answer
}

self.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (request.method !== 'GET' || origin !== self.location.origin) return
  if (request.mode === 'navigate' && (pathname === '/' || pathname.startsWith('/pages/'))) {
    event.respondWith(freshPage(request))
  } else if (isPart(pathname)) {
    event.respondWith(keptPart(request))
  }
})
