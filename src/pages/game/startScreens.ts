import { readPageText } from '@/backend/pageText'
import { parseStored } from '@/text/storedText'

/** What a game shows before it begins. */
export interface StartScreen {
  name: string
  /** What it is for, in a sentence or two. */
  intro?: string
  /** The title as a picture, and its height; without one the game's name stands there. */
  titleImg?: string
  height?: number
  gameLogo?: string
}

export async function readStartScreen(en: string): Promise<StartScreen | undefined> {
  const screens = parseStored<StartScreen[]>(await readPageText(72).catch(() => ''))
  return screens?.find(({ name }) => name === en)
}
