import { ref, shallowRef } from 'vue'
import { answered, isOk, showRefusal } from '@/backend/answers'
import { cmsArticleDetail, type Article, type Id } from '@/backend/operations'
import { findVideo } from '@/backend/utility'
import { store } from '@/session/store'
import { officialAuthor } from '@/settings/settings'
import { toWork } from '@/social/works'
import { readWriting, type Block } from '@/social/writingBody'

export interface Writing {
  id: Id
  title: string
  author: { uid: string; nick: string; picture: string; badge: string }
  dateAdd: string
  views: number
  likes: number
  blocks: Block[]
  isOfficial: boolean
}

function toWriting(article: Article): Writing {
  const { content = '', keywords, dateAdd, views, usefulNumber } = article
  const work = toWork(article)
  const isReport = keywords.includes('报告')
  return {
    id: article.id,
    title: work.title,
    author: { uid: work.uid, nick: work.author, picture: work.avatar, badge: work.badge },
    dateAdd: dateAdd.slice(0, 16),
    views,
    likes: usefulNumber,
    blocks: isReport ? [{ kind: 'text', html: content }] : readWriting(content),
    isOfficial: work.uid === officialAuthor.uid,
  }
}

export type Video = NonNullable<Awaited<ReturnType<typeof findVideo>>>

/** A published writing. Its videos are looked up while people already read. */
export function useWriting() {
  const writing = shallowRef<Writing>()
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const videos = shallowRef<Record<string, Video>>({})

  async function load(id: Id): Promise<void> {
    state.value = 'loading'
    const answer = await answered(cmsArticleDetail(id, store.token))
    state.value = isOk(answer) ? 'ready' : 'failed'
    if (!isOk(answer)) return showRefusal(answer)
    writing.value = toWriting(answer.data.info)
    for (const block of writing.value.blocks) if (block.kind === 'video') void look(block.vid)
  }

  async function look(vid: string) {
    const video = await findVideo(vid).catch(() => undefined)
    if (video) videos.value = { ...videos.value, [vid]: video }
  }

  return { writing, state, videos, load }
}
