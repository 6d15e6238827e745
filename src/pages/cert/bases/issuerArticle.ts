import { localDate } from '@/text/dates'
import { maskIdCard } from '@/text/idCard'
import type { Answers, Person } from '../applicant'

const KINDS = 'vuva，健步教练，学习教练，咨询教练，心理教练，创新教练'

/** What is said of a base that was just verified: for a year it may issue certificates of these kinds. */
export function issuerArticle(
  person: Person,
  answers: Answers,
  entryId: number,
  today: Date,
  known: { descript: string } | undefined,
  company: string,
) {
  const end = new Date(today.getFullYear() + 1, today.getMonth(), today.getDate())
  const { 姓名 = '', 企业名称 = '', 基地名称 = '', 身份证号 = '' } = answers
  const isPerson = person === 'individual'
  // Everybody can read the article: of the identity number it holds what a certificate shows.
  const name = isPerson ? `${姓名}（${maskIdCard(身份证号)}）` : 企业名称
  const keepsDulo = isPerson && known?.descript.includes('Dulo')
  const certInfo = {
    startDate: localDate(today),
    endDate: localDate(end),
    name: name.replaceAll('&', '＆'),
    certName: 基地名称,
    certNo: `CB${end.getFullYear()}${entryId}`,
  }
  return {
    title: isPerson ? company : 企业名称,
    content: '123',
    descript: keepsDulo ? `Dulo教练，${KINDS}` : KINDS,
    extJsonStr: JSON.stringify({ certInfo }),
  }
}
