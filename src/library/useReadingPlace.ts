import { nextTick, onBeforeUnmount, onMounted, watch, type ShallowRef } from 'vue'
import { confirmed } from '@/platform/dialogs'
import { usePageRests } from '@/platform/dialogs/handRests'
import { onPageHide, onPageScroll, onPageShow, usePageScroller } from '@/platform/pages'
import { deviceId } from '@/platform/system'
import { keepPlace, leftAt, ownPlace, placeElsewhere, sendPlace } from './readingPlace'

export interface ReadText {
  /** Names the whole text among all that one reads, "book-12"; a text without a name keeps no place. */
  text: string
  chapter: string
  title: string
  html: string
}

const marks = 'p, li, h1, h2, h3, h4, h5, h6, pre, tr, dd, div, blockquote'

/**
 * Keeps the place in a shown text, to the paragraph, whatever moves it: another size, pictures that come
 * later, a turned phone. `goTo` opens a chapter where another phone has read on, if the person wants that.
 */
export function useReadingPlace(
  body: Readonly<ShallowRef<HTMLElement | null>>,
  shown: () => ReadText,
  goTo: (chapter: string) => void,
) {
  const scrollerOf = usePageScroller()
  let paragraphs: HTMLElement[] = []
  let current = 0
  /** Where the page was put; what stands elsewhere was moved by a hand. */
  let placedAt = -1
  let isMoved = false
  let width = 0

  const edge = () => {
    const top = scrollerOf()?.getBoundingClientRect().top ?? 0
    const bar = paragraphs[0] && getComputedStyle(paragraphs[0]).scrollMarginTop
    return top + (Number.parseFloat(bar ?? '') || 0)
  }

  function show(paragraph: number) {
    const scroller = scrollerOf()
    current = Math.min(paragraph, Math.max(0, paragraphs.length - 1))
    if (!scroller) return
    // A chapter begins above its first line, with its title.
    const target = current && paragraphs[current]
    scroller.scrollTop = target
      ? scroller.scrollTop + target.getBoundingClientRect().top - edge()
      : 0
    placedAt = scroller.scrollTop
  }

  /** The first paragraph that isn't wholly above the window. */
  function topParagraph(): number {
    const top = edge() + 1
    let [from, to] = [0, paragraphs.length - 1]
    while (from < to) {
      const middle = (from + to) >> 1
      if (paragraphs[middle]!.getBoundingClientRect().bottom > top) to = middle
      else from = middle + 1
    }
    return Math.max(0, from)
  }

  function keep(paragraph: number) {
    current = paragraph
    const { text, chapter, title } = shown()
    if (text) keepPlace({ text, chapter, title, paragraph })
  }

  onPageScroll((top) => {
    if (!paragraphs.length || Math.abs(top - placedAt) < 2) return
    isMoved = true
    placedAt = -1
    const paragraph = topParagraph()
    if (paragraph !== current) keep(paragraph)
  })

  /** Opens a text where it was left. */
  async function open() {
    const { text, chapter, html } = shown()
    if (!html) return
    await nextTick()
    paragraphs = [...(body.value?.querySelectorAll<HTMLElement>(marks) ?? [])].filter(
      (one) => !one.querySelector(marks),
    )
    isMoved = false
    show(text ? leftAt(text, chapter) : 0)
  }

  const pageRests = usePageRests()
  /** Another phone may have read on: the person decides, once. */
  async function askElsewhere() {
    const { text } = shown()
    const own = text ? ownPlace(text) : undefined
    const other = text ? await placeElsewhere(text, own) : undefined
    if (!other) return
    const { chapter, title, paragraph } = other
    await pageRests()
    if (chapter === shown().chapter && paragraph === current) return
    // This phone's own place, which went with an earlier login.
    const isOwn = other.phone === deviceId() && !isMoved && other.chapter === shown().chapter
    const isWanted =
      isOwn ||
      (await confirmed({
        title: '接着读',
        content: `你在另一部手机上读到了“${title}”第${paragraph + 1}段。`,
        confirmText: '去那里',
        cancelText: '留在这里',
      }))
    if (shown().text !== text) return
    if (!isWanted) return keep(current)
    const isHere = shown().chapter === chapter
    keepPlace({ text, chapter, title, paragraph })
    if (isHere) show(paragraph)
    else goTo(chapter)
  }

  const resized = new ResizeObserver(([entry]) => {
    const { width: now } = entry!.contentRect
    if (isMoved && now === width) return
    width = now
    show(current)
  })
  onMounted(() => body.value && resized.observe(body.value))
  onBeforeUnmount(() => {
    resized.disconnect()
    sendPlace()
  })
  onPageHide(sendPlace)

  let asked = ''
  let question: Promise<void> | undefined
  const askOnce = () => (question ??= askElsewhere().finally(() => (question = undefined)))
  // A phone that lay aside with the text open.
  onPageShow(() => asked && asked === shown().text && askOnce())

  watch(
    () => [shown().text, shown().chapter, shown().html],
    async () => {
      const { text, chapter, html } = shown()
      if (!html) return
      // What is known of other places is asked for before this phone says anything new.
      const isNew = text !== asked
      asked = text
      const answer = isNew ? askOnce() : undefined
      await open()
      await answer
      const isHere = shown().text === text && shown().chapter === chapter
      // Of a text in one piece there is nothing to keep before somebody reads on.
      if (text && isHere && (ownPlace(text)?.chapter ?? '') !== chapter) keep(current)
    },
    { immediate: true, flush: 'post' },
  )

  return {
    /** Puts the current paragraph back to the top after the text has changed its look. */
    hold: () => nextTick(() => show(current)),
    topParagraph,
    paragraphs: () => paragraphs,
    show: (paragraph: number) => {
      show(paragraph)
      keep(current)
    },
  }
}
