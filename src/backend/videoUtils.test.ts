/*
 * Checks that a cancelled upload sends nothing and that the same context can upload again
 * afterwards, with the signature and the sending replaced by stubs.
 */
import { expect, test, vi } from 'vitest'
import { cancelUpload, uploadVideo, type VideoContext } from './videoUtils'

/**
 * Hoisted because vi.mock factories are moved above the imports, and the one for sendFile writes
 * into this array.
 */
const sent = vi.hoisted(() => [] as string[])

vi.mock('./operations', () => ({
  tcVodSignature: () => Promise.resolve({ code: 0, data: 'signature' }),
}))
vi.mock('@/platform/sendFile', () => ({
  sendFile(url: string) {
    sent.push(url)
    return Promise.resolve(JSON.stringify({ code: 0, data: { video: { url: '/files/a.mp4' } } }))
  },
}))

test('an upload that was cancelled before it began puts no video into the cell', async () => {
  const cells: string[] = []
  const context: VideoContext = {
    token: 'token',
    processPercent: 0,
    processPercentShow: false,
    updateVideoCell: (url) => void cells.push(url),
  }
  const file = new File(['film'], 'a.mp4')
  const upload = uploadVideo(file, context)
  // uploadVideo is still waiting for its signature here, so the abort is noticed before sendFile
  // is reached.
  cancelUpload(context)
  await upload
  expect([sent, cells, context.processPercentShow]).toEqual([[], [], false])
  await uploadVideo(file, context)
  expect(cells).toEqual(['/files/a.mp4'])
})
