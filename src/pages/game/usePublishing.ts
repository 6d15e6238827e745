import { isOk, refusedWords, showRefusal } from '@/backend/answers'
import { publish } from '@/games/publish'
import type { Play } from '@/games/playRecord'
import { sharePage } from '@/documents/sharePage'
import {
  $showModal,
  Cancelled,
  confirmed,
  hideLoading,
  showLoading,
  toast,
} from '@/platform/dialogs'
import { rememberPlace } from '@/platform/pages'

/** Asks once for each word, however many records of a play hold it. */
function askOnce() {
  const answers = new Map<string, boolean>()
  return async (words: string[]) => {
    const open = words.filter((word) => !answers.has(word))
    if (open.length) {
      hideLoading()
      const content = `“${open.join('、')}”不能公开。要从你写的内容里去掉，再分享吗？`
      const may = await confirmed({ title: '违禁词', content, confirmText: '去掉并分享' })
      for (const word of open) answers.set(word, may)
    }
    return words.every((word) => answers.get(word))
  }
}

/** Opens a play to others or closes it, and hands out its link. Whoever doesn't own it just shares. */
export function usePublishing(play: Play, address: () => string) {
  const share = () => void sharePage({ title: play.title, address: address(), document: play.info })

  return async function askAndShare() {
    // People who play together have been let in from the start.
    if (!play.isMine || play.info?.organizeEditable) return share()
    play.follow() // words that nobody else may read have made it private
    const question = play.isOpen
      ? {
          content: '是否要关闭分享？关闭后其他人将无法访问此文件。',
          cancelText: '再发链接',
          confirmText: '关闭分享',
        }
      : {
          content: '是否要开启分享？开启后其他人可以通过链接访问此文件。',
          confirmText: '打开分享',
        }
    try {
      await $showModal({ title: '提示', ...question })
    } catch (error) {
      // An open play has further friends.
      if (play.isOpen && error instanceof Cancelled && error.how === 'button') share()
      return
    }
    const isHere = rememberPlace()
    showLoading(`正在${question.confirmText}...`)
    const answer = await publish(play.id, !play.isOpen, askOnce())
    await play.load()
    hideLoading()
    if (refusedWords(answer).length) return // they stay, and so does the play
    if (!isOk(answer)) showRefusal(answer)
    else if (!play.isOpen) toast('已关闭分享')
    else if (isHere()) share()
  }
}
