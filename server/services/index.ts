/*
 * Hangs every service outside the operation table on the one app, handing each the same server and
 * with it the same database and data folder. Hono tries handlers in the order they were added, so
 * where two paths overlap, the service mounted earlier answers first.
 */
import type { Hono } from 'hono'
import type { Server } from '../db.ts'
import { mountBackOffice } from './backOffice.ts'
import { mountAssistants } from './assistants.ts'
import { mountCreation } from './creation.ts'
import { mountFiles } from './files.ts'
import { mountFiveElements } from './fiveElements.ts'
import { mountOutbox } from './outbox.ts'
import { mountPayPage } from './payPage.ts'
import { mountPictureCode } from './pictureCode.ts'
import { mountQuestionnaires } from './questionnaires.ts'
import { mountRelay } from './relay.ts'
import { mountRulers } from './rulers.ts'
import { mountSecondBackend } from './secondBackend.ts'
import { mountUtility } from './utility.ts'
import { mountWechat } from './wechat.ts'
import { mountWorkflow } from './workflow.ts'

/** The services beside the operation table; each has a file of its own. */
export function mountServices(app: Hono, server: Server): void {
  mountAssistants(app, server)
  mountBackOffice(app, server)
  mountCreation(app, server)
  // Its download route passes unknown names on with `next()`, so they end as a 404 unless a later
  // route takes them.
  mountFiles(app, server)
  mountFiveElements(app, server)
  mountOutbox(app, server)
  mountPayPage(app, server)
  mountPictureCode(app, server)
  mountQuestionnaires(app, server)
  mountRelay(app, server)
  mountRulers(app, server)
  mountSecondBackend(app, server)
  mountUtility(app, server)
  mountWechat(app, server)
  mountWorkflow(app, server)
}
