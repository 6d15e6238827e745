import { usePage } from '@/platform/pages'
import { globalData } from '@/settings/globalData'

/** A place that takes what people hand in, with the page that asks and the page that lists. */
interface Box {
  item: number
  title: string
  label: string
  longest: number
  /** The form closes once it is sent. */
  closes: boolean
  listTitle: string
}

const urgent: Box = {
  item: 935,
  title: '急迫问题提交',
  label: '您迫切想解决的问题',
  longest: 1000,
  closes: false,
  listTitle: '活动',
}
const website: Box = {
  item: globalData.feedbackItem,
  title: '问题反馈',
  label: '输入内容',
  longest: 3000,
  closes: true,
  listTitle: '问题反馈',
}

const boxes: Record<string, Box> = {
  'pages/help/feedback': urgent,
  'pages/help/wenti': urgent,
  'pages/help/userFeedback': website,
  'pages/help/feedbacks': website,
}

/** The one that the current page belongs to; call it in setup. */
export const useBox = () => boxes[usePage()?.path ?? ''] ?? website
