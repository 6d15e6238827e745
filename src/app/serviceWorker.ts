/** Keeps the shell at hand when there is no network. A new build takes over at the next start. */
export function startServiceWorker() {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return
  // What was loaded before the worker came is asked for once more, so that it can keep it.
  navigator.serviceWorker.addEventListener('controllerchange', () => {
    const parts = performance.getEntriesByType('resource').map(({ name }) => name)
    for (const part of parts.filter((name) => /\/(assets|static)\//.test(name))) {
      fetch(part).catch(() => {})
    }
  })
  navigator.serviceWorker.register('/sw.js').catch((error: unknown) => console.warn(error))
}
