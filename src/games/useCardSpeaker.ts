import { getCurrentScope, onScopeDispose, ref } from 'vue'
import { ttsCore, ttsQueue } from '@/ai/speech/speech'
import { image2Audio } from '@/ai/workflow'
import { toast } from '@/platform/dialogs'
import { createPlayer, type Player } from '@/platform/player'
import { extractTextFromHTML } from '@/text/html'

export interface SpokenCard {
  pic: string
  title?: string
  descript?: string
  keywords?: string
}

/** What a card says by itself. */
const cardWords = ({ title, descript, keywords }: SpokenCard) =>
  [title, descript || keywords].map(extractTextFromHTML).filter(Boolean).join('。')

/**
 * Reads a card aloud: its recorded description where there is one, else its words in the phone's own voice.
 * Leaving the page ends it.
 */
export function useCardSpeaker() {
  const isSpeaking = ref(false)
  let player: Player | undefined
  let run = 0

  function stop() {
    run += 1
    player?.release()
    player = undefined
    if (isSpeaking.value) ttsQueue.stopAll()
    isSpeaking.value = false
  }

  /** Ends what is being read; gives what ends the next one, and tells whether something else began since. */
  function begin() {
    stop()
    const mine = run
    isSpeaking.value = true
    const isOver = () => mine !== run
    return { isOver, end: () => isOver() || stop() }
  }

  async function readCard(card: SpokenCard) {
    const { isOver, end } = begin()
    const sound = await image2Audio(card.pic)
    if (isOver()) return
    if (!sound) return readText(cardWords(card))
    player = createPlayer(sound, { onEnd: end, onError: end })
    if (!(await player.play())) end()
  }

  /** In the phone's own voice. */
  async function readText(text: string) {
    const { isOver, end } = begin()
    const isReady = text && (await ttsCore.initialize().catch(() => false))
    if (isOver()) return
    if (!isReady) {
      stop()
      return toast(text ? '这台手机不能朗读' : '这张牌没有文字')
    }
    ttsQueue.clear()
    ttsQueue.resume()
    const onFail = () => {
      if (isOver()) return
      stop()
      toast('播报失败')
    }
    ttsQueue.add({ id: 'card', text, onSuccess: end, onFail })
  }

  if (getCurrentScope()) onScopeDispose(stop)
  return { isSpeaking, readCard, readText, stop }
}
