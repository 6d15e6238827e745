import { shallowRef } from 'vue'
import { loadGames, type Game } from '@/records/gameCatalogue'
import { roundTitle } from '@/records/gameUtils'

/** New plays and steps are called like their games, or numbered: such a title is nobody's theme. */
export function useGivenTitles() {
  const games = shallowRef<Game[]>([])
  loadGames().then(
    (found) => (games.value = found),
    () => {}, // the title is shown as it is
  )
  const isGiven = (title: string) =>
    title === roundTitle ||
    /^(子主题|能量链)\d$/.test(title) ||
    games.value.some(({ name }) => name === title)
  return { games, isGiven }
}
