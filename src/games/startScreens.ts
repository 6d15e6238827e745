import { readPageText } from '@/backend/pageText'
import { parseStored } from '@/text/storedText'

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

export const readStartScreens = async (): Promise<StartScreen[]> =>
  parseStored<StartScreen[]>(await readPageText(72).catch(() => '')) ?? []

export const readStartScreen = async (en: string): Promise<StartScreen | undefined> =>
  (await readStartScreens()).find(({ name }) => name === en)
