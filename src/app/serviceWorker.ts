/** Keeps the shell at hand when there is no network. A new build takes over at the next start. */
export function startServiceWorker() {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return
  // What was asked for before the worker came is asked for once more, so that it can keep it.
  navigator.serviceWorker.addEventListener('controllerchange', () => {
    const taken = performance.now()
    const again = ({ name, startTime }: PerformanceEntry) => {
      if (startTime < taken && /\/(assets|static)\//.test(name)) fetch(name).catch(() => {})
    }
    const parts = new PerformanceObserver((list) => list.getEntries().forEach(again))
    parts.observe({ type: 'resource', buffered: true })
  })
  navigator.serviceWorker.register('/sw.js').catch((error: unknown) => console.warn(error))
  const wish = async (name: 'takeMe' | 'keepAllParts') => {
    const { active } = await navigator.serviceWorker.ready
    // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a worker has none
    active?.postMessage(name)
  }
  // A page that was still loading when the worker took over the open ones has none yet.
  if (!navigator.serviceWorker.controller) wish('takeMe')
  // Who stays for a while may be without a network later.
  setTimeout(() => wish('keepAllParts'), 20_000)
}
