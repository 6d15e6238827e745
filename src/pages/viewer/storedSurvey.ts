import { dataOf, unusable } from '@/backend/answers'
import { yuyueItemDetail, type Id } from '@/backend/operations'
import { readSurvey } from './survey'

/** A published questionnaire; throws when nobody can tell, or nothing is in it. */
export async function storedSurvey(id: Id) {
  const { info } = await dataOf(yuyueItemDetail(id))
  const survey = readSurvey(info.content)
  if (!survey) throw unusable('这份问卷还没有题目')
  return { info, survey }
}
