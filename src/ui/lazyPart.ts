import { defineAsyncComponent, h, shallowRef, type Component } from 'vue'
import WaitingSign from './WaitingSign.vue'

/**
 * A part of a page that is fetched when it is first shown. Where it doesn't come, as without a network,
 * it says so and offers another try.
 */
export function lazyPart<Part extends Component>(loader: () => Promise<{ default: Part }>): Part {
  const tryAgain = shallowRef<() => void>()
  function retry() {
    const run = tryAgain.value
    tryAgain.value = undefined
    run?.()
  }
  return defineAsyncComponent<Part>({
    loader,
    delay: 0,
    loadingComponent: () =>
      h(WaitingSign, { problem: !!tryAgain.value, text: '没有加载成功', onRetry: retry }),
    onError(error, again) {
      console.warn(error)
      tryAgain.value = again
    },
  })
}
