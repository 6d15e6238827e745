import { readPageList } from '@/backend/pageText'

/** What a game shows before it begins. */
export interface StartScreen {
  name: string
  /** What it is for, in a sentence or two. */
  intro?: string
  /** When one may want it; games are listed by that. */
  need?: string
  /** The title as a picture, and its height; without one the game's name stands there. */
  titleImg?: string
  height?: number
  gameLogo?: string
}

export const readStartScreens = () => readPageList<StartScreen>(72)

export const readStartScreen = async (en: string): Promise<StartScreen | undefined> =>
  (await readStartScreens()).find(({ name }) => name === en)
