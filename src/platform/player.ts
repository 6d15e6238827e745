export interface Player {
  /** False when the phone refuses, as it does before the first tap. */
  play(): Promise<boolean>
  pause(): void
  /** Stops and lets go of the sound. */
  release(): void
  seek(seconds: number): void
  readonly playing: boolean
}

export interface PlayerOptions {
  loop?: boolean
  /** 0 to 1 */
  volume?: number
  rate?: number
  onEnd?: () => void
  onError?: () => void
  onTime?: (seconds: number, duration: number) => void
}

/** Plays one sound. It falls silent while the app is out of sight and goes on afterwards. */
export function createPlayer(url: string, options: PlayerOptions = {}): Player {
  const audio = new Audio(url)
  audio.loop = options.loop ?? false
  audio.volume = options.volume ?? 1
  audio.playbackRate = options.rate ?? 1
  let wanted = false

  const play = () =>
    audio.play().then(
      () => true,
      () => false,
    )
  const follow = () => {
    if (!wanted) return
    if (document.hidden) audio.pause()
    else void play()
  }
  if (audio.loop) document.addEventListener('visibilitychange', follow)
  audio.addEventListener('ended', () => {
    wanted = false
    options.onEnd?.()
  })
  audio.addEventListener('error', () => audio.getAttribute('src') && options.onError?.())
  audio.addEventListener('timeupdate', () => options.onTime?.(audio.currentTime, audio.duration))

  return {
    play() {
      wanted = true
      return play()
    },
    pause() {
      wanted = false
      audio.pause()
    },
    release() {
      wanted = false
      document.removeEventListener('visibilitychange', follow)
      audio.pause()
      audio.removeAttribute('src')
      audio.load()
    },
    seek(seconds) {
      audio.currentTime = seconds
    },
    get playing() {
      return !audio.paused
    },
  }
}
