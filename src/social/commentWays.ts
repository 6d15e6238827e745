import { $showModal, toast } from '@/platform/dialogs'
import { isAnonymous, writeComment } from '@/text/commentText'
import { readWordLists, wordsIn } from './wordLists'

/** What a reply answers: the first comment of a thread, or a reply in it. */
export interface Answered {
  id: number
  nick: string
  isReply: boolean
  /** Whose comment begins the thread. */
  head: string
  /** Who hears of the answer; 0 for somebody unknown. */
  writers: number[]
}

/** How a place speaks of comments, and what it takes. */
export interface CommentWays {
  title: (count: number) => string
  write: string
  send: string
  placeholder: string
  empty: string
  deleteTip: string
  /** How much the field takes; undefined leaves that to the back end. */
  longest?: number
  /** Whether listed words stand as stars in names and replies. */
  masks?: boolean
  /** What stands in the field when somebody begins to answer. */
  begin: (answered: Answered) => string
  stored: (text: string, answered?: Answered) => string
  /** Tells what is wrong with a text; true when it may go out. */
  check: (text: string, nick: string) => Promise<boolean>
}

/** Under works and posts. */
export const sectionWays: CommentWays = {
  title: (count) => `共 ${count} 条回复`,
  write: '发表回复',
  send: '发布',
  placeholder: '回复内容',
  empty: '暂无回复，',
  deleteTip: '确认删除？',
  longest: 800,
  begin: ({ nick }) => (nick ? `@${nick} ` : ''),
  stored: (text) => writeComment(text),
  async check(text) {
    if (text.trim().length < 2) return (toast('评论内容过短', { duration: 2000 }), false)
    const hits = wordsIn(text, (await readWordLists()).texts)
    if (hits.length) toast(`含有宗教词汇：${hits.join('，')}`, { duration: 3000 })
    return !hits.length
  },
}

/** On the page of comments on a document; `noun` is what it calls them. */
export const pageWays = (noun: string): CommentWays => ({
  title: (count) => `${noun}${count}`,
  write: '给我的启发',
  send: '发送',
  placeholder: '请输入',
  empty: noun === '回答' ? '暂无回答' : '暂无',
  deleteTip: '删除后不可恢复，确定要删除吗？',
  masks: true,
  begin: () => '',
  stored: (text, answered) =>
    writeComment(text, answered && (answered.isReply ? answered.nick : '')),
  async check(text, nick) {
    if (!/[\u4e00-\u9fff]/.test(text)) return (toast('请勿灌水'), false)
    const lists = await readWordLists()
    const names = isAnonymous(text) ? [] : wordsIn(nick, lists.names)
    if (names.length) return (toast(`你的昵称含有宗教词汇：${names.join('，')}`), false)
    const hits = wordsIn(text, lists.texts)
    if (!hits.length) return true
    const content = `回答内容含有宗教词汇：${hits.join('，')}`
    await $showModal({ title: '提交失败', content, showCancel: false }).catch(() => {})
    return false
  },
})
