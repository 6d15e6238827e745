import type { Operations } from '../operation.ts'
import { accountOperations } from './accounts.ts'
import { addressOperations } from './addresses.ts'
import { adminOperations } from './admin.ts'
import { articleOperations } from './articles.ts'
import { categoryOperations } from './categories.ts'
import { cellOperations } from './cells.ts'
import { certificateOperations } from './certificates.ts'
import { commentOperations } from './comments.ts'
import { configOperations } from './config.ts'
import { entryOperations } from './entries.ts'
import { friendOperations } from './friends.ts'
import { galleryOperations } from './gallery.ts'
import { goodsOperations } from './goods.ts'
import { jsonStoreOperations } from './jsonStore.ts'
import { libraryOperations } from './library.ts'
import { orderAdminOperations } from './orderAdmin.ts'
import { orderOperations } from './orders.ts'
import { organisationOperations } from './organisations.ts'
import { pageOperations } from './pages.ts'
import { paymentOperations } from './payments.ts'
import { pointsOperations } from './points.ts'
import { refundOperations } from './refunds.ts'
import { tempDataOperations } from './tempData.ts'
import { userOperations } from './users.ts'
import { wechatOperations } from './wechat.ts'

/** Every operation of the back end; each family has a file of its own beside this one. */
export const operations: Operations = Object.assign(
  Object.create(null) as Operations,
  accountOperations,
  addressOperations,
  adminOperations,
  articleOperations,
  categoryOperations,
  cellOperations,
  certificateOperations,
  commentOperations,
  configOperations,
  entryOperations,
  friendOperations,
  galleryOperations,
  goodsOperations,
  jsonStoreOperations,
  libraryOperations,
  orderAdminOperations,
  orderOperations,
  organisationOperations,
  pageOperations,
  paymentOperations,
  pointsOperations,
  refundOperations,
  tempDataOperations,
  userOperations,
  wechatOperations,
)
