import { onBeforeUnmount, onMounted, ref } from 'vue'
import { createPlayer, type Player } from '@/platform/player'
import { getStorage, setStorage } from '@/platform/storage'
import { globalData } from '@/settings/globalData'

const KEY = 'musicOnBody'

/** The background music of some pages. The choice holds for all of them; without one it is silent. */
export function useBodyMusic(hasMusic: () => boolean) {
  const musicOn = ref(false)
  let player: Player | undefined

  const start = () => {
    player ??= createPlayer(globalData.bodyMusicUrl, { loop: true })
    musicOn.value = true
    void player.play()
  }

  function toggleMusic() {
    const wanted = !musicOn.value
    setStorage(KEY, wanted ? 'play' : 'noplay')
    if (wanted) return start()
    musicOn.value = false
    player?.pause()
  }

  /** Ends the music and leaves the choice as it is. */
  function stopPlay() {
    musicOn.value = false
    player?.release()
    player = undefined
  }

  onMounted(() => {
    if (hasMusic() && getStorage(KEY) === 'play') start()
  })
  onBeforeUnmount(stopPlay)

  return { musicOn, toggleMusic, stopPlay }
}
