/*
 * Fetches one article and reshapes it into what a page shows: author, counts and blocks of
 * content. `load` remembers the id it was given, so calling it again without one repeats the last
 * request. The outcome lands in `writing` or in `problem`.
 */
import { ref, shallowRef } from 'vue'
import { answered, isOk, isUndecided } from '@/backend/answers'
import { cmsArticleDetail, type Article, type Id } from '@/backend/operations'
import { store } from '@/session/store'
import { officialAuthor } from '@/settings/settings'
import type { Counts } from '@/social/counts'
import { toWork } from '@/social/works'
import { readWriting, type Block } from '@/social/writingBody'
import { shownTime } from '@/text/dates'

export interface Writing {
  id: Id
  title: string
  author: { uid: string; nick: string; picture: string; badge: string }
  dateAdd: string
  counts: Counts
  blocks: Block[]
  isOfficial: boolean
}

function toWriting(article: Article): Writing {
  const { content = '', keywords, dateAdd } = article
  const work = toWork(article)
  // A report's content stays whole as a single html block; other content goes through
  // `readWriting`.
  const isReport = keywords.includes('报告')
  return {
    id: article.id,
    title: work.title,
    author: { uid: work.uid, nick: work.author, picture: work.avatar, badge: work.badge },
    dateAdd: shownTime(dateAdd).slice(0, 16),
    counts: work.counts,
    blocks: isReport ? [{ kind: 'text', html: content }] : readWriting(content),
    isOfficial: work.uid === officialAuthor.uid,
  }
}

/** A published writing. */
export function useWriting() {
  const writing = shallowRef<Writing>()
  const problem = ref('')
  let asked: Id = ''

  async function load(id = asked): Promise<void> {
    asked = id
    problem.value = ''
    const answer = await answered(cmsArticleDetail(id, store.token))
    // A failure sets only `problem`, so a writing loaded earlier stays. An undecided answer shows
    // its own message, any other failure the text about withdrawal.
    if (isOk(answer)) writing.value = toWriting(answer.data.info)
    else problem.value = isUndecided(answer) ? answer.msg : '它可能已经被作者收回。'
  }
  return { writing, problem, load }
}
