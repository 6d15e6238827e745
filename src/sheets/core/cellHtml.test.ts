/*
 * Feeds literal HTML to the functions that clean, mask and sign the text of a cell, and compares
 * the strings they return. The first group covers typed and pasted text on its way into a cell or
 * to the voice. The second covers private runs marked with `<s>`, where the outcome depends on the
 * reader and on the owner of the sheet.
 */
import { describe, expect, it } from 'vitest'
import {
  cleanEditorHtml,
  cleanHtmlFormat,
  hasOthersPrivate,
  maskPrivate,
  openWords,
  signPrivate,
  speechText,
  textCell,
} from './cellHtml'

describe('the text of a cell', () => {
  it.each([
    ['1 < 2 & "x"\n末', '<p>1 &lt; 2 &amp; &quot;x&quot;<br>末</p>'],
    ['', ''],
  ])('keeps typed text %j harmless', (text, html) => {
    expect(textCell(text)).toBe(html)
  })

  // The words `section class` switch on the replacing of named signs, so `&deg;` becomes a
  // character while `&lt;` stays. If it were decoded as well, the typed words `<b>` would turn
  // into a real tag.
  it('loses font sizes and article leftovers, never the escapes that guard markup', () => {
    const html =
      '<section class="a"><p style="font-size: 14px; color: red">5&deg; &lt;b&gt;</p></section>'
    expect(cleanEditorHtml(html)).toBe(
      '<section class="a"><p style="color: red">5° &lt;b&gt;</p></section>',
    )
  })

  it('keeps what is written behind the name of a style, and private words private', () => {
    const html = '<p>font-size: 14</p><p>字<s data-author="7">密</s></p>'
    expect(cleanEditorHtml(html)).toBe(html)
  })

  // The blank between the two paragraphs goes because it forms one run with the tags around it; a
  // run of blanks without a tag would stay.
  it('loses its colours and paragraphs when the format is cleared', () => {
    expect(cleanHtmlFormat('<p style="color:red">a</p> <p><b style="x:1">b</b></p>')).toBe(
      'a<b>b</b>',
    )
  })

  it('is read with a pause after each paragraph', () => {
    expect(speechText('<p>早睡&nbsp;&amp; 早起</p><p>好</p>')).toBe('早睡 & 早起。好。')
  })
})

describe('private text', () => {
  const mine = '<p>看 <s data-author="7">密<s>中</s>密</s> 到</p>'

  // The owner is '1' in all of these cases, and an `<s>` without an author counts as the owner's.
  // Nested runs give a single star, and a run that is never closed hides everything up to the end.
  it.each([
    [mine, '7', mine],
    [mine, '8', '<p>看 * 到</p>'],
    ['<s>旧</s><span>明</span>', '1', '<s>旧</s><span>明</span>'],
    ['<s>旧</s><span>明</span>', '8', '*<span>明</span>'],
    ['前<s data-author="7">没有关上', '8', '前*'],
  ])('%s reads for user %s as %s', (html, uid, seen) => {
    expect(maskPrivate(html, uid, '1')).toBe(seen)
    expect(hasOthersPrivate(html, uid, '1')).toBe(seen !== html)
  })

  it('stays out of what is named after a cell', () => {
    expect(openWords('<p>给他<s data-author="7">们保密</s>的话</p>')).toBe('给他的话')
  })

  // `<strong>` also begins with `<s`, but gets no author: the name of the tag must end right
  // there.
  it('keeps its first author when others save the cell', () => {
    const signed = signPrivate('<s>a</s><strong>b</strong>', '7')
    expect(signed).toBe('<s data-author="7">a</s><strong>b</strong>')
    expect(signPrivate(signed, '8')).toBe(signed)
  })
})

// The 200,002 characters are the two letters and the blanks between them. The time limit guards
// against a pattern that starts over at each blank.
it('blanks without end are cleaned at once', () => {
  const start = performance.now()
  expect(cleanHtmlFormat(`<p>a${' '.repeat(200_000)}b</p>`)).toHaveLength(200_002)
  expect(performance.now() - start).toBeLessThan(1000)
})
