import { readPageText } from '@/backend/pageText'
import { parseStored } from '@/text/storedText'
import type { CircleTexts } from './energyLevels'

/** What each level means in each circle. */
export const readCircleTexts = async () => parseStored<CircleTexts[]>(await readPageText(58)) ?? []

/** A picture of each circle with all its levels. */
export const readEnergyCards = async () => (await readPageText(59)).split(/\r?\n/).filter(Boolean)
