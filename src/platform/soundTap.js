// Runs beside the page, so that a busy page loses no sound. A file of its own: pages load no code from elsewhere.
registerProcessor(
  'tap',
  class extends AudioWorkletProcessor {
    process([input]) {
      // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a port has none
      if (input[0]) this.port.postMessage(input[0].slice())
      return true
    }
  },
)
