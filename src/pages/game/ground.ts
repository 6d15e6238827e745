import type { Game } from '@/records/gameCatalogue'

/** The ground that a game stands on: a picture, or whatever CSS calls a background. */
export function groundOf(game: Game | undefined, name: 'startBg' | 'gameBg'): string | undefined {
  const ground = game?.[name]
  if (!ground || !/^(https?:\/)?\//.test(ground)) return ground
  const place =
    game.en === 'hope' && name === 'gameBg' ? 'repeat center/auto 100%' : 'no-repeat center center'
  return `url("${encodeURI(ground)}") ${place}`
}
