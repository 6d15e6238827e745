import { addressIn, parseAddress } from '@/platform/pages'
import { globalData } from '@/settings/globalData'
import { localTime } from '@/text/dates'

/** How long an invitation is good for, in minutes. */
export const INVITATION_MINUTES = 480

/** When an invitation given now ends: "2027/03/01 07:50:00". */
export const deadlineOf = (now: Date) => {
  const end = new Date(now.getTime() + INVITATION_MINUTES * 60_000)
  return `${localTime(end).slice(0, 16).replaceAll('-', '/')}:00`
}

export const invitationLink = (key: string, company: string) =>
  `${globalData.h5Domain}/pages/home/index?invitation_code=${key}` +
  `&group=${encodeURIComponent(company)}&current_page=Private`

export const invitationText = (nick: string, company: string) =>
  `${nick} 邀请您加入到【${company}】公司`

/** Friends elsewhere take a time without a zone for that of China: "（GMT+1）", and nothing there. */
function zoneMark(at: Date): string {
  if (at.getTimezoneOffset() === -480) return ''
  const parts = new Intl.DateTimeFormat('en', { timeZoneName: 'shortOffset' }).formatToParts(at)
  return `（${parts.find(({ type }) => type === 'timeZoneName')?.value}）`
}

export const tipsOf = (deadline: string) =>
  `邀请有效期截止时间：${deadline}${zoneMark(new Date(deadline))}`

/** What is copied for a friend: who invites, until when, and the link. */
export const linkMessage = (text: string, deadline: string, url: string) =>
  `【${globalData.softwareName}】 ${text}\n${tipsOf(deadline)}\n\n${url}`

/** The key in what somebody was sent: the whole message will do as well. */
export const keyIn = (text: string) => parseAddress(addressIn(text)).query.invitation_code ?? text
