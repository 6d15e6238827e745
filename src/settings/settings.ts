import { merchants } from './deployment'

/** What the build was given; the back end reads the same from its environment. */
export const env = (import.meta.env ?? process.env) as Record<string, string | undefined>
/** The app's own address: every service answers here unless the build names another one. */
export const origin = typeof location === 'undefined' ? 'http://localhost:8080' : location.origin
const address = (name: string) => (env[`VITE_${name}`] || origin).replace(/\/+$/, '')

/** Accounts, shop and orders; also other tenants' content. No "/" at its end. */
export const API_BASE_URL = address('API_BASE_URL')
/** JSON store, profile writes, page contents, temp data. */
export const COMMON_BASE_URL = `${address('COMMON_BASE_URL')}/`
/** Organisations, articles and their cell fields. */
export const CMS_BASE_URL = `${address('CMS_BASE_URL')}/`
/** Operations that only administrators may use. */
export const ADMIN_BASE_URL = address('ADMIN_BASE_URL')
/** Uploads of pictures, recordings and documents. */
export const FILE_BASE_URL = address('FILE_BASE_URL')
/** Takes videos that carry a signature. */
export const VIDEO_BASE_URL = address('VIDEO_BASE_URL')
/** The second back end: agent tokens, points charges, organisation tags. */
export const QUICK_API_BASE_URL = address('QUICK_API_BASE_URL')
/** Update check, usage statistics, topic tags, order check. */
export const UTILITY_BASE_URL = address('UTILITY_BASE_URL')
/** Draws texts to measure one's thoughts by. */
export const RULER_BASE_URL = address('RULER_BASE_URL')
/** Keeps a record of each AI step. */
export const RECORD_BASE_URL = address('RECORD_BASE_URL')
/** AI relay over HTTP, and its web socket. */
export const RELAY_BASE_URL = address('RELAY_BASE_URL')
export const RELAY_SOCKET_URL =
  env.VITE_RELAY_SOCKET_URL || `${RELAY_BASE_URL.replace(/^http/, 'ws')}/relay`
/** Runs the stored AI workflows. */
export const WORKFLOW_BASE_URL = address('WORKFLOW_BASE_URL')
/**
 * The workflows that look up a picture's spoken description, and that make and store one; without them
 * the person's login is sent, which this repository's own server takes.
 */
export const API_KEY_QueryImageAudio = env.VITE_QUERY_IMAGE_AUDIO_KEY ?? ''
export const API_KEY_Image2Audio = env.VITE_IMAGE_AUDIO_KEY ?? ''
/** The platform of the agents that talk in the flow workspace. */
export const AGENT_BASE_URL = address('AGENT_BASE_URL')
/** Where a person allows the app to know them by their WeChat account. */
export const wechatAuthorizeUrl = env.VITE_WECHAT_AUTHORIZE_URL || `${origin}/wechat/authorize`
/** Turns speech into text; empty where people dictate with their keyboard. */
export const SPEECH_SOCKET_URL = env.VITE_SPEECH_SOCKET_URL ?? ''

function originOf(address: string, here?: string) {
  try {
    const url = new URL(address, here)
    return /^(?:https?|wss?|data|blob):$/.test(url.protocol) ? url.origin : undefined
  } catch {
    return undefined // words lead nowhere
  }
}
/** Every service that the app was built to call. */
export const services = Object.entries(env).flatMap(([name, value]) => {
  const found = name.startsWith('VITE_') ? originOf(value!) : undefined
  return found ? [found] : []
})
/** Whether an address leads to none of them, nor to the app's own server `here`. */
export function isElsewhere(address: string, here = origin): boolean {
  const found = originOf(address, here)
  return !!found && ![here, ...services].includes(found)
}

/** A browser writes out whose server a copied picture lies on; the path alone holds wherever that is reached. */
export const pathHere = (address: string) =>
  address.startsWith(`${origin}/`) ? address.slice(origin.length) : address

/** The outside video site: links in articles to its pages play in place. */
export const videoSite = env.VITE_VIDEO_SITE || 'v.qq.com'
/** Host of the one outside player whose frames may stand in articles; none while it is empty. */
export const videoPlayerHost = env.VITE_VIDEO_PLAYER_HOST ?? ''

/** Where pictures of older texts lay, and where they lie now; both empty where none moved. */
const movedPictures = {
  from: env.VITE_FORMER_PICTURE_HOST ?? '',
  to: env.VITE_PICTURE_HOST ?? '',
}
/** Where a stored picture is found today. */
export const pictureAddress = (address: string, { from, to } = movedPictures) =>
  from && to ? address.replace(from, to) : address

/**
 * The route for users abroad: requests to these domains go to the proxy's domain instead, under the
 * same first host label. Off while `proxy` is empty.
 */
export const overseas = {
  apiDomain: env.VITE_API_DOMAIN ?? '',
  contentDomain: env.VITE_CONTENT_DOMAIN ?? '',
  proxy: env.VITE_OVERSEAS_DOMAIN ?? '',
}

/** The assistant of the workflow service that writes down recordings; "" where there is none. */
export const TRANSCRIBER_KEY = env.VITE_TRANSCRIBER_KEY ?? ''

