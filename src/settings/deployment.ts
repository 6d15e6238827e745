/** What the app and the local back end must agree on. */

/** Tenants of the back end and the merchant number each is also addressed by. */
export const merchants = {
  /** The app's own records. */
  kestweb: 10001,
  /** Ways of thinking, with their help articles. */
  tamrix: 10002,
  /** Short readings for random reading and the ruler. */
  reading: 10003,
  /** Card and mascot pictures. */
  cards: 10004,
  /** The 64 hexagrams. */
  yijing: 10005,
  /** Readings about exercise and health. */
  health: 10006,
  /** Ways of thinking that talk with an AI. */
  corvessa: 10007,
} as const

export type Tenant = keyof typeof merchants

/** The group every user joins. */
export const homeGroup = { id: 885, joinKey: '8850417263509281' }

/** Price plan under which organisations are created. */
export const organisationPriceId = 361

/** What people may do in the administration, each for itself; the server's role table says who. */
export type AdminRight =
  | 'applications'
  | 'articles'
  | 'bases'
  | 'certificates'
  | 'orders'
  | 'organisations'
  | 'payments'
  | 'people'

/** Coach bases: where people apply to be one, their certificates, and their role in the administration. */
export const coachBases = { itemId: 1482, categoryId: 107904, roleId: 5789 }

/** Where questionnaires lie among the items that people hand entries in to. */
export const questionnaires = 1207097
