/*
 * Expands a compact table into one record per page, in the order written here. Each key is a
 * folder under pages, and its string holds page names separated by single spaces, so neither a
 * name nor a title may contain a space. The records carry no loader; the page table adds that and
 * looks up tabs and area records by these exact paths.
 */
import type { PageRecord } from '@/platform/pages'

// The pages of each area, some with the title of their bar: "name=title".
const areas = {
  index: 'index workspace=工作台',
  'cloud-document': 'index=我的文档',
  private: 'index=私人空间',
  myHome: 'index rate=自我觉察测评 juzhenMap=应变地图 usedModes=问题配工具清单',
  goods: 'index detail2 detail',
  my: 'index=我的 fenxiao=我的钱包 homepage info=修改资料 scoreLogs=积分记录',
  carecenter: 'index zhou list=关怀中心',
  viewer: 'build dashboard index fillin',
  game: 'scene/card scene/drawbody index scene/sanguan scene/cardsSet',
  post: 'index add detail',
  login: 'lostpass login=登录 bindmobile=登录 reg=注册 resetpwd=找回密码',
  energy: 'index',
  largedata: 'index record fenxi',
  digital: 'index agreement down voice play clone video',
  ai: 'index checkcard aivideo aimusic aiwen aidraw',
  article: 'detail',
  help: 'userFeedback feedbacks getTongji=统计 feedback=问题提交 wenti=问题收集 detail',
  huohua: 'index spark',
  refund: 'apply=申请售后',
  think: 'sanliang tuopu luoxuan tucao album zuhe project hetu quanjing coflow liushui',
  wenDetail: 'index',
  address: 'index=管理地址 addSite=新增地址',
  pay: 'order=下单',
  order: 'index=订单列表 detail=订单详情',
  fahuo: 'index=订单列表 detail=订单详情',
  wuxing: 'index result=测试结果',
  cert: 'index=证书管理 addcert=新增证书 searchcert=认证查询 search=证书详情 mycert=我的认证',
  modeIndex: 'createAnswer largeData randtool index homechat=全家聊聊',
  mybooks: 'index details detail/detail',
  myAllThinks: 'index=我的思考',
  alltool: 'index tongji=统计',
  searchtool: 'index',
  cycle: 'index=回收站',
  aichat: 'chat',
  study: 'index',
  modeRecords: 'index',
  kaiwei: 'search=搜索 detail index',
  square: 'index energy=文化共创 search=搜索 shopMap=联盟地图',
  thinktype: 'index tools',
  ping: 'index=评论',
  message: 'index',
  yijing: 'index',
  apply:
    'list=申请认证 apply apply2 agreement selanli=选择案例 manage=申请管理 applyDetail=申请详情',
  renzheng: 'manage enterprise individualDetail individual enterpriseDetail',
  quality: 'index catalogs reader bookinfo notelist bookshelf search',
  class: 'zhou column detail',
  flow: 'flow aiguide',
  lawSquare: 'index detail lawlist',
  myAssemblyLine: 'index share',
  crop: 'avatar=图片裁剪 logo=图片裁剪 photo=图片裁剪 picture=图片裁剪',
  update: 'index=发现新版本',
}

/** Every path of the app, with what its window shows. */
export const routes: Omit<PageRecord, 'load'>[] = Object.entries(areas).flatMap(([area, names]) =>
  names.split(' ').map((text) => {
    // In the area index, "workspace=工作台" gives the path pages/index/workspace and the title 工作台. A
    // name without "=" leaves the title undefined, and whatever follows a second "=" would be
    // dropped.
    const [name, title] = text.split('=')
    // A slash in a name just deepens the path: scene/card under game becomes
    // pages/game/scene/card.
    return { path: `pages/${area}/${name}`, title }
  }),
)
