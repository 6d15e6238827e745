/*
 * Follows a video picture into a player and back, then holds the patterns for untrusted text to a
 * time limit.
 */
import { expect, test } from 'vitest'
import { takeVideoLink } from './articleHtml'
import { stripHtmlTags } from './html'
import { toggleVideoPreview } from './videoPreview'

test('a picture of a video becomes a player and the same picture again', () => {
  const stored = '<p>看</p><img src="/a.jpg" alt="/files/a.mp4" width="40%" /><img src="/b.png">'
  const shown = toggleVideoPreview(stored)
  expect(shown).toContain('<source src="/files/a.mp4" type="video/mp4" />')
  expect(shown).toContain('<img src="/b.png">')
  // The other picture is still there, so this call looks for video pictures again, finds none and
  // leaves the player alone.
  expect(toggleVideoPreview(shown)).toBe(shown)
  const alone = shown.replace('<img src="/b.png">', '')
  expect(toggleVideoPreview(alone)).toBe(stored.replace('<img src="/b.png">', ''))
  // Without the noted picture, its address is derived from the video's: a.mp4 gives a.jpg.
  const withoutPicture = alone.replace(' data-original-src="/a.jpg"', '')
  expect(toggleVideoPreview(withoutPicture)).toContain('src="/files/a.jpg" alt="/files/a.mp4"')
  expect(toggleVideoPreview('<p>字</p>')).toBe('<p>字</p>')
})

// Repeated attributes, endless spaces and unclosed tags would make a backtracking pattern take far
// longer than the text's length.
test('a text that somebody has written to stop a phone is read at once', () => {
  const start = performance.now()
  toggleVideoPreview(`<img ${'src="" '.repeat(4000)}${'alt=".mp4" '.repeat(4000)}>`)
  toggleVideoPreview(
    `<p style="text-align: center;"><video><source src="/a.mp4">${' '.repeat(100_000)}`,
  )
  stripHtmlTags(`看${' '.repeat(200_000)}看`)
  takeVideoLink('<a '.repeat(200_000), 'videos.example')
  expect(performance.now() - start).toBeLessThan(1000)
})
