import { expect, it } from 'vitest'
import { chapterHtml } from './readingHtml'

it('chapters leave their own sizes behind, and find pictures that have moved', () => {
  const html =
    '<h2 style="font-size: 9px">一</h2><img src="//old.a/1.png"><img src="//old.a/2.png">'
  const shown = chapterHtml(html, { from: 'old.a', to: 'files.b' })
  expect(shown).toBe(
    '<h3 style=": 9px">一</h3><img src="//files.b/1.png"><img src="//files.b/2.png">',
  )
  expect(chapterHtml(html, { from: 'old.a', to: '' })).toContain('old.a')
})
