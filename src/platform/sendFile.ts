/** Sends a form with files and reports how much has left, from 0 to 1. Gives the answer as text. */
export function sendFile(
  url: string,
  body: FormData,
  onProgress: (part: number) => void,
  signal?: AbortSignal,
): Promise<string> {
  // fetch can't tell how far an upload has come.
  const request = new XMLHttpRequest()
  return new Promise((resolve, reject) => {
    request.upload.addEventListener('progress', ({ loaded, total }) => {
      if (total) onProgress(loaded / total)
    })
    request.addEventListener('load', () => resolve(request.responseText))
    request.addEventListener('error', () => reject(new Error('no answer')))
    request.addEventListener('abort', () => reject(new Error('aborted')))
    signal?.addEventListener('abort', () => request.abort(), { once: true })
    request.open('POST', url)
    request.send(body)
  })
}
