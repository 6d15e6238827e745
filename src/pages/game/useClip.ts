import { onBeforeUnmount, ref } from 'vue'
import { compose, soundFile, type Piece } from '@/games/music'
import { createPlayer, type Player } from '@/platform/player'

/** A piece of music that belongs to a scene and falls silent with it. */
export function useClip({ loop = true } = {}) {
  const isPlaying = ref(false)
  let player: Player | undefined
  let url = ''

  function stop() {
    isPlaying.value = false
    player?.release()
    player = undefined
    if (url) URL.revokeObjectURL(url)
    url = ''
  }

  async function play(piece: Piece) {
    stop()
    url = URL.createObjectURL(soundFile(compose(piece)))
    player = createPlayer(url, { loop, onEnd: () => (isPlaying.value = false) })
    isPlaying.value = await player.play()
  }

  const turn = (piece: Piece) => (isPlaying.value ? stop() : play(piece))

  /** Before the first tap on a page the phone keeps silent: then this one starts it. */
  async function toggle() {
    if (!player) return
    if (isPlaying.value) player.pause()
    isPlaying.value = !isPlaying.value && (await player.play())
  }
  onBeforeUnmount(stop)

  return { isPlaying, play, turn, toggle }
}
