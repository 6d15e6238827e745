import { env, origin } from './settings.ts'

/** Drawings of questionnaires: on the owner's card, and above the questions. */
export const surveyPictures = {
  cover: '/static/survey/cover.svg',
  banner: '/static/survey/banner.svg',
}

/** The service that reckons the five elements of a birthday, and the account it counts the tests under. */
export const fiveElements = {
  address: (env.VITE_FIVE_ELEMENTS_URL || origin).replace(/\/+$/, ''),
  uid: Number(env.VITE_FIVE_ELEMENTS_UID) || 1,
  picture: env.VITE_FIVE_ELEMENTS_PICTURE || '/static/image/share.png',
}

/** Articles that explain a page of these. */
export const toolArticles = {
  people: 3907001,
  numbers: 3907002,
  fiveElements: 1923883,
  care: 3907005,
}

/** Goods: whoever bought the book of hexagrams reads all six lines. */
export const hexagramBook = 1531030

/** An icon of the catalogue that the tools page shows in another drawing. */
export const replacedIcon = {
  from: env.VITE_REPLACED_ICON ?? '',
  to: env.VITE_REPLACING_ICON ?? '',
}

/** The chapter of the library where tagging begins; a smaller library is tagged from its first one. */
export const taggingStart = Number(env.VITE_TAGGING_START ?? 2100)