/** The app's own tenant and its number. */
export const ownTenant = env.VITE_TENANT || 'kestweb'
export const ownMerchant = Number(env.VITE_MERCHANT_ID) || merchants.kestweb

/** Tenants whose records the app reads beside its own. */
export const libraryTenant = 'reading'
/** Short texts about body and mind. */
export const healthTenant = 'health'
/** Whose lessons a study list holds that names nobody else. */
export const studyTenant = 'reading'
export const cardTenant = 'cards'
export const hexagramTenant = 'yijing'
export const agentTenant = 'corvessa'
export const modeTenant = 'tamrix'
export const sparkTenant = env.VITE_SPARK_TENANT || agentTenant

/** Editions of the app, told by its own tenant; each changes a few screens. */
export const educationEdition = 'zoviradav'
export const studyEdition = 'darovu'
export const secondStudyEdition = env.VITE_SECOND_STUDY_EDITION ?? ''
export const projectEdition = env.VITE_PROJECT_EDITION || 'darazazadu'
/** For one organisation, whose notes and documents lie there. */
export const isOrganisationEdition = env.VITE_ORGANISATION_EDITION === '1'

const listed = (text = '') => text.split(',').filter(Boolean)
/** Tenants whose flow workspace has no way into the menu. */
export const menulessTenants = listed(env.VITE_MENULESS_TENANTS)
/** The tenant whose tools aren't offered for petals. */
export const tenantWithoutPetals = env.VITE_TENANT_WITHOUT_PETALS ?? ''
/** What the study edition reads by chance: articles of the library, in parts that begin with "***". */
export const studyReadings = listed(env.VITE_STUDY_READINGS ?? '3907301,3907302')

/** What the law wants a public deployment to show at the foot of the me tab; empty lines are left out. */
export const legal = {
  notice: env.VITE_LEGAL_NOTICE ?? '',
  filingNumber: env.VITE_FILING_NUMBER ?? '',
  filingLookup: env.VITE_FILING_LOOKUP ?? '',
}

/** The shop: who hears of purchases and after-sale cases, and who ships the goods. */
export const shopAccountUid = env.VITE_SHOP_ACCOUNT || '1000003'
export const shopAdminUids = (env.VITE_SHOP_ADMINS || shopAccountUid).split(',')

/** Of people without a picture of their own. */
export const defaultAvatar = '/static/image/132.png'
/** Of people who haven't named themselves. */
export const defaultNick = '思考者'

/** Users whose posts speak for the app. */
export const officialAccounts = (env.VITE_OFFICIAL_ACCOUNTS || '1000003').split(',')
/** Who reads everybody's feedback. */
export const feedBackAdminUids = (env.VITE_FEEDBACK_ADMINS || officialAccounts.join()).split(',')
/** Whose name and picture stand beside what the site itself writes. */
export const officialAuthor = {
  uid: officialAccounts[0]!,
  name: env.VITE_OFFICIAL_NAME || 'Moravel 编辑部',
  picture: '/static/image/logo.png',
}

/** Who registers agents; those of them who may also change the keys that sign for the platform. */
export const agentAdmins = (env.VITE_AGENT_ADMINS || officialAccounts.join()).split(',')
export const agentKeyAdmins = (env.VITE_AGENT_KEY_ADMINS || agentAdmins[0]!).split(',')
/** The keys that agents can answer under. */
export const agentKeys = (env.VITE_AGENT_KEYS || '1:默认密钥').split(',').map((key) => {
  const [value = '', label = value] = key.split(':')
  return { value, label }
})

/** A picture that introduces the app on its home page; none unless the deployment has one. */
export const promoImage = env.VITE_PROMO_IMAGE ?? ''

/** Who is rewarded for orders that come through the talent hall, by their user id; nobody if empty. */
export const hallInviter = env.VITE_HALL_INVITER ?? ''

/** Grows with each released build; the update check compares it. */
export const versionCode = Number(env.VITE_VERSION_CODE) || 200

/** People who may put videos into cells, by their ids with commas between them. */
export const videoUsers = new Set(
  (env.VITE_VIDEO_USERS ?? officialAccounts[0]!).split(',').filter(Boolean),
)

/** The organisation whose own models are added to the prompts. */
export const customModelGroup = Number(env.VITE_CUSTOM_MODEL_GROUP) || 24742

/**
 * Who decides on applications for a certificate, the picture that leads applicants to them, and the name
 * and stamp that people use who issue certificates without a company of their own.
 */
export const certificateTeacher = {
  uid: Number(env.VITE_CERTIFICATE_TEACHER) || 1000003,
  picture: env.VITE_TRAINING_GROUP_PICTURE || '/static/seed/contact.svg',
  company: env.VITE_ISSUING_COMPANY || '晨光教练基地',
  stamp: env.VITE_ISSUING_STAMP || '/static/seed/stamp.svg',
}

/** Whose payments stay out of the administration's report, such as those of testers. */
export const reportExcludedUids = (env.VITE_REPORT_EXCLUDED_UIDS ?? '').split(',').filter(Boolean)
