/*
 * Carries out the approval of a coach base as a chain of requests to the administration. It looks
 * up the applicant's article, builds the new content with `issuerArticle`, and then saves it,
 * raises the grade and appoints the person as staff. The first refusal ends the chain and goes
 * back to the caller; success returns the notice that `useReview` sends.
 */
import { appointStaff, findArticles, modifyUser, saveArticle } from '@/backend/admin'
import { answered, isNone, isOk, type ApiResponse } from '@/backend/answers'
import type { AdminSession } from '@/session/adminSession'
import { coachBases } from '@/settings/deployment'
import { certificateTeacher } from '@/settings/settings'
import type { Person } from '../applicant'
import { uploadedPictures } from '../coachKinds'
import type { Application } from '../useReview'
import { issuerArticle } from './issuerArticle'

/** The grade of verified people. */
const VERIFIED = 2

const refusal = ({ code, msg }: ApiResponse): ApiResponse<string> => ({ code, msg, data: '' })

/**
 * Makes the applicant a coach base: the article that lets them issue certificates, their grade, and their
 * way into the administration. Each step finds what an earlier try has done.
 */
export async function grantBase(
  person: Person,
  { entry, answers }: Application,
  { xtoken }: AdminSession,
): Promise<ApiResponse<string>> {
  const uid = entry.uid ?? 0
  const { categoryId, roleId } = coachBases
  // The search finds the article by the uid in its keywords, which the save below writes there.
  const found = await answered(
    findArticles(xtoken, { keywords: uid, categoryId, orderBy: 'newer', page: 1, pageSize: 1 }),
  )
  // Finding none is normal on a first grant; any other failure stops here, before anything is
  // written.
  if (!isOk(found) && !isNone(found)) return refusal(found)
  const known = isOk(found) ? found.data.result[0] : undefined
  const { company, stamp } = certificateTeacher
  const article = issuerArticle(person, answers, entry.id, new Date(), known, company)
  // A known article is saved under its id and no picture is passed. A new one takes the first
  // uploaded seal; individuals aren't asked for one and get the common stamp.
  const place = known ? { id: known.id } : { pic: uploadedPictures(answers.电子印章)[0] ?? stamp }
  // Functions rather than started requests, so that each begins only after the one before
  // succeeded.
  const steps = [
    () => saveArticle(xtoken, { ...article, ...place, uid, categoryId, keywords: String(uid) }),
    () => modifyUser(xtoken, { id: uid, grade: VERIFIED }),
    () =>
      appointStaff(xtoken, {
        isSuperAdmin: false,
        uid,
        username: uid,
        realname: (person === 'enterprise' ? answers.企业名称 : answers.姓名) ?? '',
        roleIds: roleId,
      }),
  ]
  for (const step of steps) {
    const answer = await answered<unknown>(step())
    if (!isOk(answer)) return refusal(answer)
  }
  const data = '你的教练基地申请 已通过。现在可以在“我的公司与认证”里审核申请、颁发证书。'
  return { code: 0, msg: '', data }
}
