import { reactive } from 'vue'
import { categoryIds } from './catalogue'
import { coachBases, homeGroup, organisationPriceId, questionnaires } from './deployment'
import { env, isOrganisationEdition, origin, ownTenant } from './settings'

/**
 * Ids, links and flags of this deployment. Only `homechat`, `homechatkey`, `Orientation`, `messages`
 * and `zindex` change while the app runs.
 */
export const globalData = reactive({
  /** Usage statistics are sent only under this name. */
  projectName: env.VITE_PROJECT_NAME || 'corvessa',
  /** Start of share links, QR codes and invitations. */
  h5Domain: env.VITE_H5_DOMAIN || origin,
  softwareName: 'Moravel',
  /** WeChat official account: login and payment inside the WeChat browser. */
  wxGZHAppId: env.VITE_WX_OFFICIAL_APPID || 'wx0000000000000001',
  Orientation: 'portrait' as 'portrait' | 'landscape',
  /** Reservation item of the coach-base application. */
  jidi: coachBases.itemId,
  /** Library articles of random reading. */
  kaiweiCate: 100072,
  /** Goods item ordered once before each AI answer. */
  aiGoodsid: 1402864,
  /** Price plan of organisations; `priceId` is the same plan under its other name. */
  defaultOrgId: organisationPriceId,
  priceId: organisationPriceId,
  /** Reservation item that takes feedback about the app. */
  feedbackItem: 2098,
  feedBackCateId: 201227,
  raceFeedBackCateId: 203328,
  /** AI conversations. */
  aichatCID: 106532,
  assemblyLineCID: { home: 202768, my: 203228, square: 203229, assist: 203251 },
  /** Goods item that turns balance into points. */
  moneyToScore: 1917113,
  /** Current organisation and its join key, kept in step with the store's `groupId`, `groupKey`. */
  homechat: homeGroup.id as number,
  homechatkey: homeGroup.joinKey,
  goodsCate: 535866,
  /** Goods of this category are shown and not sold. */
  goodsShowCate: 418318,
  /** E-books among the goods. */
  bookcate: 387437,
  /** Unsent AI jobs, game and diary records. */
  itemcate: 102500,
  /** Unread messages, shown on the me tab. */
  messages: 0,
  /** Albums and documents opened from them. */
  quancate: 109256,
  /** Documents published on the square. */
  opencate: 102512,
  /** Recycle bin. */
  recycle: 123172,
  /** Stacking counter of raised editing toolbars. */
  zindex: 9990,
  subDomain: ownTenant,
  version: '2.0.0',
  sysconfigkeys:
    'showAi,mallName,shopMod,share_profile,recharge_amount_min,open_growth,shopping_cart_vop_open,needIdCheck',
  addressLevel: 3,
  /** Customer service phone. */
  kefu: env.VITE_SERVICE_PHONE || '400-000-0000',
  /** Loops behind some pages when the person wants it. */
  bodyMusicUrl: '/static/sound/calm.wav',
  /** WeChat open platform: payment and login of the installed app; desktop share. */
  wxAppid: env.VITE_WX_APPID || 'wx0000000000000002',
  /** Default parent category of built-in ways of thinking. */
  thinkCateId_tamrix: categoryIds.thinking,
  /** Project documents. */
  thinkCategoryId: 179246,
  rateCategoryId: 197584,
  wenJuanCateId: questionnaires,
  gameCID: {
    monopolyRoundRecords: 181707,
    gameRecords: 185513,
    monopolyRecords: 181657,
    energyChainRecords: 184611,
    subRecords: 188019,
  },
  fileDirectory: { shareCID: 199303, pictureCID: 199304 },
  qualityBook: {
    classifyID: 536122,
    NodeCID: 195231,
    NodeDelCID: 195232,
    goodsID: 2157970,
  },
  /** Each user's inbox article. */
  messageCategoryID: 199310,
  /** Customer documents. */
  customerCategoryID: 199311,
  /** JSON-store type of the cloud-document folder tree. */
  FILE_DIRECTORY: 'fileDirectory',
  /** Organisation of public reading notes and public items. */
  publicGroupId: Number(env.VITE_PUBLIC_GROUP) || 0,
  configData: {
    uploadPic: true,
    uploadPicFree: false,
    mentionMemeber: true,
    isOrganization: isOrganisationEdition,
    batchOperate: true,
  },
})
