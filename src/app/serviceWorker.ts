/** Keeps the shell at hand when there is no network. A new build takes over at the next start. */
export function startServiceWorker() {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return
  navigator.serviceWorker.register('/sw.js').catch((error: unknown) => console.warn(error))
}
